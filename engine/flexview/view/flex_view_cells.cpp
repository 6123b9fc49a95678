// What cells do through their view: values, events, pressed buttons and editors.
#include "engine/display/input/input_events.h"
#include "engine/flexview/editors/flex_editor.h"
#include "engine/flexview/script/ozr_flex_row.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "engine/vm/context/ozr_context.h"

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
    CloseList();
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

void OzrFlexView::EnterValue(const FlexCellTarget& target, const OzrData& value, int event) {
    const OzrData before = target.Cell().prop.value;
    SetCellValue(*target.row, target.item->Column(), FlexId::Value, value);
    if (target.Cell().prop.value.IsNotEqual(before)) RaiseRowEvent(target, event);
}

void OzrFlexView::Collapse(const FlexCellTarget& header, bool collapses) {
    FlexGroupState& group = header.Cell().group;
    if (!group.starts || std::exchange(group.isCollapsed, collapses) == collapses) return;
    lines_.Rebuild(table_, tree_, look_.heights);
    changes_.picture = true;
}

// Editors

plat::HWND OzrFlexView::EditorWindow() const {
    return editor_ ? editor_->Window() : plat::HWND();
}

plat::HWND OzrFlexView::OpenEditor(std::shared_ptr<FlexEditor> editor) {
    CloseEditor(FlexEnding::Commit);
    changes_.reveal = FlexCursor::Reveal::Line; // the cursor may have been scrolled out of sight
    changes_.picture = true;
    CatchUp();
    if (!editor->Open()) return {};
    editor_ = std::move(editor);
    plat::SetFocus(editor_->Window());
    Repaint();
    return EditorWindow();
}

// The editor is abandoned before the focus moves, so that it does not commit a second time.
void OzrFlexView::CloseEditor(FlexEnding ending) {
    const bool commits = ending != FlexEnding::Discard;
    if (commits && editor_) CatchUp();
    const std::shared_ptr<FlexEditor> editor = std::exchange(editor_, nullptr);
    if (!editor) return;
    if (commits) editor->Commit();
    paused_ = ending == FlexEnding::Pause && editor->Pause() ? editor : nullptr;
    editor->Abandon();
    if (plat::GetFocus() == editor->Window()) plat::SetFocus(GetWindowHandle());
    plat::DestroyWindow(editor->Window());
    if (plat::GetFocus() != GetWindowHandle()) LoseFocus();
    if (commits) CatchUp();
}

// A box, a dialog or another program gives the keyboard back.
void OzrFlexView::OnEditorLeft(plat::HWND forWhom) {
    const bool comesBack = plat::GetTopLevel(forWhom) != plat::GetTopLevel(GetWindowHandle());
    CloseEditor(comesBack ? FlexEnding::Pause : FlexEnding::Commit);
}

void OzrFlexView::RevealEntry() {
    if (editor_ && !editor_->Entry().HasLostCursor() && GetCellRect(editor_->Target()).IsEmpty()) {
        changes_.reveal = FlexCursor::Reveal::Line;
        changes_.picture = true;
    }
    CatchUp();
}

// What was typed stays while the grid scrolls, but nobody has chosen in an open list yet.
void OzrFlexView::CloseList() {
    if (editor_ && !editor_->IsForTyping()) CloseEditor(FlexEnding::Discard);
}

bool OzrFlexView::CommitInput() {
    if (editor_) CatchUp();
    if (!editor_ || !editor_->IsForTyping()) return true;
    editor_->Commit();
    editor_->Entry().OnDecided();
    CatchUp();
    return true;
}
