#include "engine/flexview/script/ozr_flex_row.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/flexview/script/ozr_flex_cell.h"

bool FlexRowPlace::IsValid() const {
    return view->Generation() == generation && !view->IsDeleted() && view->Parent();
}

// A new cell object comes with the number of its column as its value; the row then binds it.
std::shared_ptr<const ObjectLayout> MakeCellLayout(OzrFlexView& view) {
    OzrObjectManager& objects = view.Context().Objects();
    const auto sample = NodeRef<OzrObject>::Adopt(objects.CreateObjectByClassName("Object", {}));
    if (!sample) return nullptr;
    for (const auto& column : view.Columns()) {
        const std::string className = column->Class().NativeClass().Name() + "Cell";
        const auto cell =
            NodeRef<OzrObject>::Adopt(objects.CreateObjectByClassName(className, column->Name()));
        if (!cell) return nullptr;
        cell->OzrObject::GetPropertyEntry(FlexId::Value)->value.SetInteger(column->Column().slot);
        sample->InsertBefore(*cell, nullptr);
    }
    return ObjectLayout::Of(*sample);
}

// The base would still look at the layout.
OzrFlexRow::~OzrFlexRow() {
    if (Layout()) ForgetNodes();
}

NodeRef<OzrFlexRow> OzrFlexRow::Make(OzrFlexView& view, FlexRowRef row, std::string_view name) {
    static const NameKey className("FlexRow");
    auto made = NodeRef<OzrFlexRow>::Adopt(
        static_cast<OzrFlexRow*>(view.Context().Objects().CreateObjectByClassName(className, name)));
    if (!made) return {};
    const int end = row ? 0 : FlexPosition::BehindLast;
    made->place_ =
        std::make_shared<FlexRowPlace>(NodeRef<OzrFlexView>(&view), view.Generation(), std::move(row), end);
    return made;
}

void OzrFlexRow::ReleaseReferences() {
    place_ = nullptr;
    OzrObject::ReleaseReferences();
}

void OzrFlexRow::CreateCellObjects() {
    if (cells_ || !IsValid() || !place_->row || FirstChild()) return;
    cells_ = place_->view->CellLayout();
    if (!cells_) return;
    Fold(*cells_);
    if (Parent()) FirstChild(); // only what stands alone stays folded
}

bool OzrFlexRow::OnChildAdded(OzrNode& child) {
    if (auto* cell = dynamic_cast<OzrFlexCell*>(&child)) cell->Bind(place_);
    return true;
}

// Properties

bool OzrFlexRow::ReadProperty(int id, OzrData& value) {
    switch (id) {
    case FlexId::InvalidState:
        value.SetInteger(!IsValid() || (place_->row && place_->row->IsDeleted()));
        return true;
    case FlexId::End:
        if (!IsValid()) break;
        value.SetInteger(place_->end != 0);
        return true;
    case FlexId::Position:
        if (!IsValid() || (place_->row && place_->row->IsDeleted())) break;
        value.SetInteger(place_->row ? place_->view->Table().Rows().IndexOf(*place_->row) : place_->end);
        return true;
    default: return true;
    }
    return RaiseFlexError(*this, ExtErrors::InvalidAccess);
}

// Methods

bool OzrFlexRow::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case FlexMethod::MoveNext: return Move(true, result);
    case FlexMethod::MovePrev: return Move(false, result);
    case FlexMethod::GetColumn: return GetColumn(arguments[0], false, result);
    case FlexMethod::GetHeaderColumn: return GetColumn(arguments[0], true, result);
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

bool OzrFlexRow::Move(bool forward, OzrData& result) {
    const FlexRowEntry* from = place_ ? place_->row.get() : nullptr;
    if (from && (!IsValid() || from->IsGone())) return RaiseFlexError(*this, ExtErrors::InvalidAccess);
    const int end = forward ? FlexPosition::BehindLast : FlexPosition::BeforeFirst;
    result.SetInteger(0);
    if (!IsValid() || place_->end == end) return true;
    const FlexRowList& rows = place_->view->Table().Rows();
    const int index =
        forward ? (from ? rows.IndexBehind(*from) : 0) : (from ? rows.IndexBefore(*from) : rows.Count() - 1);
    place_->row = rows.Has(index) ? rows[index] : nullptr;
    place_->end = place_->row ? 0 : end;
    result.SetInteger(place_->end == 0);
    CreateCellObjects();
    return true;
}

bool OzrFlexRow::GetColumn(OzrData index, bool countsHeaders, OzrData& result) {
    if (place_ && place_->row && !IsValid()) return RaiseFlexError(*this, ExtErrors::InvalidAccess);
    if (!Context().ToInteger(index)) return false;
    if (OzrObject* cell = IsValid() ? FindCell(index.Integer(), countsHeaders) : nullptr) {
        result.SetReference(cell);
    } else {
        result.SetNull();
    }
    return true;
}

OzrObject* OzrFlexRow::FindCell(int index, bool countsHeaders) {
    const auto isWanted = [&](const FlexColumn& column) {
        return (countsHeaders || !column.IsHeader()) && index-- == 0;
    };
    if (index < 0) return nullptr;
    if (Layout()) {
        for (const FlexColumn* column : place_->view->Table().Columns())
            if (isWanted(*column)) return &MakeMember(column->slot);
        return nullptr;
    }
    for (OzrNode* child = FirstChild(); child; child = child->NextSibling())
        if (auto* cell = dynamic_cast<OzrFlexCell*>(child);
            cell && cell->Column() && isWanted(*cell->Column()))
            return cell;
    return nullptr;
}
