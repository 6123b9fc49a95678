// The grid's window: its life, its messages and the focus.
#include "engine/flexview/view/ozr_flex_view.h"

#include "engine/display/object/display_host.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message_words.h"
#include "platform/ui/window/returning_focus.h"

OzrFlexView::OzrFlexView(const OzrFlexView& source) : OzrDisplayObjectMethod(source) {
    for (const int id : {FlexId::RowPosition, FlexId::ColumnPosition, FlexId::RowCount})
        if (OzrPropertySlot* slot = OzrObject::GetPropertyEntry(id))
            slot->value.SetInteger(id == FlexId::RowCount ? 0 : -1);
}

void OzrFlexView::ReleaseReferences() {
    editing_.Abandon();
    pointer_.Forget();
    page_ = {};
    layout_ = {};
    cursor_.Forget();
    table_.DeleteAllRows();
    table_.SetColumns({});
    columns_.clear();
    areColumnsStale_ = true;
    changes_ = {};
    NextGeneration();
    OzrDisplayObjectMethod::ReleaseReferences();
}

plat::HWND OzrFlexView::CreateOwnWindow(plat::HWND parent) {
    constexpr char className[] = "OzrFlexView";
    if (!plat::GetClassProc(className))
        plat::RegisterClassEx({.style = plat::CS_VREDRAW | plat::CS_HREDRAW | plat::CS_DBLCLKS,
                               .hCursor = plat::LoadCursor(plat::CursorKind::Arrow),
                               .lpszClassName = className});
    changes_ = {};
    takesInputMethod_.reset();
    return CreateChildWindow(parent, className, plat::WS_CLIPCHILDREN, EdgeStyle(), u"OzrFlexView");
}

// The edge keeps its pixels, so that the inside grows and shrinks just as the columns do.
plat::RECT OzrFlexView::PlaceInParent() const {
    plat::RECT place = OzrDisplayObjectMethod::PlaceInParent();
    if (!IsRunEdition() || !const_cast<OzrFlexView*>(this)->IntegerOf(DisplayId::Border)) return place;
    const plat::SIZE edges = plat::FrameSize(0, plat::WS_EX_CLIENTEDGE);
    const plat::POINT inside = Scaler().ScalePoint({Width() - edges.cx, Height() - edges.cy});
    return {place.left, place.top, place.left + inside.x + edges.cx, place.top + inside.y + edges.cy};
}

bool OzrFlexView::Destroy() {
    if (editing_.Window() && Context().Root()) Host().OnPlaceTaken();
    editing_.Close(FlexEnding::Discard);
    pointer_.LetGo();
    NextGeneration();
    return OzrDisplayObjectMethod::Destroy();
}

void OzrFlexView::Paint(plat::HDC given) {
    if (given) return PaintFlexView(*this, page_, given);
    const plat::PaintScope dc(GetWindowHandle());
    if (dc) PaintFlexView(*this, page_, dc);
}

void OzrFlexView::OnSetFocus() {
    Repaint();
    if (!std::exchange(hasFocus_, true)) {
        if (!plat::IsFocusReturning()) cursor_.AcceptRow();
        RaiseGetFocus();
    }
    editing_.OnKeyboardBack();
}

void OzrFlexView::LoseFocus() {
    pointer_.LetGo();
    Repaint();
    if (std::exchange(hasFocus_, false)) RaiseEvent(DisplayEvent::LostFocus);
}

void OzrFlexView::HandleInput(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
    switch (message) {
    case plat::WM_KEYUP:
        if (const auto target = pointer_.Held()) target->item->OnKeyUp(*target, static_cast<int>(wParam));
        return;
    case plat::WM_CHAR:
        if (const auto target = cursor_.Cell(); target && !pointer_.Held())
            target->item->OnChar(*target, static_cast<char16_t>(wParam), lParam);
        return;
    case plat::WM_HSCROLL:
    case plat::WM_VSCROLL: return pointer_.OnScrollMessage(message == plat::WM_VSCROLL, wParam);
    case plat::WM_MOUSEWHEEL: return pointer_.OnWheel(wParam);
    default: return pointer_.Take(message, plat::PointOf(lParam));
    }
}

plat::LRESULT OzrFlexView::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                      plat::LPARAM lParam) {
    switch (message) {
    case plat::WM_PAINT:
    case plat::WM_PRINTCLIENT: Paint(plat::DcOf(wParam)); return 1;
    case plat::WM_ERASEBKGND: return 1;
    case plat::WM_SETFOCUS: OnSetFocus(); return 1;
    case plat::WM_KILLFOCUS:
        if (!editing_.Editor()) LoseFocus();
        return 1;
    case plat::WM_TIMER: editing_.OnTimer(); return 0;
    case plat::WM_CAPTURECHANGED: pointer_.LetGo(); return 0;
    case plat::WM_SETCURSOR:
        if (plat::LOWORD(static_cast<uintptr_t>(lParam)) == plat::HTCLIENT && pointer_.ShowsSizeCursor())
            return 1;
        break;
    case plat::WM_MOUSEMOVE:
        if (!pointer_.Held() && !pointer_.IsDragging()) return 0;
        [[fallthrough]];
    case plat::WM_LBUTTONDOWN:
    case plat::WM_LBUTTONUP:
    case plat::WM_LBUTTONDBLCLK:
    case plat::WM_RBUTTONDOWN:
    case plat::WM_MOUSEWHEEL:
    case plat::WM_HSCROLL:
    case plat::WM_VSCROLL:
    case plat::WM_KEYUP:
    case plat::WM_CHAR:
        CatchUp();
        HandleInput(message, wParam, lParam);
        CatchUp();
        return 0;
    default: break;
    }
    return OzrDisplayObjectMethod::WindowProc(window, message, wParam, lParam);
}
