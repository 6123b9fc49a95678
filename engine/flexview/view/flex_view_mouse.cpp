// Presses on titles and cells, dragged borders, scroll bars and the wheel. Points count in the units of
// scripts.
#include "engine/display/input/input_events.h"
#include "engine/display/object/display_host.h"
#include "engine/flexview/editors/flex_editor.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/window/input.h"

#include <algorithm>

void OzrFlexView::HandleMouse(plat::UINT message, plat::POINT pixels) {
    const plat::POINT point = look_.scaler.UnscalePoint(pixels);
    if (const auto target = tracked_) {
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

std::optional<OzrFlexView::Hit> OzrFlexView::HitTest(plat::POINT point) {
    const int index = lines_.Covering(scrolling_.ContentY(point.y));
    if (point.y < look_.titleHeight || index == lines_.Count()) return {};
    const FlexLine line = lines_.At(index);
    if (!line.IsData()) return Hit{TargetOf(layout_.headers[line.header], line.row), line, line.header};
    const bool isFixed = point.x < layout_.fixedWidth;
    const plat::POINT inLine{point.x + (isFixed ? 0 : scrolling_.Offset()),
                             point.y - scrolling_.ClientTopOf(index)};
    const auto& items = isFixed ? layout_.headers : layout_.data;
    for (int each = 0; each < std::ssize(items); each++)
        if (items[each]->DataRect().Contains(inLine)) return Hit{TargetOf(items[each], line.row), line, each};
    return {};
}

std::optional<FlexCellTarget> OzrFlexView::TakeFocusForMouse() {
    std::optional<FlexCellTarget> edited;
    if (editor_) edited = editor_->Target();
    CloseEditor(FlexEnding::Commit);
    plat::SetFocus(GetWindowHandle());
    return edited;
}

// Scrolling and dragging a border leave alone what is being typed.
void OzrFlexView::TakeFocusForScrolling() {
    if (!editor_ || !editor_->IsForTyping()) TakeFocusForMouse();
}

// A header keeps the cursor's column, and takes the cursor into its own line where it has one.
void OzrFlexView::MoveCursorTo(const Hit& hit) {
    if (!hit.target.item->IsFixed()) return MoveCursor({hit.line, hit.index});
    const FlexLine ownLine{hit.line.row, hit.index};
    MoveCursor({lines_.Shows(ownLine) ? ownLine : hit.line, cursor_.column});
}

void OzrFlexView::RaiseClick(const FlexCellTarget& target, int code) {
    PostWithRow(CreateEventObject(code, {}, target.item.get()), target.row);
}

// False: the point lies below the titles.
bool OzrFlexView::RaiseTitleClick(plat::POINT point, int code) {
    if (point.y >= look_.titleHeight) return false;
    if (OzrFlexItem* item = layout_.TitleAt(point, scrolling_.Offset()))
        PostEventObject(CreateEventObject(code, {}, item));
    return true;
}

void OzrFlexView::OnLButtonDown(plat::POINT point, plat::POINT pixels) {
    if (OzrFlexItem* item = layout_.BorderAt(point, scrolling_.Offset())) {
        TakeFocusForScrolling();
        plat::SetCapture(GetWindowHandle());
        dragged_ = NodeRef<OzrFlexItem>(item);
        return;
    }
    closedByPress_ = TakeFocusForMouse();
    if (RaiseTitleClick(point, FlexEvent::TitleLClicked)) return;
    const std::optional<Hit> hit = HitTest(point);
    pressedRow_ = hit ? hit->target.row : nullptr;
    if (!hit) return;
    const FlexCellTarget& target = hit->target;
    const int x = point.x + (target.item->IsFixed() ? 0 : scrolling_.Offset());
    MoveCursorTo(*hit);
    if (closedByPress_ != target && target.item->OnLButtonDown(target, x)) return;
    CatchUp(); // the cursor shows while the finger is held
    RaiseClick(target,
               IsTapAndHold(pixels, target.item.get()) ? DisplayEvent::RClicked : DisplayEvent::Clicked);
}

void OzrFlexView::OnRButtonDown(plat::POINT point) {
    if (dragged_) return;
    if (IsRunEdition() && !Host().usesMouse) return;
    TakeFocusForMouse();
    if (RaiseTitleClick(point, FlexEvent::TitleRClicked)) return;
    const std::optional<Hit> hit = HitTest(point);
    if (!hit) return;
    MoveCursorTo(*hit);
    RaiseClick(hit->target, DisplayEvent::RClicked);
}

void OzrFlexView::OnLButtonDblClk(plat::POINT point, plat::POINT pixels) {
    const std::optional<FlexCellTarget> closedNow = TakeFocusForMouse();
    const std::optional<FlexCellTarget> closedBefore = std::exchange(closedByPress_, std::nullopt);
    if (RaiseTitleClick(point, FlexEvent::TitleDClicked)) return;
    const std::optional<Hit> hit = HitTest(point);
    if (!hit) return;
    const FlexCellTarget& target = hit->target;
    if (target.item->TakesQuickPresses()) { // another row can have moved below the pointer, and was not meant
        if (target.row == pressedRow_) OnLButtonDown(point, pixels);
        return;
    }
    if (closedNow == target || closedBefore == target) return RaiseClick(target, DisplayEvent::Clicked);
    const bool isAsked = target.item->IsFixed() || CursorCell() == target;
    if (!isAsked || !target.item->OnLButtonDblClk(target)) RaiseClick(target, DisplayEvent::DoubleClicked);
}

// Borders of columns

bool OzrFlexView::ShowsSizeCursor() {
    const plat::POINT point =
        look_.scaler.UnscalePoint(plat::MapPoint({}, GetWindowHandle(), plat::GetCursorPos()));
    if (!layout_.BorderAt(point, scrolling_.Offset())) return false;
    plat::SetCursor(plat::LoadCursor(plat::CursorKind::SizeWestEast));
    return true;
}

void OzrFlexView::DragBorder(int x) {
    constexpr int widest = 3200;
    if (!dragged_) return;
    const int width = x + (dragged_->IsFixed() ? 0 : scrolling_.Offset()) - dragged_->TitleRect().left;
    if (width >= 0)
        dragged_->SetProperty(PropertyId::Width, OzrData::OfInteger(std::clamp(width, 1, widest)), true);
}

void OzrFlexView::EndDragging() {
    if (!std::exchange(dragged_, {})) return;
    changes_.picture = true;
    if (plat::GetCapture() == GetWindowHandle()) plat::ReleaseCapture();
}

// Scrolling

void OzrFlexView::OnScrollMessage(bool vertical, plat::WPARAM word) {
    const int code = plat::LOWORD(word), position = plat::HIWORD(word);
    TakeFocusForScrolling();
    OnScrolled(vertical ? scrolling_.OnVerticalScroll(code, position)
                        : !dragged_ && scrolling_.OnHorizontalScroll(code, position));
}

void OzrFlexView::OnWheel(plat::WPARAM word) {
    constexpr int oneLine = 120 / 3;
    if (!scrolling_.HasVerticalRange()) return;
    TakeFocusForScrolling();
    const int lines = static_cast<int16_t>(plat::HIWORD(word)) / oneLine;
    OnScrolled(scrolling_.ScrollToLine(scrolling_.TopLine() - lines));
}
