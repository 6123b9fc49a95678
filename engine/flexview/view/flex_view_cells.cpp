// What cells do through their view: values and events.
#include "engine/display/input/input_events.h"
#include "engine/display/object/display_host.h"
#include "engine/flexview/editors/flex_editor.h"
#include "engine/flexview/items/ozr_flex_text_box.h"
#include "engine/flexview/script/ozr_flex_row.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/base/system/users_work.h"
#include "platform/base/text/codepage.h"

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
    cursor_.OnTold(target.row);
    PostWithRow(NewEventFor(*target.item, code), target.row);
}

// Values

bool OzrFlexView::StoreValue(const FlexCellTarget& target, const OzrData& value) {
    const OzrData before = target.Cell().prop.value;
    SetCellValue(*target.row, target.item->Column(), FlexId::Value, value);
    if (before.Type() == OzrDataType::Date && before.ToBoolean() && !target.Cell().prop.value.ToBoolean())
        emptied_ = {target.row, target.item->Column().slot, before.Number()};
    return target.Cell().prop.value.IsNotEqual(before);
}

double OzrFlexView::DateBefore(const FlexCellTarget& target) const {
    const double date = target.Cell().prop.value.ToDouble();
    const bool isEmptied = emptied_.row.lock() == target.row && emptied_.slot == target.item->Column().slot;
    return date == 0 && isEmptied ? emptied_.date : date;
}

void OzrFlexView::EnterValue(const FlexCellTarget& target, const OzrData& value, int event) {
    if (StoreValue(target, value)) PostWithRow(NewEventFor(*target.item, event), target.row);
}

void OzrFlexView::Collapse(const FlexCellTarget& header, bool collapses) {
    FlexGroupState& group = header.Cell().group;
    if (!group.starts || std::exchange(group.isCollapsed, collapses) == collapses) return;
    lines_.Rebuild(table_, tree_, look_.heights);
    changes_.picture = true;
}

// Editors

// What a script does to the table meanwhile does not show yet.
TapSpot OzrFlexView::SpotAt(plat::POINT client) {
    const plat::POINT point = look_.scaler.UnscalePoint(client);
    if (point.y < look_.titleHeight) return {};
    const bool isFixed = point.x < layout_.fixedWidth;
    for (const FlexShownRow& row : page_.rows) {
        const plat::POINT inLine{point.x + (isFixed ? 0 : page_.offset),
                                 point.y - row.bottom + look_.heights.data};
        if (!row.hasDataLine || inLine.y < 0 || point.y >= row.bottom) continue;
        const auto& items = isFixed ? layout_.headers : layout_.data;
        for (size_t at = 0; at < items.size(); at++) {
            if (!items[at]->DataRect().Contains(inLine)) continue;
            TapSpot spot{.item = dynamic_cast<OzrFlexTextBox*>(items[at].get()), .row = row.row};
            const std::string text = items[at]->TakesQuickPresses() ? row.data[at].prop.value.GetText() : "";
            if (text == "+" || text == "-") spot.title = plat::FromNarrow(text); // a number is a row's
            return spot;
        }
    }
    return {};
}

bool OzrFlexView::CommitInput() {
    editing_.Commit();
    editing_.Tell();
    return true;
}

void OzrFlexView::TakeInput() {
    editing_.Commit();
    if (plat::UsersWork::IsNow()) editing_.Tell();
}
