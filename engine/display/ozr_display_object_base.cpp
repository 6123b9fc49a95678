#include "engine/display/ozr_display_object_base.h"

#include "engine/display/ozr_root_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/window/message.h"

namespace {

constexpr char objectProperty[] = "WNDPROP_OZROBJECT";

} // namespace

OzrDisplayObjectBase::~OzrDisplayObjectBase() {
    if (plat::IsWindow(window_)) plat::RunOnUiThread([this] { plat::DestroyWindow(window_); });
}

OzrDisplayObjectBase* OzrDisplayObjectBase::OfWindow(plat::HWND window) {
    return static_cast<OzrDisplayObjectBase*>(plat::GetProp(window, objectProperty));
}

OzrDisplayObjectBase* OzrDisplayObjectBase::ParentDisplay() const {
    OzrObject* parent = ParentObject();
    return parent && parent->Class().IsDisplay() ? static_cast<OzrDisplayObjectBase*>(parent) : nullptr;
}

OzrRootBase& OzrDisplayObjectBase::Root() const {
    return static_cast<OzrRootBase&>(*Context().Root());
}

bool OzrDisplayObjectBase::IsRunEdition() const {
    return Context().Classes().GetEdition() == Edition::Run;
}

plat::HFONT OzrDisplayObjectBase::GetCachedFont(int kind, int style, int size) const {
    return Root().Fonts().Get(ContextOf(*this), kind, style, size);
}

plat::HFONT OzrDisplayObjectBase::GetOwnFont() {
    return GetCachedFont(IntegerOf(DisplayId::FontKind), IntegerOf(DisplayId::FontFace),
                         IntegerOf(DisplayId::FontSize));
}

plat::COLORREF OzrDisplayObjectBase::GetPaletteColor(int number) const {
    return Root().Palette().Color(number - 1);
}

// What a deleted object would say no longer matters to anyone.
bool OzrDisplayObjectBase::RaiseEvent(int code) {
    if (IsDeleted()) return false;
    OzrContext& context = ContextOf(*this);
    OzrEventObject* event = context.NewEvent(*this, code);
    return event && context.PostEvent(*event);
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
    return object->WindowProc(window, message, wParam, lParam);
}

plat::LRESULT OzrDisplayObjectBase::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                               plat::LPARAM lParam) {
    return plat::CallWindowProc(classProcedure_, window, message, wParam, lParam);
}

plat::RECT OzrDisplayObjectBase::PlaceInParent() const {
    const OzrDisplayObjectBase* parent = ParentDisplay();
    const int left = X() - (parent ? parent->scrollX_ : 0), top = Y() - (parent ? parent->scrollY_ : 0);
    return {left, top, left + Width(), top + Height()};
}

bool OzrDisplayObjectBase::FollowPlace() {
    if (!TakePending(geometry)) return false;
    const plat::RECT place = PlaceInParent();
    plat::MoveWindow(window_, place.left, place.top, place.Width(), place.Height(), true);
    return true;
}

bool OzrDisplayObjectBase::Create() {
    if (!IsWindowless()) {
        const OzrDisplayObjectBase* parent = ParentDisplay();
        if (!parent || !BindWindow(CreateOwnWindow(parent->window_))) return false;
        TakePending(geometry | Visibility | Activity);
    }
    return OzrDisplayObject::Create();
}

bool OzrDisplayObjectBase::OnCreate() {
    if (!window_) return true;
    plat::ShowWindow(window_, IsVisible());
    plat::EnableWindow(window_, IsActive());
    return true;
}

bool OzrDisplayObjectBase::OnUpdate() {
    if (!window_) return true;
    OzrShell& shell = ContextOf(*this).Shell();
    const bool mayLoseFocus = IsPending(Visibility | Activity) && !(IsVisible() && IsActive());
    if (mayLoseFocus) shell.OnObjectHiding(*this);
    if (TakePending(Visibility)) plat::ShowWindow(window_, IsVisible());
    if (TakePending(Activity)) plat::EnableWindow(window_, IsActive());
    if (std::exchange(isFocusRequested_, false) && IsVisible() && shell.GetWindowObject() == this) {
        OnFocusGiven();
        plat::SetFocus(window_);
    }
    return true;
}

bool OzrDisplayObjectBase::Destroy() {
    ContextOf(*this).Shell().OnObjectHiding(*this);
    plat::DestroyWindow(window_);
    window_ = {};
    return OzrDisplayObject::Destroy();
}
