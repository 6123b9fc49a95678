// The drawing behind the controls of a page, and a picture of the part of it that shows.
#pragma once

#include "engine/display/scale/device_scaler.h"
#include "svg/document/svg_document.h"
#include "svg/resources/svg_pixel_buffer.h"

class SvgBackground {
public:
    // How it is shown. The picture is made anew when one of them changes.
    struct Look {
        DeviceScaler scaler;
        plat::COLORREF color = 0;
        bool isHighQuality = false; // drawn twice as large, and reduced
        bool operator==(const Look&) const = default;
    };

    // Then the window is to be painted again: copies that were left out may have their time now.
    static constexpr uintptr_t copiesTimer = 1;

    explicit SvgBackground(std::unique_ptr<SvgDocument> prepared) : document_(std::move(prepared)) {}

    // That part of the drawing, in pixels, goes to the corner of the context. False: there is no picture.
    bool Paint(plat::HWND window, plat::HDC dc, const plat::RECT& visible, const Look& look);

    // Both count in the units of scripts.
    xmlNode* ElementAt(SvgPoint point, const Look& look);
    std::optional<SvgBox> BoundsOf(xmlNode& element, const Look& look);

private:
    std::optional<SvgPoint> PrepareFor(const Look& look); // how many pixels make a unit
    void RenderBackgroundPicture(const plat::RECT& area, const Look& look);

    std::unique_ptr<SvgDocument> document_;
    std::optional<SvgPixelBuffer> picture_;
    double seconds_ = 0; // that it had for its copies
    int looksLeft_ = 0;  // for time that others leave: many drawings without an end would take minutes
    plat::RECT covered_;
    Look look_;
};
