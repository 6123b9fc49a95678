#include "engine/controls/labels/control_painting.h"

#include "engine/controls/control_members.h"
#include "engine/controls/control_windows.h"
#include "engine/display/drawing/image_draw.h"
#include "platform/ui/services/system.h"

#include <algorithm>

int CornerRadiusOf(OzrDisplayObjectBase& object) {
    const int units = std::clamp(object.IntegerOf(ControlId::CornerRadius), sizeRange.low, sizeRange.high);
    return units ? ScaleEvenly(units, object.Scaler()) : 0;
}

int CornerDiameter(const plat::RECT& area, int radius) {
    const int side = std::max(std::min(area.Width(), area.Height()), 0);
    return std::min(2 * std::clamp(radius, 0, side), side);
}

void FillRounded(plat::HDC dc, const plat::RECT& area, int diameter, plat::COLORREF color) {
    if (diameter < 1) return plat::FillRect(dc, area, color);
    const plat::SelectScope look(dc, plat::SolidBrush(color), plat::SolidPen(color));
    plat::RoundRect(dc, area.left, area.top, area.right, area.bottom, diameter, diameter);
}

// Regions do not move with the context's origin.
RoundClipScope::RoundClipScope(plat::HDC dc, const plat::RECT& area, int diameter) : ClipScope(dc, area) {
    if (diameter < 1) return;
    const plat::POINT origin = plat::GetViewportOrg(dc);
    const auto [left, top, right, bottom] = area.MovedBy(origin.x, origin.y);
    const plat::OwnedRegion round(plat::CreateRoundRectRgn(left, top, right, bottom, diameter, diameter));
    const plat::OwnedRegion before(plat::CreateRectRgn(0, 0, 0, 0));
    if (plat::GetClipRgn(dc, before)) plat::CombineRgn(round, round, before, plat::RegionMix::And);
    plat::SelectClipRgn(dc, round);
}

void DrawCaption(const OzrDisplayObjectBase& object, plat::HDC dc, plat::TextView text, plat::RECT area,
                 plat::UINT format, CaptionInk ink) {
    if (text.empty() || area.IsEmpty()) return;
    plat::SetBkMode(dc, plat::TRANSPARENT);
    if (!ink.isActive && !object.IsRunEdition()) return plat::DrawDisabledText(dc, text, area, format);
    plat::SetTextColor(dc, ink.isActive ? object.ColorOr(ink.colorNumber, plat::COLOR_WINDOWTEXT)
                                        : plat::GetSysColor(plat::COLOR_GRAYTEXT));
    plat::DrawText(dc, text, area, format);
}

plat::UINT WrappingFormat(const OzrDisplayObjectBase& object, plat::HDC dc, plat::TextView text, int width,
                          int column) {
    const bool breaksWords = object.IsRunEdition() || ImageDrawDisplay::FirstCharFits(dc, text, width);
    return static_cast<plat::UINT>(column) | plat::DT_WORDBREAK | plat::DT_EXPANDTABS |
           (breaksWords ? plat::UINT(plat::DT_EDITCONTROL) : 0);
}
