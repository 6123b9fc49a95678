#include "engine/flexview/view/flex_editing.h"

#include "engine/display/object/display_host.h"
#include "engine/flexview/editors/flex_editor.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/window/returning_focus.h"
#include "platform/ui/window/rhythm.h"

namespace {

constexpr uintptr_t codeTimer = 1;

} // namespace

plat::HWND FlexEditing::Window() const {
    return editor_ ? editor_->Window() : plat::HWND();
}

void FlexEditing::Abandon() {
    if (editor_) std::exchange(editor_, nullptr)->Abandon();
    paused_ = nullptr;
}

plat::HWND FlexEditing::Open(std::shared_ptr<FlexEditor> editor) {
    Close(FlexEnding::Commit);
    view_.RevealCursor(FlexCursor::Reveal::Line); // it may have been scrolled out of sight
    view_.CatchUp();
    if (!editor->Open()) return {};
    editor_ = std::move(editor);
    plat::SetFocus(editor_->Window());
    view_.Repaint();
    return Window();
}

// The editor is abandoned before the focus moves, so that it does not commit a second time.
void FlexEditing::Close(FlexEnding ending) {
    const bool commits = ending != FlexEnding::Discard;
    if (commits && editor_) view_.CatchUp();
    const std::shared_ptr<FlexEditor> editor = std::exchange(editor_, nullptr);
    if (!editor) return;
    if (commits) editor->Commit();
    paused_ = ending == FlexEnding::Pause && editor->Pause() ? editor : nullptr;
    if (!paused_) editor->Tell();
    editor->Abandon();
    if (plat::GetFocus() == editor->Window()) plat::SetFocus(view_.GetWindowHandle());
    plat::DestroyWindow(editor->Window());
    if (plat::GetFocus() != view_.GetWindowHandle()) view_.LoseFocus();
    if (commits) view_.CatchUp();
}

// A timer that keeps the focus here must not end what somebody is typing: the next letter would replace it.
plat::HWND FlexEditing::OnFocusGiven() {
    view_.Cursor().AcceptRow();
    isGoingOn_ = paused_ && !paused_->Entry().IsDecided();
    return editor_ && !plat::UsersWork::IsNow() ? Window() : view_.GetWindowHandle();
}

// A box, a dialog or another program gives the keyboard back.
void FlexEditing::OnLeft(plat::HWND forWhom) {
    const bool comesBack = plat::GetTopLevel(forWhom) != plat::GetTopLevel(view_.GetWindowHandle());
    Close(comesBack ? FlexEnding::Pause : FlexEnding::Commit);
}

void FlexEditing::OnKeyboardBack() {
    const std::shared_ptr<FlexEditor> paused = std::exchange(paused_, nullptr);
    const bool isGoingOn = std::exchange(isGoingOn_, false) || plat::IsFocusReturning();
    if (!paused) return;
    if (isGoingOn && paused->CanGoOn())
        Open(paused);
    else
        paused->Tell();
}

void FlexEditing::OnTypedOn() {
    if (editor_ && !editor_->Entry().HasLostCursor() && view_.GetCellRect(editor_->Target()).IsEmpty())
        view_.RevealCursor(FlexCursor::Reveal::Line);
    view_.CatchUp();
}

// What was typed stays while the grid scrolls, but nobody has chosen in an open list yet.
void FlexEditing::CloseList() {
    if (editor_ && !editor_->IsForTyping()) Close(FlexEnding::Discard);
}

void FlexEditing::Commit() {
    if (editor_) view_.CatchUp();
    if (!editor_ || !editor_->IsForTyping()) return;
    editor_->Commit();
    editor_->Entry().OnDecided();
    view_.CatchUp();
}

void FlexEditing::Tell() {
    if (editor_) editor_->Tell();
    if (paused_) paused_->Tell();
}

// What is typed on must not land in another row.
void FlexEditing::Follow(bool hasCursorMoved) {
    constexpr int lookAgainMs = 20;
    const std::optional<FlexCellTarget> cursorCell = view_.Cursor().Cell();
    if (paused_ && (!paused_->CanGoOn() || (hasCursorMoved && cursorCell != paused_->Target())))
        std::exchange(paused_, nullptr)->Tell();
    if (!editor_) return;
    const bool isForTyping = editor_->IsForTyping(), isThere = editor_->Follow();
    FlexEntry& entry = editor_->Entry();
    entry.FollowCursor(hasCursorMoved, cursorCell == entry.Target());
    if (isThere && !entry.HasLostCursor()) return;
    const bool isUsersMove = hasCursorMoved && plat::UsersWork::IsNow(); // and not only his next key
    if (isThere && entry.IsTyped() && !isUsersMove && view_.Host().IsCodeUnderWay())
        return plat::SetTimer(view_.GetWindowHandle(), codeTimer, lookAgainMs); // it arrives whole first
    if (isForTyping) view_.Host().OnPlaceTaken();
    Close(isThere && isForTyping ? FlexEnding::Commit : FlexEnding::Discard);
}

// Who has ended a word by hand goes on with its row, but the cursor has left that.
void FlexEditing::OnTimer() {
    const bool isUnderWay = editor_ && view_.Host().IsCodeUnderWay();
    if (isUnderWay || !ContextOf(view_).Lock(std::chrono::milliseconds(1))) return;
    plat::KillTimer(view_.GetWindowHandle(), codeTimer);
    const bool goesOnHere = !editor_ && plat::GetFocus() == view_.GetWindowHandle();
    if (goesOnHere && plat::KeyboardRhythm().IsSingleKey()) view_.Host().OnPlaceTaken();
    view_.FollowSoon();
    view_.CatchUp();
    ContextOf(view_).Unlock();
}
