#include "device/shell/form_records.h"

#include "device/shell/form_host.h"
#include "engine/display/input/input_events.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/returning_focus.h"

#include <QApplication>
#include <QThread>
#include <QWidget>
#include <QWindow>
#include <algorithm>

namespace {

plat::HWND WindowOf(const NodeRef<OzrObject>& object) {
    return static_cast<OzrDisplayObjectBase&>(*object).GetWindowHandle();
}

} // namespace

FormRecords::FormRecords(FormHost& host) : host_(host) {
    connect(
        qApp, &QGuiApplication::focusWindowChanged, this, [this] { KeepKeysOnTop(); }, Qt::QueuedConnection);
}

// A click on a window below a dialog must not take the keys away from that.
void FormRecords::KeepKeysOnTop() const {
    const auto widgetOf = [](plat::HWND window) {
        const QWidget* host = plat::HostWidget(window);
        return host ? host->window() : nullptr;
    };
    QWidget* top = windows_.size() > 1 ? widgetOf(windows_.back()) : nullptr;
    const QWidget* active = QApplication::activeWindow();
    if (!top || !top->isVisible() || !active || active == top || QApplication::activePopupWidget()) return;
    if (std::ranges::any_of(windows_, [&](plat::HWND each) { return widgetOf(each) == active; })) {
        top->raise();
        top->activateWindow();
    }
}

// It may have been deleted before it ever had a window.
OzrObject* FormRecords::FocusedControl() const {
    OzrObject* focused = records_.empty() ? nullptr : records_.back().focused.get();
    return focused && !focused->IsDeleted() ? focused : nullptr;
}

OzrObject* FormRecords::StartOfTab(bool isForward) const {
    return records_.empty() || FocusedControl() || !records_.back().gap ? nullptr
                                                                        : records_.back().gap.From(isForward);
}

// One that does not show yet is the lowest.
std::vector<FormRecords::FormRecord>::iterator FormRecords::RecordOf(OzrObject& form) {
    const auto found =
        std::ranges::find_if(records_, [&](const auto& each) { return each.form.get() == &form; });
    return found != records_.end() ? found : records_.insert(records_.begin(), {NodeRef<OzrObject>(&form)});
}

void FormRecords::OnControlFocused(OzrObject& control) {
    move_ = plat::UsersWork::Now();
    OzrObject* form = control.ParentObject();
    while (form && !form->Class().Flags().topLevel) form = form->ParentObject();
    if (!form) return;
    FormRecord& record = *RecordOf(*form);
    record.focused = NodeRef<OzrObject>(&control);
    record.gap = {};
    host_.pressed = nullptr;
    record.isAskedFor = QThread::currentThread() != thread();
    if (!record.isAskedFor) EndLeftEntry(record); // the user's own move needs no view to follow
}

void FormRecords::OnControlReleased(OzrDisplayObjectBase& object) {
    const OzrDisplayObjectBase* holder = OzrDisplayObjectBase::Around(host_.PlaceOfKeys());
    if (holder && holder->IsBelow(object)) host_.OnPlaceTaken(); // also when a script has chosen the next one
    for (FormRecord& record : records_) {
        if (!record.focused || !record.focused->IsBelow(object) ||
            record.form->IsBelow(object) != (record.form.get() == &object))
            continue;
        const NodeRef<OzrObject> left = std::exchange(record.focused, {});
        record.gap = FocusGap(*left, object, host_.CauseOfViews() || host_.pressed == left.get());
        turnBefore_ = host_.pageTurn;
        if (&record != &records_.back() || !plat::GetFocus() || !object.GetWindowHandle()) continue;
        plat::SetFocus(WindowOf(record.form));
    }
    for (FormRecord& record : records_) record.gap.LetGoOfDeleted();
}

void FormRecords::PushForm(OzrDisplayObjectBase& form) {
    const auto record = RecordOf(form);
    std::rotate(record, record + 1, records_.end());
    windows_.push_back(plat::GetTopLevel(form.GetWindowHandle()));
    EnableTopmost();
}

void FormRecords::PopForm(OzrDisplayObjectBase& form) {
    FormRecord& record = *RecordOf(form);
    record.focused = {};
    EndLeftEntry(record);
    records_.erase(RecordOf(form));
    if (std::erase(windows_, plat::GetTopLevel(form.GetWindowHandle()))) EnableTopmost();
}

void FormRecords::EnableTopmost() {
    for (const plat::HWND window : windows_) plat::EnableWindow(window, window == windows_.back());
    hasNewTop_ = windows_.size() > 1 || (!records_.empty() && records_.back().form->IsCreated());
}

// Without a focused control the first one that takes the focus gets it.
void FormRecords::RestoreFocus() {
    move_ = {};
    std::erase_if(records_, [](const FormRecord& each) { return !each.form->IsCreated(); });
    if (records_.empty()) return;
    for (FormRecord& each : records_) {
        EndLeftEntry(each);
        each.gap.LetGoOfDeleted();
    }
    FormRecord& top = records_.back();
    const bool isAskedFor = std::exchange(top.isAskedFor, false);
    if (std::exchange(hasNewTop_, false)) GiveFocus(top, isAskedFor);
    const bool isNewPage = std::exchange(seenPages_, host_.shownPages) != host_.shownPages;
    const bool isUsersPage = host_.pageTurn && host_.pageTurn != turnBefore_;
    if (FocusedControl()) return;
    if (isNewPage || !top.gap) top.gap.GiveWay(*top.form, isNewPage, isUsersPage);
    if (top.gap || top.gap.Returned()) return FillGap(top);
    PostEventObject(NewEventFor(*top.form, OzrEventObject::FocusForward));
}

// A field that a script has chosen while a dialog lay above is entered anew: the next code replaces the last.
void FormRecords::GiveFocus(const FormRecord& top, bool isAskedFor) const {
    const bool hasFocused = FocusedControl() && top.focused->IsCreated();
    if (hasFocused && isAskedFor) return static_cast<OzrDisplayObjectBase&>(*top.focused).TakeFocus();
    plat::ReturnFocus(WindowOf(hasFocused ? top.focused : top.form));
}

// What another window has interrupted there does not go on when the focus is meant for another control.
void FormRecords::EndLeftEntry(FormRecord& record) {
    if (record.entered.get() == record.focused.get()) return;
    const NodeRef<OzrObject> left = std::exchange(record.entered, record.focused);
    if (left && left->IsCreated() && !left->IsDeleted())
        static_cast<OzrDisplayObjectBase&>(*left).CommitInput();
}

// Pages for scanning begin with a field, which gets the codes again after any button. Below a grid, only the
// field that had them does.
void FormRecords::FillGap(FormRecord& record) {
    OzrDisplayObjectBase *first = FocusGap::FirstStop(*record.form), *next = record.gap.Returned();
    const bool isField = first && first->IsTextInput() && !first->RefusesFocus();
    const bool isGrid = isField && plat::GetClassName(first->GetWindowHandle()) != "EDIT";
    if (isField && !(isGrid && next && next->IsTextInput())) next = first;
    if (next) plat::SetFocus(next->GetWindowHandle());
}

void FormRecords::Clear() {
    records_.clear();
    for (const plat::HWND window : std::exchange(windows_, {})) plat::EnableWindow(window, true);
}
