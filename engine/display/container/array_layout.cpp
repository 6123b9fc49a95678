// Arrays of visible objects put their elements below or beside each other.
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/classes/targets_with.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/drawing/text.h"

#include <algorithm>

namespace {

bool HasItems(const OzrObject& container) {
    static const NameKey checkBox("CheckBox"), optionButton("OptionButton");
    return container.IsKindOfClassName(checkBox) || container.IsKindOfClassName(optionButton);
}

// In the units of scripts, with the item's mark.
int CaptionWidth(OzrDisplayObjectBase& container, OzrDisplayObjectBase& item) {
    constexpr int mark = 17;
    if (!item.GetWindowHandle()) return 0;
    const plat::OwnedDc dc(plat::CreateCompatibleDC(nullptr));
    if (const plat::HFONT font = container.GetOwnFont()) plat::SelectObject(dc, font);
    const plat::Text caption = plat::FromNarrow(item.ValueOf(DisplayId::Title).GetText());
    const int pixels = plat::GetTextExtent(dc, caption).cx + plat::GetTextExtent(dc, u"M").cx / 2;
    return item.Scaler().UnscaleByFirstFactor(pixels) + mark;
}

// LayoutSpacing comes before the first element, LayoutMargin between two.
void LayOut(OzrDisplayObjectBase& container, OzrDisplayObjectBase& array, int layout) {
    constexpr int64_t farthest = 1 << 28; // sums of places and sizes must still be numbers
    const bool isVertical = layout == ArrayLayout::Vertical;
    const int gap = array.IntegerOf(DisplayId::LayoutMargin);
    int64_t at = int64_t(isVertical ? array.Y() : array.X()) + array.IntegerOf(DisplayId::LayoutSpacing);
    for (OzrNode* each = array.FirstElement(); each; each = each->NextElement()) {
        if (each->IsDeleted()) continue;
        auto& element = static_cast<OzrDisplayObjectBase&>(*each);
        const auto place = static_cast<int>(std::clamp(at, -farthest, farthest));
        if (place != (isVertical ? element.Y() : element.X()))
            element.SetProperty(isVertical ? PropertyId::Y : PropertyId::X, OzrData::OfInteger(place), false);
        if (layout == ArrayLayout::Optimal)
            element.SetProperty(PropertyId::Width, OzrData::OfInteger(CaptionWidth(container, element) + 1),
                                false);
        const plat::SIZE size = element.GetSize();
        at += int64_t(isVertical ? size.cy : size.cx) + gap;
    }
}

} // namespace

bool OzrDisplayObjectBase::LayOutChildren() {
    for (OzrNode* child = FirstChild(); child; child = child->NextSibling()) {
        if (!child->IsArray() || child->IsDeleted() || !AsObject(child)->Class().IsDisplay()) continue;
        auto& array = static_cast<OzrDisplayObjectBase&>(*child);
        if (!array.Class().FindPropertyByIndex(DisplayId::Layout)) continue;
        int layout = array.IntegerOf(DisplayId::Layout);
        if (layout == ArrayLayout::Optimal && !HasItems(*this)) layout = ArrayLayout::Horizontal;
        if (layout == ArrayLayout::Vertical || layout == ArrayLayout::Horizontal ||
            (layout == ArrayLayout::Optimal &&
             TargetsWith::fittedCaptions.Holds(Context().Classes().ApiWord())))
            LayOut(*this, array, layout);
    }
    return true;
}
