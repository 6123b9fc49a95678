#include "engine/flexview/script/ozr_flex_cell.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/flexview/script/ozr_flex_row.h"

void OzrFlexCell::Bind(std::shared_ptr<FlexRowPlace> place) {
    if (place_ || OwnValue().Type() != OzrDataType::Integer) return;
    place_ = std::move(place);
    slot_ = static_cast<size_t>(OwnValue().Integer());
}

void OzrFlexCell::ReleaseReferences() {
    place_ = nullptr;
    OzrObject::ReleaseReferences();
}

const FlexColumn* OzrFlexCell::Column() const {
    if (!place_ || !place_->IsValid()) return nullptr;
    const auto columns = place_->view->Table().Columns();
    return slot_ < columns.size() ? columns[*slot_] : nullptr;
}

const FlexColumn* OzrFlexCell::ColumnOnRow() const {
    const FlexColumn* column = Column();
    if (column && place_->IsOnRow()) return column;
    RaiseFlexError(*this, ExtErrors::InvalidAccess);
    return nullptr;
}

bool OzrFlexCell::ReadProperty(int id, OzrData& value) {
    if (!slot_) return true;
    const FlexColumn* column = ColumnOnRow();
    if (column) value = place_->row->CellOf(*column).prop.GetValue(id);
    return column != nullptr;
}

bool OzrFlexCell::SetProperty(int id, const OzrData& value, bool) {
    const FlexColumn* column = Class().SlotOf(id) >= 0 ? ColumnOnRow() : nullptr;
    if (!column) return false;
    place_->view->SetCellValue(*place_->row, *column, id, value);
    if (Context().IsOnVmThread()) Context().Bindings().NotifyChange(*this, id);
    return true;
}
