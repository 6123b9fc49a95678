#include "device/shell/focus_gap.h"

#include "engine/core/object/object_walkers.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/window/window.h"

namespace {

OzrObject* FormAround(OzrObject& object) {
    OzrObject* form = &object;
    while (!form->Class().Flags().topLevel && form->ParentObject()) form = form->ParentObject();
    return form;
}

OzrObject* PageAround(OzrObject& object) {
    OzrObject* page = &object;
    while (page->Class().Kind() != ClassKind::Container && page->ParentObject()) page = page->ParentObject();
    return page;
}

// What Tab stops at, and the one that is going.
class StopWalker : public OzrObjectFocusWalker {
public:
    StopWalker(OzrObject* form, const OzrObject* leaving) : OzrObjectFocusWalker(form), leaving_(leaving) {}

protected:
    bool Accept(const OzrObject& object) const override {
        if (&object == leaving_) return true;
        for (const OzrObject* above = &object; above && above != start_; above = above->ParentObject())
            if (above->IsDeleted()) return false;
        return OzrObjectFocusWalker::Accept(object) &&
               static_cast<const OzrDisplayObjectBase&>(object).StandsForItsGroup();
    }

private:
    const OzrObject* leaving_;
};

bool IsInUse(const OzrDisplayObjectBase& object) {
    const plat::HWND window = object.GetWindowHandle();
    return plat::IsWindowVisible(window) && plat::IsWindowEnabled(window);
}

} // namespace

FocusGap::FocusGap(OzrObject& left, OzrDisplayObjectBase& gone, bool wasPressed)
    : isOpen_(true),
      wasPressed_(wasPressed),
      left_(&left),
      hidden_(gone.IsVisible() ? nullptr : PageAround(gone)) {
    StopWalker walker(FormAround(left), &left);
    while (OzrObject* stop = walker.MoveNext()) {
        if (stop == &left) break;
        before_ = NodeRef<OzrObject>(stop);
    }
    after_ = NodeRef<OzrObject>(walker.MoveNext());
    around_ = NodeRef<OzrObject>(left.ParentObject());
}

void FocusGap::LetGoOfDeleted() {
    while (around_ && !around_->LivingTop()) around_ = NodeRef<OzrObject>(around_->ParentObject());
    for (NodeRef<OzrObject>* each : {&left_, &before_, &after_, &around_, &hidden_})
        if (*each && (*each)->LivingTop() != ContextOf(**each).Root()) *each = {};
}

OzrObject* FocusGap::From(bool isForward) const {
    return left_ ? left_.get() : (isForward ? before_ : after_).get();
}

OzrDisplayObjectBase* FocusGap::Returned() const {
    if (!left_ || !left_->IsCreated()) return nullptr;
    auto& control = static_cast<OzrDisplayObjectBase&>(*left_);
    return IsInUse(control) && !control.RefusesFocus() ? &control : nullptr;
}

// The control goes on when it is back, but a page that the user opens begins anew. So does one where he has
// pressed a button, unless it begins with buttons, and any that begins with a list, which has been filled.
// Where a button was only locked, a new page comes first.
void FocusGap::GiveWay(OzrObject& form, bool isNewPage, bool isUsersPage) {
    static const NameKey buttonName("Button"), listName("ListBox");
    const bool isButton = left_ && left_->IsKindOfClassName(buttonName);
    if (Returned() && (hidden_ || !isButton || !isNewPage)) {
        OzrDisplayObjectBase* first = FirstStop(hidden_ ? *hidden_ : form);
        const auto isFirst = [&](const NameKey& name) { return first && first->IsKindOfClassName(name); };
        const bool isDone = isButton && (wasPressed_ ? !isFirst(buttonName) : isFirst(listName));
        if (first && (isDone || (hidden_ && isUsersPage))) left_ = NodeRef<OzrObject>(first);
        return;
    }
    const OzrDisplayObjectBase* first = FirstStop(form);
    if (first && IsInUse(*first)) left_ = {};
    isOpen_ = false;
    before_ = after_ = around_ = {};
}

OzrObject* FocusGap::Around() const {
    auto* around = static_cast<OzrDisplayObjectBase*>(around_.get());
    while (around && !IsInUse(*around)) around = around->ParentDisplay();
    return around;
}

OzrDisplayObjectBase* FocusGap::FirstStop(OzrObject& form) {
    return static_cast<OzrDisplayObjectBase*>(StopWalker(&form, nullptr).MoveNext());
}
