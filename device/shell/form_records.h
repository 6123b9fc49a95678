// The root and the dialogs above it, each with the control that has its focus. Under the context's lock.
#pragma once

#include "device/shell/focus_gap.h"
#include "platform/base/system/users_work.h"
#include "platform/base/types.h"

#include <QObject>

class FormHost;

class FormRecords : private QObject {
public:
    explicit FormRecords(FormHost& host);

    // On either thread.
    OzrObject* CurrentForm() const { return records_.empty() ? nullptr : records_.back().form.get(); }
    OzrObject* FocusedControl() const;
    OzrObject* StartOfTab(bool isForward) const; // null: what has the focus
    void OnControlFocused(OzrObject& control);

    // On the user-interface thread.
    void PushForm(OzrDisplayObjectBase& form);
    void PopForm(OzrDisplayObjectBase& form);
    void OnControlReleased(OzrDisplayObjectBase& object); // it, or a container of it, goes or hides
    void RestoreFocus();                                  // when the views are up to date
    OzrObject* AroundGap() const { return records_.empty() ? nullptr : records_.back().gap.Around(); }
    void Clear();
    const std::vector<plat::HWND>& Windows() const { return windows_; } // top-level, the topmost last

private:
    struct FormRecord {
        NodeRef<OzrObject> form, focused = {}, entered = {}; // the last had the focus when all was done
        FocusGap gap = {};                                   // when nothing has the focus any more
        bool isAskedFor = false; // the focus, by a script: maybe while a dialog lay above
    };
    std::vector<FormRecord>::iterator RecordOf(OzrObject& form);
    void EnableTopmost();
    void KeepKeysOnTop() const;
    void GiveFocus(const FormRecord& top, bool isAskedFor) const;
    void FillGap(FormRecord& record);
    static void EndLeftEntry(FormRecord& record);

    FormHost& host_;
    plat::UsersWork::Cause move_; // of the focus: it is done when the views follow
    unsigned seenPages_ = 0;      // as the host counts them

    std::vector<FormRecord> records_;
    std::vector<plat::HWND> windows_;
    bool hasNewTop_ = false;  // whose window has not got the focus yet
    uint64_t turnBefore_ = 0; // of a page, when a control lost the keys
};
