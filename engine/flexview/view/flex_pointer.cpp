// Points count in the units of scripts.
#include "engine/flexview/view/flex_pointer.h"

#include "engine/display/input/input_events.h"
#include "engine/display/object/display_host.h"
#include "engine/flexview/editors/flex_editor.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/input_guard.h"

#include <algorithm>

namespace {

// The finger has come down on another row: the tap does no more than choose that, wherever it lies by now.
bool FollowsRow(OzrFlexView& view, const std::shared_ptr<const void>& pressed, const FlexRowRef& now,
                int column) {
    const auto row = std::static_pointer_cast<const FlexRowEntry>(pressed);
    if (!row || row == now) return false;
    if (row->IsDeleted())
        view.Cursor().Lose(std::const_pointer_cast<FlexRowEntry>(row));
    else
        view.Cursor().MoveTo({{view.Table().Rows().IndexOf(*row)}, column}, FlexCursor::Reveal::Nothing);
    return true;
}

} // namespace

void FlexPointer::Take(plat::UINT message, plat::POINT pixels) {
    const plat::POINT point = view_.Look().scaler.UnscalePoint(pixels);
    if (const auto target = held_) {
        if (message == plat::WM_MOUSEMOVE) target->item->OnMouseMove(*target, pixels);
        if (message == plat::WM_LBUTTONUP) {
            target->item->OnMouseMove(*target, pixels); // moves are dropped while a script runs
            target->item->OnLButtonUp(*target);
        }
        return;
    }
    switch (message) {
    case plat::WM_LBUTTONDOWN: return OnLButtonDown(point, pixels);
    case plat::WM_LBUTTONDBLCLK: return OnLButtonDblClk(point, pixels);
    case plat::WM_RBUTTONDOWN: return OnRButtonDown(point);
    case plat::WM_MOUSEMOVE: return DragBorder(point.x);
    case plat::WM_LBUTTONUP: return EndDragging();
    }
}

std::optional<FlexPointer::Hit> FlexPointer::HitTest(plat::POINT point) const {
    const int index = view_.Lines().Covering(view_.Scrolling().ContentY(point.y));
    if (point.y < view_.Look().titleHeight || index == view_.Lines().Count()) return {};
    const FlexLine line = view_.Lines().At(index);
    if (!line.IsData())
        return Hit{view_.TargetOf(view_.Layout().headers[line.header], line.row), line, line.header};
    const bool isFixed = point.x < view_.Layout().fixedWidth;
    const plat::POINT inLine{point.x + (isFixed ? 0 : view_.Scrolling().Offset()),
                             point.y - view_.Scrolling().ClientTopOf(index)};
    const auto& items = isFixed ? view_.Layout().headers : view_.Layout().data;
    for (int each = 0; each < std::ssize(items); each++)
        if (items[each]->DataRect().Contains(inLine))
            return Hit{view_.TargetOf(items[each], line.row), line, each};
    return {};
}

plat::POINT FlexPointer::OriginOf(const Hit& hit) const {
    return {hit.target.item->IsFixed() ? 0 : -view_.Scrolling().Offset(),
            view_.Scrolling().ClientTopOf(view_.Lines().FirstFrom(hit.line))};
}

std::optional<FlexCellTarget> FlexPointer::TakeFocus() {
    std::optional<FlexCellTarget> edited;
    if (const FlexEditor* editor = view_.Editing().Editor()) edited = editor->Target();
    view_.Editing().Close(FlexEnding::Commit);
    plat::SetFocus(view_.GetWindowHandle());
    return edited;
}

// Scrolling and dragging a border leave alone what is being typed.
void FlexPointer::TakeFocusForScrolling() {
    const FlexEditor* editor = view_.Editing().Editor();
    if (!editor || !editor->IsForTyping()) TakeFocus();
}

// A header keeps the cursor's column, and takes the cursor into its own line where it has one. A button that
// shows in part stays below the finger: it must be let go inside.
void FlexPointer::MoveCursorTo(const Hit& hit) {
    using enum FlexCursor::Reveal;
    const FlexCursor::Reveal reveal = hit.target.item->TakesQuickPresses() ? Nothing : Line;
    if (!hit.target.item->IsFixed()) return view_.Cursor().MoveTo({hit.line, hit.index}, reveal);
    const FlexLine ownLine{hit.line.row, hit.index};
    view_.Cursor().MoveTo({view_.Lines().Shows(ownLine) ? ownLine : hit.line, view_.Cursor().Spot().column});
}

void FlexPointer::RaiseClick(const FlexCellTarget& target, int code) {
    view_.PostWithRow(view_.CreateEventObject(code, {}, target.item.get()), target.row);
}

// False: the point lies below the titles.
bool FlexPointer::RaiseTitleClick(plat::POINT point, int code) {
    if (point.y >= view_.Look().titleHeight) return false;
    if (OzrFlexItem* item = view_.Layout().TitleAt(point, view_.Scrolling().Offset()))
        PostEventObject(view_.CreateEventObject(code, {}, item));
    return true;
}

void FlexPointer::OnLButtonDown(plat::POINT point, plat::POINT pixels) {
    const auto pressed = plat::PressedRow().lock(); // which only the last press may still hold
    scrolledByPress_ = {};
    if (OzrFlexItem* item = view_.Layout().BorderAt(point, view_.Scrolling().Offset())) {
        TakeFocusForScrolling();
        closedByPress_.reset();
        plat::SetCapture(view_.GetWindowHandle());
        dragged_ = NodeRef<OzrFlexItem>(item);
        return;
    }
    closedByPress_ = TakeFocus();
    if (RaiseTitleClick(point, FlexEvent::TitleLClicked)) return;
    const std::optional<Hit> hit = HitTest(point);
    pressedRow_ = hit ? hit->target.row : nullptr;
    const bool isOnRow = hit && hit->line.IsData(), isOnData = isOnRow && !hit->target.item->IsFixed();
    const int column = isOnData ? hit->index : view_.Cursor().Spot().column;
    if (FollowsRow(view_, pressed, isOnRow ? pressedRow_ : nullptr, column) || !hit) return;
    const FlexCellTarget& target = hit->target;
    const plat::POINT origin = OriginOf(*hit);
    MoveCursorTo(*hit);
    if (closedByPress_ != target && target.item->OnLButtonDown(target, point.x - origin.x)) return;
    view_.CatchUp(); // the cursor shows while the finger is held
    scrolledByPress_ = {OriginOf(*hit).x - origin.x, OriginOf(*hit).y - origin.y};
    RaiseClick(target, view_.IsTapAndHold(pixels, target.item.get()) ? DisplayEvent::RClicked
                                                                     : DisplayEvent::Clicked);
}

void FlexPointer::OnRButtonDown(plat::POINT point) {
    if (dragged_) return;
    if (view_.IsRunEdition() && !view_.Host().usesMouse) return;
    TakeFocus();
    if (RaiseTitleClick(point, FlexEvent::TitleRClicked)) return;
    const std::optional<Hit> hit = HitTest(point);
    if (!hit) return;
    MoveCursorTo(*hit);
    RaiseClick(hit->target, DisplayEvent::RClicked);
}

void FlexPointer::OnLButtonDblClk(plat::POINT point, plat::POINT pixels) {
    const std::optional<FlexCellTarget> closedNow = TakeFocus();
    const std::optional<FlexCellTarget> closedBefore = std::exchange(closedByPress_, std::nullopt);
    if (RaiseTitleClick(point, FlexEvent::TitleDClicked)) return;
    const std::optional<Hit> hit = HitTest({point.x + scrolledByPress_.x, point.y + scrolledByPress_.y});
    if (!hit) return;
    const FlexCellTarget& target = hit->target;
    const bool isQuickPress = target.item->TakesQuickPresses();
    if (target.row != pressedRow_ && (pressedRow_ || isQuickPress))
        return; // it has moved there, and was not meant
    if (isQuickPress) return OnLButtonDown(point, pixels);
    if (closedNow == target || closedBefore == target) return RaiseClick(target, DisplayEvent::Clicked);
    const bool isAsked = target.item->IsFixed() || view_.Cursor().Cell() == target;
    if (!isAsked || !target.item->OnLButtonDblClk(target)) RaiseClick(target, DisplayEvent::DoubleClicked);
}

// Borders of columns

bool FlexPointer::ShowsSizeCursor() const {
    const plat::POINT point =
        view_.Look().scaler.UnscalePoint(plat::MapPoint({}, view_.GetWindowHandle(), plat::GetCursorPos()));
    if (!view_.Layout().BorderAt(point, view_.Scrolling().Offset())) return false;
    plat::SetCursor(plat::LoadCursor(plat::CursorKind::SizeWestEast));
    return true;
}

void FlexPointer::DragBorder(int x) {
    constexpr int widest = 3200;
    if (!dragged_) return;
    const int width = x + (dragged_->IsFixed() ? 0 : view_.Scrolling().Offset()) - dragged_->TitleRect().left;
    if (width >= 0)
        dragged_->SetProperty(PropertyId::Width, OzrData::OfInteger(std::clamp(width, 1, widest)), true);
}

void FlexPointer::EndDragging() {
    if (!std::exchange(dragged_, {})) return;
    view_.FollowSoon();
    if (plat::GetCapture() == view_.GetWindowHandle()) plat::ReleaseCapture();
}

// Scrolling

void FlexPointer::OnScrollMessage(bool vertical, plat::WPARAM word) {
    const int code = plat::LOWORD(word), position = plat::HIWORD(word);
    TakeFocusForScrolling();
    view_.OnScrolled(vertical ? view_.Scrolling().OnVerticalScroll(code, position)
                              : !dragged_ && view_.Scrolling().OnHorizontalScroll(code, position));
}

void FlexPointer::OnWheel(plat::WPARAM word) {
    constexpr int oneLine = 120 / 3;
    if (!view_.Scrolling().HasVerticalRange()) return;
    TakeFocusForScrolling();
    const int lines = static_cast<int16_t>(plat::HIWORD(word)) / oneLine;
    view_.OnScrolled(view_.Scrolling().ScrollToLine(view_.Scrolling().TopLine() - lines));
}

// Pressed buttons

void FlexPointer::Hold(const FlexCellTarget& target) {
    LetGoOfCell();
    plat::SetCapture(view_.GetWindowHandle());
    held_ = target;
    ShowPressed(true);
}

void FlexPointer::ShowPressed(bool isPressed) {
    if (std::exchange(showsPressed_, isPressed) != isPressed) view_.FollowSoon();
}

void FlexPointer::LetGoOfCell() {
    if (!held_) return;
    showsPressed_ = false;
    std::exchange(held_, std::nullopt)->item->CancelTracking();
    if (plat::GetCapture() == view_.GetWindowHandle()) plat::ReleaseCapture();
    view_.ShowButtonsReleased();
}

void FlexPointer::LetGo() {
    LetGoOfCell();
    EndDragging();
}

void FlexPointer::Follow() {
    if (held_ && (!held_->IsAlive() || !held_->Cell().prop.isActive)) LetGoOfCell();
    if (dragged_ && ColumnOf(*dragged_)->slot < 0) EndDragging();
}

void FlexPointer::Forget() {
    held_ = closedByPress_ = std::nullopt;
    pressedRow_ = nullptr;
    dragged_ = {};
}
