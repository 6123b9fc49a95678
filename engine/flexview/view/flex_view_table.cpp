// What scripts do to rows, columns and the cursor. Nothing here touches a window.
#include "engine/core/value/ozr_errors.h"
#include "engine/flexview/items/ozr_flex_record.h"
#include "engine/flexview/model/flex_sort.h"
#include "engine/flexview/script/flex_view_methods.h"
#include "engine/flexview/script/ozr_flex_row.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/base/system/users_work.h"

#include <algorithm>

bool OzrFlexView::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    const std::optional<bool> answer = CallFlexViewMethod(*this, id, arguments, result);
    return answer ? *answer : OzrDisplayObjectMethod::CallMethod(id, arguments, result);
}

void OzrFlexView::MarkStale() {
    changes_.picture = true;
    changes_.isUnasked = !plat::UsersWork::IsNow();
    MarkChanged();
}

// Columns

OzrFlexRecord* OzrFlexView::FindRecord() const {
    for (OzrNode* child = FirstChild(); child; child = child->NextSibling())
        if (auto* record = dynamic_cast<OzrFlexRecord*>(child);
            record && !child->IsDeleted() && child->Kind() == NodeKind::Plain)
            return record;
    return nullptr;
}

void OzrFlexView::NextGeneration() {
    generation_++;
    cellLayout_ = nullptr;
}

// A declaration adds columns one by one; the rows get their cells when somebody needs them.
void OzrFlexView::FollowColumns() {
    if (!std::exchange(areColumnsStale_, false)) return;
    std::vector<NodeRef<OzrFlexData>> items;
    std::vector<FlexColumn*> columns;
    if (const OzrFlexRecord* record = FindRecord())
        for (OzrFlexItem* item : FlexItemsBelow(*record))
            if (auto* data = dynamic_cast<OzrFlexData*>(item)) {
                if (data->Column().slot < 0) data->LoadInitialCell();
                items.emplace_back(data);
                columns.push_back(&data->Column());
            }
    table_.SetColumns(std::move(columns));
    columns_ = std::move(items);
}

const FlexTable& OzrFlexView::Table() {
    FollowColumns();
    return table_;
}

std::span<const NodeRef<OzrFlexData>> OzrFlexView::Columns() {
    FollowColumns();
    return columns_;
}

int OzrFlexView::CountDataColumns() {
    return static_cast<int>(std::ranges::count(Table().Columns(), false, &FlexColumn::IsHeader));
}

const std::shared_ptr<const ObjectLayout>& OzrFlexView::CellLayout() {
    if (!cellLayout_) cellLayout_ = MakeCellLayout(*this);
    return cellLayout_;
}

bool OzrFlexView::OnChildAdded(OzrNode& child) {
    if (&child == FindRecord()) AddColumn();
    return OzrDisplayObjectMethod::OnChildAdded(child);
}

void OzrFlexView::OnItemChanged(int property) {
    changes_.items = true;
    changes_.layout |= property == PropertyId::Width || property == DisplayId::Title ||
                       property == FlexId::TitleRows || property == FlexId::TitleResize;
    if (property == FlexId::GroupCount || property == FlexId::Indent) table_.MarkStructureChanged();
    MarkStale();
}

void OzrFlexView::SetColumnPropertyAllRows(FlexColumn& column, int id, const OzrData& value) {
    table_.SetColumnValue(column, id, value, Context().Locale());
}

void OzrFlexView::AddColumn() {
    areColumnsStale_ = changes_.items = changes_.layout = true;
    NextGeneration();
    MarkStale();
}

void OzrFlexView::RemoveColumn(const OzrFlexItem& item) {
    const OzrFlexRecord* record = FindRecord();
    if (!record || !item.IsBelow(*record)) return;
    cursor_.OnRemoving(item);
    AddColumn();
}

void OzrFlexView::OnRecordRemoved(const OzrFlexRecord& record) {
    if (&record != FindRecord()) return;
    ClearRows();
    AddColumn();
}

bool OzrFlexView::SetProperty(int id, const OzrData& value, bool notify) {
    changes_.picture = true;
    if (id == FlexId::RowCount) return true; // only the rows say it
    if (id != FlexId::RowPosition && id != FlexId::ColumnPosition)
        return OzrDisplayObjectMethod::SetProperty(id, value, notify);
    return cursor_.SetPosition(id, value.ToInteger());
}

void OzrFlexView::SetScrollPos(int row) {
    wantedTopRow_ = row;
    MarkStale();
}

// Rows

void OzrFlexView::StoreRowCount() {
    RevealCursor(FlexCursor::Reveal::IfShown);
    MarkStale();
    OzrDisplayObjectMethod::SetProperty(FlexId::RowCount, OzrData::OfInteger(RowCount()), false);
}

bool OzrFlexView::InsertRows(int position, int count) {
    if (!Table().Rows().Has(position)) position = RowCount();
    if (!table_.InsertRows(position, count))
        return Context().Errors().SetError("OZR", OzrErrors::OutOfMemory), false;
    cursor_.OnRowsInserted(position, count);
    StoreRowCount();
    return true;
}

void OzrFlexView::DeleteRow(int index) {
    table_.DeleteRow(index);
    cursor_.OnRowDeleted(index);
    StoreRowCount();
}

void OzrFlexView::ClearRows() {
    if (RowCount() == 0) return;
    table_.DeleteAllRows();
    wantedTopRow_.reset();
    cursor_.OnRowsCleared();
    if (plat::UsersWork::IsNow())
        pointer_.ForgetRow(); // a click may load the list anew, and be a double click's first
    StoreRowCount();
}

void OzrFlexView::SortRows(const FlexSortKey& key, bool asTree) {
    const FlexRowRef row = cursor_.Row();
    if (asTree) {
        SortRowsAsTree(table_, *Table().IndentColumn(), key);
    } else {
        ::SortRows(table_, key);
    }
    cursor_.OnRowsSorted(row);
    MarkStale();
}

void OzrFlexView::SetCellValue(FlexRowEntry& row, const FlexColumn& column, int id, const OzrData& value) {
    table_.SetCellValue(row, column, id, value, Context().Locale());
    if (!changes_.picture || !IsChanged()) MarkStale();
}
