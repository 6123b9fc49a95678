#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/services/system.h"

#include <algorithm>

namespace {

class FlexPainter {
public:
    FlexPainter(OzrFlexView& view, const FlexPage& page, plat::HDC dc)
        : view_(view), look_(view.Look()), layout_(view.Layout()), page_(page), canvas_(dc, look_.scaler) {
        plat::GetClipBox(dc, wanted_);
        // One unit more, since the last pixels may be less than a unit.
        right_ = look_.scaler.UnscaleRect(plat::GetClientRect(view.GetWindowHandle())).right + 1;
    }

    void Paint() const {
        const plat::SelectScope font(canvas_.Dc(), view_.GetOwnFont());
        plat::SetBkMode(canvas_.Dc(), plat::TRANSPARENT);
        plat::FillRect(canvas_.Dc(), wanted_, view_.GetPaletteColor(look_.background));
        for (const FlexShownRow& row : page_.rows)
            if (IsWanted(row.top, row.bottom)) PaintRow(row);
        if (look_.titleHeight > 0 && IsWanted(0, look_.titleHeight)) PaintTitle();
    }

private:
    bool IsWanted(int top, int bottom) const {
        const plat::RECT band = canvas_.Pixels({0, top, 0, bottom});
        return band.bottom >= wanted_.top && band.top < wanted_.bottom;
    }

    FlexDrawInfo InfoOf(const FlexShownRow& row) const {
        constexpr plat::COLORREF standardCursor = 0x804040;
        FlexDrawInfo info{.canvas = canvas_, .paletteHost = view_, .branch = row.branch};
        info.rowNumber = row.index;
        info.rowRect = {0, row.top, right_ - 1, row.bottom};
        info.lineHeight = look_.heights.header;
        info.fontSize = look_.fontSize;
        info.prefixFormat = look_.showsPrefix ? 0 : plat::UINT(plat::DT_NOPREFIX);
        info.rowColor = info.ColorOr(look_.rowBackground, FlexColor::white);
        if (row.index % 2 == 0)
            info.rowColor = BlendColor(FlexColor::white, info.rowColor, look_.stripedOpacity);
        info.cursorColor = info.ColorOr(look_.cursor, standardCursor);
        info.cursorTextColor = look_.cursorText;
        return info;
    }

    void PaintRow(const FlexShownRow& row) const {
        const auto clip = canvas_.Clip({0, std::max(row.top, look_.titleHeight), right_, row.bottom + 1});
        PaintHeaders(row, &OzrFlexData::DrawRowBackground);
        PaintHeaders(row, &OzrFlexData::DrawCell);
        if (row.hasDataLine) PaintDataLine(row);
    }

    // Beside the lines of tree headers behind it, the first line of another header grows upwards.
    plat::RECT HeaderRect(const FlexShownRow& row, const OzrFlexData& header, int lineTop) const {
        const int dataTop = row.hasDataLine ? row.bottom - look_.heights.data : row.bottom;
        plat::RECT area = header.DataRect().MovedBy(0, dataTop);
        if (area.top == dataTop) area.top = lineTop;
        area.bottom = std::min(area.bottom, row.bottom);
        return area;
    }

    void PaintHeaders(const FlexShownRow& row, void (OzrFlexData::*draw)(const FlexDrawInfo&) const) const {
        FlexDrawInfo info = InfoOf(row);
        for (int index = 0; index < std::ssize(row.headers); index++) {
            const OzrFlexData& header = *layout_.headers[index];
            info.cell = &row.headers[index];
            info.cellRect = HeaderRect(row, header, info.rowRect.top);
            info.isCursorCell = page_.cursor.line == FlexLine{row.index, index};
            info.opacity = info.isCursorCell ? look_.cursorCellOpacity : 100;
            (header.*draw)(info);
            if (!header.Column().UsesGroupLine()) continue;
            if (info.cell->group.isCollapsed) return;
            if (info.cell->group.starts) info.rowRect.top += look_.heights.header;
        }
    }

    void PaintDataLine(const FlexShownRow& row) const {
        FlexDrawInfo info = InfoOf(row);
        const bool isCursorLine = page_.cursor.line == FlexLine{row.index};
        const int lineOpacity = isCursorLine ? look_.cursorLineOpacity : 100;
        const plat::RECT band{layout_.fixedWidth, row.bottom - look_.heights.data, right_, row.bottom};
        const auto clip = canvas_.Clip(Inset(band, 0, 0, 0, -1));
        canvas_.Fill(band, BlendColor(info.rowColor, info.cursorColor, lineOpacity));
        for (int column = 0; column < std::ssize(row.data); column++) {
            const OzrFlexData& item = *layout_.data[column];
            info.cellRect = item.DataRect().MovedBy(-page_.offset, band.top);
            if (info.cellRect.right <= band.left || info.cellRect.left > band.right) continue;
            info.cell = &row.data[column];
            info.isCursorCell = isCursorLine && column == page_.cursor.column;
            info.hasFocus = info.isCursorCell && plat::GetFocus() == view_.GetWindowHandle();
            info.isPressed = column == row.pressedColumn;
            info.opacity = info.isCursorCell ? look_.cursorCellOpacity : lineOpacity;
            if (info.opacity != lineOpacity) canvas_.Fill(info.cellRect, info.Highlighted(info.rowColor));
            item.DrawCell(info);
            canvas_.GridFrame(info.cellRect);
        }
        canvas_.GridFrame(band);
    }

    plat::HFONT TitleFont() const {
        if (!view_.IntegerOf(FlexId::UseTitleFont)) return view_.GetOwnFont();
        return view_.GetCachedFont(view_.IntegerOf(FlexId::TitleFontKind),
                                   view_.IntegerOf(FlexId::TitleFontFace),
                                   view_.IntegerOf(FlexId::TitleFontSize));
    }

    void PaintTitle() const {
        const plat::COLORREF background = view_.ColorOr(look_.titleBackground, plat::COLOR_BTNFACE);
        const plat::COLORREF text =
            look_.titleText > 0 ? view_.GetPaletteColor(look_.titleText) : FlexColor::black;
        const plat::SelectScope font(canvas_.Dc(), TitleFont());
        canvas_.Fill({0, 0, right_, look_.titleHeight}, background);
        for (const auto& item : layout_.titles) {
            const bool scrolls = item->TitleRect().left >= layout_.fixedWidth;
            const int scroll = scrolls ? page_.offset : 0;
            plat::RECT area = item->TitleRect().MovedBy(-scroll, 0);
            if (scrolls) area.left = std::max(area.left, layout_.fixedWidth);
            if (area.IsEmpty() || area.left > right_) continue;
            const auto clip = canvas_.Clip(area);
            item->DrawTitle({canvas_, view_, scroll, text, background});
        }
    }

    OzrFlexView& view_;
    const FlexLook& look_;
    const FlexLayout& layout_;
    const FlexPage& page_;
    const FlexCanvas canvas_;
    plat::RECT wanted_; // pixels
    int right_ = 0;
};

} // namespace

void PaintFlexView(OzrFlexView& view, const FlexPage& page, plat::HDC dc) {
    FlexPainter(view, page, dc).Paint();
}
