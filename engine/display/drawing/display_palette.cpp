#include "engine/display/drawing/display_palette.h"

#include "engine/display/drawing/palette_table.h"

DisplayPalette::DisplayPalette() {
    for (size_t i = 0; i < colors_.size(); i++)
        colors_[i] = plat::RGB(static_cast<int>(PaletteTable::firstColors[i] >> 16),
                               static_cast<int>(PaletteTable::firstColors[i] >> 8 & 0xFF),
                               static_cast<int>(PaletteTable::firstColors[i] & 0xFF));
}

plat::HBRUSH DisplayPalette::Brush(int entry) {
    if (!Has(entry)) return nullptr;
    plat::OwnedBrush& brush = brushes_[static_cast<size_t>(entry)];
    if (!brush) brush = plat::SolidBrush(Color(entry));
    return brush;
}

void DisplayPalette::SetColor(int entry, plat::COLORREF color) {
    if (!Has(entry)) return;
    colors_[static_cast<size_t>(entry)] = color;
    brushes_[static_cast<size_t>(entry)] = {};
}
