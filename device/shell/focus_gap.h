// The place of a control that had the focus and has gone, been hidden or disabled. Keys wait there: no button
// gets the focus without being asked, and nothing scrolls.
#pragma once

#include "engine/core/object/ozr_object.h"

class OzrDisplayObjectBase;

class FocusGap {
public:
    FocusGap() = default;
    FocusGap(OzrObject& left, OzrDisplayObjectBase& gone, bool wasPressed); // while it is still in its form

    explicit operator bool() const { return isOpen_; }
    void LetGoOfDeleted();                  // when a view goes, and when all are up to date
    OzrObject* From(bool isForward) const;  // where Tab goes on; null: at the form's beginning
    OzrDisplayObjectBase* Returned() const; // null: it cannot have the keys back
    void GiveWay(OzrObject& form, bool isNewPage, bool isUsersPage);
    OzrObject* Around() const; // what is still in use there: its page hears the keys

    // That Tab leads to from the beginning.
    static OzrDisplayObjectBase* FirstStop(OzrObject& form);

private:
    bool isOpen_ = false, wasPressed_ = false;
    NodeRef<OzrObject> left_, before_, after_, around_; // as long as they live
    NodeRef<OzrObject> hidden_;                         // the page that he has left so
};
