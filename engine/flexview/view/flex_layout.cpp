#include "engine/flexview/view/flex_layout.h"

#include "engine/flexview/view/flex_look.h"

namespace {

// Answers the right edge of the last one.
int PlaceItems(std::span<OzrFlexItem* const> items, bool fixedOnes, int left, const FlexLook& look) {
    for (OzrFlexItem* item : items) {
        if (item->IsFixed() != fixedOnes) continue;
        const int right = left + item->Width();
        item->SetRects({left, 0, right, look.titleHeight}, {left, 0, right, look.heights.data});
        left = right;
    }
    return left;
}

} // namespace

FlexLayout FlexLayout::Of(const OzrObject* record, const FlexLook& look) {
    FlexLayout layout;
    if (!record) return layout;
    const std::vector<OzrFlexItem*> outermost = FlexItemsIn(*record);
    layout.fixedWidth = PlaceItems(outermost, true, 0, look);
    layout.scrollWidth = PlaceItems(outermost, false, layout.fixedWidth, look) - layout.fixedWidth;
    for (OzrFlexItem* item : FlexItemsBelow(*record)) {
        if (item->HasTitle()) layout.titles.emplace_back(item);
        auto* column = dynamic_cast<OzrFlexData*>(item);
        if (!column) continue;
        (column->IsFixed() ? layout.headers : layout.data).emplace_back(column);
        if (item->HasTitle() && item->IsResizable() && item->Parent() == record)
            layout.resizable.emplace_back(item);
    }
    return layout;
}

OzrFlexItem* FlexLayout::TitleAt(plat::POINT point, int scroll) const {
    const bool isFixed = point.x < fixedWidth;
    if (!isFixed) point.x += scroll;
    for (const auto& item : titles)
        if (item->TitleRect().Contains(point)) return item.get();
    return nullptr;
}

OzrFlexItem* FlexLayout::BorderAt(plat::POINT point, int scroll) const {
    constexpr int reach = 2;
    const bool isFixed = point.x < fixedWidth;
    if (!isFixed) point.x += scroll;
    for (const auto& item : resizable) {
        const plat::RECT& title = item->TitleRect();
        const plat::RECT border{title.right - reach, title.top, title.right + reach, title.bottom};
        if (item->IsFixed() == isFixed && border.Contains(point)) return item.get();
    }
    return nullptr;
}
