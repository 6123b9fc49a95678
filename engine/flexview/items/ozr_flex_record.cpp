#include "engine/flexview/items/ozr_flex_record.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/flexview/view/ozr_flex_view.h"

#include <algorithm>

bool OzrFlexRecord::SetProperty(int id, const OzrData& value, bool notify) {
    if (!OzrObject::SetProperty(id, value, notify)) return false;
    if (OzrFlexView* view = FindFlexView(*this)) view->OnItemChanged(id);
    return true;
}

bool OzrFlexRecord::HasDataColumn() const {
    return std::ranges::any_of(FlexItemsBelow(*this), [](const OzrFlexItem* item) {
        return ColumnOf(*item) && !IsFlexHeader(*item);
    });
}

// What a script appends can hold items already.
bool OzrFlexRecord::CanAddChild(OzrObject& child, int32_t) {
    const std::vector<OzrFlexItem*> inside = FlexItemsBelow(child);
    const auto isHeader = [](const OzrObject* item) { return IsFlexHeader(*item); };
    if (HasDataColumn() && (isHeader(&child) || std::ranges::any_of(inside, isHeader)))
        return RaiseFlexError(*this, ExtErrors::HeaderAmongData);
    const auto isIndentLabel = [](const OzrObject* item) {
        return ColumnOf(*item) && ColumnOf(*item)->kind == FlexKind::IndentLabel;
    };
    const auto brought = std::ranges::count_if(inside, isIndentLabel);
    if (!isIndentLabel(&child) && brought == 0) return true;
    // The elements of an array are asked about when they are in the record already.
    const auto isAnother = [&](const OzrObject* item) {
        return !item->IsBelow(child) && isIndentLabel(item);
    };
    return (brought < 2 && std::ranges::none_of(FlexItemsBelow(*this), isAnother)) ||
           RaiseFlexError(*this, ExtErrors::SecondIndentLabel);
}

bool OzrFlexRecord::OnChildAdded(OzrNode& child) {
    OzrFlexView* view = FindFlexView(*this);
    if (view && dynamic_cast<OzrFlexItem*>(&child)) view->AddColumn();
    return OzrObject::OnChildAdded(child);
}

void OzrFlexRecord::OnDelete() {
    if (OzrFlexView* view = FindFlexView(*this)) view->OnRecordRemoved(*this);
}
