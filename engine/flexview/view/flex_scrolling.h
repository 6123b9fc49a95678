// Which part of the grid shows. The top line and the horizontal offset decide; scroll bars only follow.
#pragma once

#include "engine/flexview/model/flex_lines.h"
#include "platform/base/types.h"

#include <algorithm>

struct FlexLayout;
struct FlexLook;

class FlexScrolling {
public:
    struct Modes {
        int horizontal, vertical;
    };

    FlexScrolling(const FlexLines& lines, const FlexLayout& layout, const FlexLook& look)
        : lines_(lines), layout_(layout), look_(look) {}

    // Shows the bars that the content needs, and keeps the position within what is left.
    void Fit(plat::HWND window, Modes modes);
    void MoveThumbs(plat::HWND window) const;

    plat::SIZE ClientSize() const { return client_; }
    int TopLine() const { return std::min(lines_.FirstFrom(top_), LastTopLine()); }
    int TopRow() const { return std::max(top_.row, 0); }
    int Offset() const { return offset_; }
    bool HasVerticalRange() const { return hasBar_.vertical && LastTopLine() > 0; }

    // Between the client area and the height of all lines.
    int64_t ContentY(int clientY) const;
    int ClientTopOf(int line) const;

    void OnRowsMoved(int distance) { top_.row += distance; } // Fit follows

    // Each says whether anything has moved.
    bool ScrollToLine(int line);
    bool OnVerticalScroll(int code, int position);
    bool OnHorizontalScroll(int code, int position);
    void RevealLines(int first, int last); // the last one, when not all of them fit
    void RevealColumn(const plat::RECT& column);
    bool HScrollTo(int offset);

private:
    int ViewHeight() const;
    int ViewWidth() const;
    int LastTopLine() const;
    int LastOffset() const;
    int LineOfThumb(int position) const;
    int LineOnePageAway(bool isBelow) const;

    const FlexLines& lines_;
    const FlexLayout& layout_;
    const FlexLook& look_;
    plat::SIZE client_;
    struct {
        bool horizontal = false, vertical = false;
    } hasBar_;
    FlexLine top_{0, 0};
    int offset_ = 0;
};
