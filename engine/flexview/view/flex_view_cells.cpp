// What cells do through their view: values and events.
#include "engine/display/input/input_events.h"
#include "engine/flexview/script/ozr_flex_row.h"
#include "engine/flexview/view/ozr_flex_view.h"

namespace {

constexpr char rowName[] = "row";

// Most events have no handler, and their rows never need cells.
void OnEventHandled(OzrObject&, OzrEventObject& event, OzrEventObject::Phase phase) {
    if (phase != OzrEventObject::Phase::Handler) return;
    if (auto* row = dynamic_cast<OzrFlexRow*>(event.FindChild(rowName))) row->CreateCellObjects();
}

} // namespace

void OzrFlexView::OnScrolled(bool hasMoved) {
    if (!hasMoved) return;
    changes_.picture = true;
    editing_.CloseList();
}

// Events

void OzrFlexView::PostWithRow(NodeRef<OzrEventObject> event, FlexRowRef row, std::optional<int> column) {
    if (!event) return;
    if (const NodeRef<OzrFlexRow> object = OzrFlexRow::Make(*this, std::move(row), rowName))
        event->InsertBefore(*object, nullptr);
    if (column) AddEventValue(event, "col", *column);
    event->completion = OnEventHandled;
    PostEventObject(std::move(event));
}

void OzrFlexView::RaiseRowEvent(const FlexCellTarget& target, int code) {
    PostWithRow(NewEventFor(*target.item, code), target.row);
}

// Values

bool OzrFlexView::EnterValue(const FlexCellTarget& target, const OzrData& value, int event) {
    const OzrData before = target.Cell().prop.value;
    SetCellValue(*target.row, target.item->Column(), FlexId::Value, value);
    const bool isNew = target.Cell().prop.value.IsNotEqual(before);
    if (isNew && event) RaiseRowEvent(target, event);
    return isNew;
}

void OzrFlexView::Collapse(const FlexCellTarget& header, bool collapses) {
    FlexGroupState& group = header.Cell().group;
    if (!group.starts || std::exchange(group.isCollapsed, collapses) == collapses) return;
    lines_.Rebuild(table_, tree_, look_.heights);
    changes_.picture = true;
}

// Editors

bool OzrFlexView::CommitInput() {
    editing_.Commit();
    return true;
}
