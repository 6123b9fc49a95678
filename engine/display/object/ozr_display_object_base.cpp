#include "engine/display/object/ozr_display_object_base.h"

#include "engine/core/classes/targets_with.h"
#include "engine/core/object/object_walkers.h"
#include "engine/display/drawing/rectangles.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message_words.h"
#include "platform/ui/window/returning_focus.h"

namespace {

constexpr char objectProperty[] = "WNDPROP_OZROBJECT";

// Desktops keep F10 for their menus; here it is a function key like the others.
plat::UINT PlainMessage(plat::UINT message, plat::WPARAM key) {
    const bool isSystemKey = message == plat::WM_SYSKEYDOWN || message == plat::WM_SYSKEYUP;
    if (!isSystemKey || key != plat::VK_F10 || plat::IsKeyDown(plat::VK_MENU)) return message;
    return message == plat::WM_SYSKEYDOWN ? plat::WM_KEYDOWN : plat::WM_KEYUP;
}

} // namespace

OzrDisplayObjectBase::~OzrDisplayObjectBase() {
    if (!plat::IsWindow(window_)) return;
    plat::RunOnUiThread([this] {
        const plat::HWND window = window_;
        ReleaseWindow();
        plat::DestroyWindow(window);
    });
}

// The tree

std::vector<OzrDisplayObjectBase*> OzrDisplayObjectBase::DisplayChildren() {
    std::vector<OzrDisplayObjectBase*> children;
    OzrObjectVisualWalker walker(this);
    while (OzrObject* child = walker.MoveNext())
        if (!child->IsDeleted()) children.push_back(static_cast<OzrDisplayObjectBase*>(child));
    return children;
}

int OzrDisplayObjectBase::GetChildIndex(const OzrObject& child, bool visibleOnly) {
    int index = 0;
    OzrObjectClassArrayWalker walker(this, child.Class().Key());
    while (OzrObject* each = walker.MoveNext()) {
        if (each == &child) return index;
        auto& sibling = static_cast<OzrDisplayObjectBase&>(*each);
        index += !sibling.IsDeleted() && (!visibleOnly || sibling.IntegerOf(DisplayId::Visible));
    }
    return -1;
}

OzrRootBase& OzrDisplayObjectBase::Root() const {
    return static_cast<OzrRootBase&>(*Context().Root());
}

DisplayHost& OzrDisplayObjectBase::Host() const {
    return Root().ItsHost();
}

bool OzrDisplayObjectBase::IsRunEdition() const {
    return Context().Classes().GetEdition() == Edition::Run;
}

// Fonts and colours

plat::HFONT OzrDisplayObjectBase::GetCachedFont(int kind, int style, int size) const {
    return Root().Fonts().Get(ContextOf(*this), kind, style, size, Scaler());
}

plat::HFONT OzrDisplayObjectBase::GetOwnFont() {
    if (!Class().FindPropertyByIndex(DisplayId::FontSize)) return nullptr;
    return GetCachedFont(IntegerOf(DisplayId::FontKind), IntegerOf(DisplayId::FontFace),
                         IntegerOf(DisplayId::FontSize));
}

bool OzrDisplayObjectBase::UpdateControlFont() {
    const plat::HFONT font = window_ ? GetOwnFont() : nullptr;
    if (!font || font == plat::GetWindowFont(window_)) return false;
    plat::SetWindowFont(window_, font);
    return true;
}

plat::COLORREF OzrDisplayObjectBase::GetPaletteColor(int number) const {
    return Root().Palette().Color(number - 1);
}

plat::COLORREF OzrDisplayObjectBase::ColorOr(int number, int systemColor) const {
    return number > 0 ? GetPaletteColor(number) : plat::GetSysColor(systemColor);
}

plat::HBRUSH OzrDisplayObjectBase::BrushOr(int number, int systemColor) const {
    return number > 0 ? Root().Palette().Brush(number - 1) : plat::GetSysColorBrush(systemColor);
}

// The window

OzrDisplayObjectBase* OzrDisplayObjectBase::OfWindow(plat::HWND window) {
    return static_cast<OzrDisplayObjectBase*>(plat::GetProp(window, objectProperty));
}

OzrDisplayObjectBase* OzrDisplayObjectBase::Around(plat::HWND window) {
    while (window && !OfWindow(window)) window = plat::GetParent(window);
    return OfWindow(window);
}

plat::HWND OzrDisplayObjectBase::CreateChildWindow(plat::HWND parent, std::string_view className,
                                                   plat::DWORD style, plat::DWORD exStyle,
                                                   plat::TextView text) const {
    const plat::RECT place = PlaceInParent();
    return plat::CreateWindowEx(exStyle, className, text, plat::WS_CHILD | plat::WS_CLIPSIBLINGS | style,
                                place.left, place.top, place.Width(), place.Height(), parent);
}

bool OzrDisplayObjectBase::HasFlatEdges() const {
    return TargetsWith::flatEdges.Holds(Context().Classes().ApiWord()) && !IsRunEdition();
}

plat::DWORD OzrDisplayObjectBase::EdgeStyle() {
    if (!ValueOf(DisplayId::Border).ToBoolean()) return 0;
    return HasFlatEdges() ? plat::WS_EX_STATICEDGE : plat::WS_EX_CLIENTEDGE;
}

bool OzrDisplayObjectBase::BindWindow(plat::HWND window) {
    if (!plat::SetProp(window, objectProperty, this)) return false;
    window_ = window;
    classProcedure_ = plat::SetWindowProc(window, WindowEntry);
    return true;
}

void OzrDisplayObjectBase::ReleaseWindow() {
    if (plat::IsWindow(window_)) {
        plat::RemoveProp(window_, objectProperty);
        plat::SetWindowProc(window_, classProcedure_);
    }
    window_ = {};
}

plat::LRESULT OzrDisplayObjectBase::WindowEntry(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                                plat::LPARAM lParam) {
    OzrDisplayObjectBase* object = OfWindow(window);
    if (!object) return plat::DefWindowProc(window, message, wParam, lParam);
    if (message == plat::WM_DESTROY) {
        const plat::ProcRef procedure = object->classProcedure_;
        object->ReleaseWindow();
        return plat::CallWindowProc(procedure, window, message, wParam, lParam);
    }
    // Scripts go on while a handler shows a menu or waits for a gesture, and may delete the object.
    const NodeRef<OzrObject> held(object->RefCount() > 0 ? object : nullptr);
    if (object->IsInputForItself(message, wParam, lParam)) object->ReturnIntoView();
    return object->WindowProc(window, PlainMessage(message, wParam), wParam, lParam);
}

plat::LRESULT OzrDisplayObjectBase::WindowProc(plat::HWND, plat::UINT message, plat::WPARAM wParam,
                                               plat::LPARAM lParam) {
    if (HandleKey(message, wParam, lParam)) return 0;
    if (message == plat::WM_SETCURSOR) {
        if (OnSetCursor()) return 1;
        // Sent after ResetCursor, when nobody knows what lies under the pointer.
        if (plat::LOWORD(static_cast<uintptr_t>(lParam)) != plat::HTCLIENT)
            plat::SetCursor(plat::LoadCursor(plat::CursorKind::Arrow));
    }
    return CallClassProc(message, wParam, lParam);
}

plat::LRESULT OzrDisplayObjectBase::CallClassProc(plat::UINT message, plat::WPARAM wParam,
                                                  plat::LPARAM lParam) const {
    const plat::ProcRef procedure = classProcedure_;
    return window_ ? plat::CallWindowProc(procedure, window_, message, wParam, lParam) : 0;
}

// Scale and place

DeviceScaler OzrDisplayObjectBase::Scaler() const {
    const OzrDisplayObjectBase* parent = Class().Flags().topLevel ? nullptr : ParentDisplay();
    if (parent) return parent->ContentScaler();
    return Context().Root() ? Host().scale.Scaler() : DeviceScaler();
}

plat::RECT OzrDisplayObjectBase::PlaceInParent() const {
    const OzrDisplayObjectBase* parent = ParentDisplay();
    const plat::RECT place = Scaler().ScaleRect({X(), Y(), X() + Width(), Y() + Height()});
    return parent ? place.MovedBy(-parent->scroll_.x, -parent->scroll_.y) : place;
}

plat::RECT OzrDisplayObjectBase::RectInRoot() const {
    const plat::HWND root = Root().window_;
    if (window_) return plat::MapRect({}, root, plat::GetWindowRect(window_));
    const OzrDisplayObjectBase* parent = ParentDisplay();
    if (!parent) return PlaceInParent();
    if (parent->window_) return plat::MapRect(parent->window_, root, PlaceInParent());
    const plat::RECT around = parent->RectInRoot();
    return PlaceInParent().MovedBy(around.left, around.top);
}

bool OzrDisplayObjectBase::FollowPlace() {
    if (!TakePending(geometry)) return false;
    if (!window_) return Repaint(), true;
    const plat::RECT place = PlaceInParent();
    plat::MoveWindow(window_, place.left, place.top, place.Width(), place.Height(), true);
    return true;
}

void OzrDisplayObjectBase::MarkScaleChanged() {
    OzrObjectWalker walker(this);
    while (OzrObject* each = walker.MoveNext()) {
        if (!each->Class().IsDisplay() || !each->IsCreated()) continue;
        auto& display = static_cast<OzrDisplayObjectBase&>(*each);
        display.SetPending(Scale | geometry);
        display.childrenChanged_ = true;
        display.MarkChanged();
    }
}

void OzrDisplayObjectBase::FollowScale() {
    UpdateControlFont();
    Repaint();
}

void OzrDisplayObjectBase::Repaint() {
    if (window_) return plat::InvalidateRect(window_, nullptr, true);
    const OzrDisplayObjectBase* parent = IsWindowless() ? ParentDisplay() : nullptr;
    if (!parent || !parent->window_) return;
    const plat::RECT now = PlaceInParent(), before = covered_.MovedBy(-parent->scroll_.x, -parent->scroll_.y);
    if (before != now) plat::InvalidateRect(parent->window_, &before, true);
    plat::InvalidateRect(parent->window_, &now, true);
    covered_ = now.MovedBy(parent->scroll_.x, parent->scroll_.y);
}

void OzrDisplayObjectBase::ScrollIntoView() {
    const plat::RECT place = PlaceInParent();
    const plat::SIZE size = GetSize();
    const plat::RECT taken = Scaler().ScaleRect({X(), Y(), X() + size.cx, Y() + size.cy});
    RevealInParents({place.left, place.top, place.left + taken.Width(), place.top + taken.Height()});
}

void OzrDisplayObjectBase::RevealInParents(plat::RECT area) {
    for (OzrDisplayObjectBase* above = ParentDisplay(); above && !above->Class().Flags().topLevel;) {
        const plat::POINT before = above->scroll_;
        const bool liesOutside = area.right + before.x <= 0 || area.bottom + before.y <= 0;
        if (liesOutside) return; // no scrolling leads there
        above->Reveal(area);
        area = area.MovedBy(before.x - above->scroll_.x, before.y - above->scroll_.y);
        const plat::HWND window = above->window_;
        above = above->ParentDisplay();
        if (above) area = plat::MapRect(window, above->window_, area);
    }
}

plat::RECT OzrDisplayObjectBase::VisibleArea() const {
    plat::RECT area = plat::GetClientRect(window_);
    for (plat::HWND at = window_; plat::GetStyle(at) & plat::WS_CHILD;) {
        at = plat::GetParent(at);
        area = Common(area, plat::MapRect(at, window_, plat::GetClientRect(at)));
    }
    return area;
}

// A field without a size, as some scanners type into, has nothing to show.
void OzrDisplayObjectBase::ReturnIntoView() {
    if (!plat::GetClientRect(window_).IsEmpty() && VisibleArea().IsEmpty()) ScrollIntoView();
}

void OzrDisplayObjectBase::ReturnIntoView(const plat::RECT& part) {
    const OzrDisplayObjectBase* parent = ParentDisplay();
    if (parent && !part.IsEmpty() && Common(part, VisibleArea()).IsEmpty())
        RevealInParents(plat::MapRect(window_, parent->window_, part));
}

// The life of the view

bool OzrDisplayObjectBase::Create() {
    if (!IsWindowless()) {
        const OzrDisplayObjectBase* parent = ParentDisplay();
        if (!parent || !BindWindow(CreateOwnWindow(parent->window_))) return false;
        TakePending(geometry | Visibility | Activity);
        UpdateControlFont();
    }
    return OzrDisplayObject::Create();
}

bool OzrDisplayObjectBase::Update() {
    if (TakePending(Scale)) FollowScale();
    FollowPlace();
    isPressed_ = false;
    return OzrDisplayObject::Update();
}

bool OzrDisplayObjectBase::OnCreate() {
    if (!window_) return true;
    if (IsVisible() && Class().Kind() == ClassKind::Container && Context().Root()) Host().shownPages++;
    plat::ShowWindow(window_, IsVisible());
    plat::EnableWindow(window_, IsActive());
    return true;
}

bool OzrDisplayObjectBase::OnUpdate() {
    if (!window_) {
        if (TakePending(Visibility | Activity)) Repaint();
        return true;
    }
    if (IsPending(Visibility) && IsVisible() && Class().Kind() == ClassKind::Container) Host().shownPages++;
    const bool mayLoseFocus = IsPending(Visibility | Activity) && !(IsVisible() && IsActive());
    if (mayLoseFocus) ContextOf(*this).Shell().OnObjectHiding(*this);
    if (TakePending(Visibility)) plat::ShowWindow(window_, IsVisible());
    if (TakePending(Activity)) plat::EnableWindow(window_, IsActive());
    if (std::exchange(isFocusRequested_, false)) TakeFocus();
    return true;
}

// A control in a hidden or inactive container leaves the focus where it is.
void OzrDisplayObjectBase::TakeFocus() {
    OzrShell& shell = ContextOf(*this).Shell();
    if (shell.GetWindowObject() != this) return;
    bool isUsable = plat::IsWindowVisible(window_);
    for (const OzrDisplayObjectBase* each = this; each && !each->Class().Flags().topLevel;
         each = each->ParentDisplay())
        isUsable &= each->IsActive();
    if (isUsable) {
        ScrollIntoView();
        return plat::SetFocus(OnFocusGiven());
    }
    OzrDisplayObjectBase* holder = Around(plat::GetFocusToCome(window_));
    if (holder && holder->Class().Flags().focusable) return shell.OnObjectFocused(*holder);
    shell.OnObjectHiding(*this);
}

bool OzrDisplayObjectBase::Destroy() {
    ContextOf(*this).Shell().OnObjectHiding(*this);
    if (!window_) Repaint();
    plat::DestroyWindow(window_);
    window_ = {};
    scroll_ = {};
    return OzrDisplayObject::Destroy();
}
