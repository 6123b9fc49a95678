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

} // namespace

FocusGap::FocusGap(OzrObject& left) : isOpen_(true), left_(&left) {
    StopWalker walker(FormAround(left), &left);
    while (OzrObject* stop = walker.MoveNext()) {
        if (stop == &left) break;
        before_ = NodeRef<OzrObject>(stop);
    }
    after_ = NodeRef<OzrObject>(walker.MoveNext());
}

void FocusGap::LetGoOfDeleted() {
    for (NodeRef<OzrObject>* each : {&left_, &before_, &after_})
        if (*each && (*each)->LivingTop() != ContextOf(**each).Root()) *each = {};
}

OzrObject* FocusGap::From(bool isForward) const {
    return left_ ? left_.get() : (isForward ? before_ : after_).get();
}

OzrDisplayObjectBase* FocusGap::Returned() const {
    if (!left_ || !left_->IsCreated()) return nullptr;
    auto& control = static_cast<OzrDisplayObjectBase&>(*left_);
    const plat::HWND window = control.GetWindowHandle();
    return plat::IsWindowVisible(window) && plat::IsWindowEnabled(window) && !control.RefusesFocus()
               ? &control
               : nullptr;
}

OzrDisplayObjectBase* FocusGap::FirstStop(OzrObject& form) {
    return static_cast<OzrDisplayObjectBase*>(StopWalker(&form, nullptr).MoveNext());
}
