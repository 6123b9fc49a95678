// What titles and cells draw on. All measures are units of scripts; it makes pixels of them.
#pragma once

#include "engine/display/drawing/rectangles.h"
#include "engine/display/scale/device_scaler.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/drawing/text.h"

namespace FlexColor {
constexpr plat::COLORREF black = 0, white = 0xFFFFFF, gray = 0x808080, lightGray = 0xC0C0C0;
}

// So many per cent of the first colour, and the rest of the second.
plat::COLORREF BlendColor(plat::COLORREF first, plat::COLORREF second, int percent);
int BrightnessOf(plat::COLORREF color); // as people see it, from 0 to 255

// The format of one line of text. Each alignment is followed by the one that holds when it names no side.
plat::UINT LineFormat(int horizontal, int standardHorizontal, int vertical, int standardVertical);

enum class FoldMark { Empty, Minus, Plus };

class FlexCanvas {
public:
    FlexCanvas(plat::HDC dc, const DeviceScaler& scaler) : dc_(dc), scaler_(scaler) {}

    plat::HDC Dc() const { return dc_; }
    const DeviceScaler& Scaler() const { return scaler_; }
    plat::RECT Pixels(const plat::RECT& area) const { return scaler_.ScaleRect(area); }

    [[nodiscard]] plat::ClipScope Clip(const plat::RECT& area) const { return {dc_, Pixels(area)}; }
    void Exclude(const plat::RECT& area) const; // from the clip

    void Fill(const plat::RECT& area, plat::COLORREF color) const;
    void Line(plat::POINT from, plat::POINT to, plat::COLORREF color) const;
    void DottedLine(plat::POINT from, plat::POINT to) const; // to the right or down; inverts what is there
    void GridFrame(const plat::RECT& area) const;            // shares its lines with the neighbours
    void Border(const plat::RECT& area, int kind) const;
    void Focus(const plat::RECT& area) const;
    void Control(const plat::RECT& area, plat::FrameControl kind, plat::UINT state = 0) const;

    static constexpr int foldBoxSize = 9;
    void FoldBox(plat::POINT corner, FoldMark mark) const;

    void Text(plat::TextView text, const plat::RECT& area, plat::UINT format, plat::COLORREF color) const;
    plat::SIZE Measure(plat::TextView line) const;

private:
    plat::HDC dc_;
    DeviceScaler scaler_;
};
