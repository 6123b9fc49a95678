// The 116 colours that the properties of visible objects name by number, with a brush for each.
#pragma once

#include "platform/ui/drawing/handles.h"

#include <array>

class DisplayPalette {
public:
    static constexpr int size = 116;

    DisplayPalette();

    // Entries count from 0; false: there is no such entry.
    static bool Has(int entry) { return entry >= 0 && entry < size; }
    plat::COLORREF Color(int entry) const { return Has(entry) ? colors_[static_cast<size_t>(entry)] : 0; }
    plat::HBRUSH Brush(int entry); // made when first asked for
    void SetColor(int entry, plat::COLORREF color);

private:
    std::array<plat::COLORREF, size> colors_;
    std::array<plat::OwnedBrush, size> brushes_;
};
