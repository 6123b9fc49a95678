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

bool OzrFlexRecord::CanAddChild(OzrObject& child, int32_t) {
    if (IsFlexHeader(child) && HasDataColumn()) return RaiseFlexError(*this, ExtErrors::HeaderAmongData);
    const auto isIndentLabel = [](const OzrObject* object) {
        return ColumnOf(*object) && ColumnOf(*object)->kind == FlexKind::IndentLabel;
    };
    if (!isIndentLabel(&child)) return true;
    // The elements of an array are asked about when they are in the record already.
    const auto isAnother = [&](const OzrObject* item) { return item != &child && isIndentLabel(item); };
    return std::ranges::none_of(FlexItemsBelow(*this), isAnother) ||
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
