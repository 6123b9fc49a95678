#include "device/shell/key_queue.h"

#include "engine/display/object/ozr_display_object_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/window.h"

#include <algorithm>
#include <utility>

using plat::Input, plat::InputTime, plat::Stroke;
using namespace std::chrono_literals;

namespace {

bool IsSame(const std::weak_ptr<const void>& one, const std::weak_ptr<const void>& other) {
    return !one.owner_before(other) && !other.owner_before(one);
}

TapSpot SpotOf(const Input& press) {
    const plat::POINT place = plat::MapPoint({}, press.touched, {press.screen.x(), press.screen.y()});
    OzrDisplayObjectBase* object = OzrDisplayObjectBase::OfWindow(press.touched);
    TapSpot spot = object ? object->SpotAt(place) : TapSpot{};
    if (plat::GetClassName(press.touched) == "BUTTON") spot.title = plat::GetWindowText(press.touched);
    spot.title = spot.title.substr(0, spot.title.find(u" (")); // its handler may change the count of "+1 (5)"
    return spot;
}

// A tap finds its row by itself.
bool IsStillThere(const Input& press) {
    const bool findsRow = press.kind == Input::Press && press.button == 1 && !press.row.expired();
    const TapSpot spot = SpotOf(press);
    return OzrDisplayObjectBase::Around(plat::WindowTouchedNow(press)) ==
               OzrDisplayObjectBase::Around(press.touched) &&
           (findsRow ||
            (IsSame(spot.row, press.row) && spot.title == press.title && spot.line == press.line));
}

// By the same key, or in the same place.
bool PressesAgain(const Input& first, const Input& input) {
    constexpr int fingerWidth = 20;
    if (input.kind == Input::KeyDown)
        return first.kind == Input::KeyDown && first.virtualKey == input.virtualKey;
    return input.IsPress() && first.IsPress() && first.touched == input.touched &&
           IsSame(first.row, input.row) && first.line == input.line &&
           (input.screen - first.screen).manhattanLength() <= fingerWidth;
}

// So do buttons whose titles are numbers, such as 5, 00 or +1, or arrows, with which people turn pages.
bool Types(const Input& input) {
    const auto isSign = [](char16_t each) {
        return QChar(each).isDigit() || QStringView(u"+-.<>←→↑↓▲▼").contains(each);
    };
    return input.kind == Input::InputMethod || (!input.characters.empty() && input.characters[0] > u' ') ||
           (!input.title.empty() && std::ranges::all_of(input.title, isSign));
}

// The next press is for something else.
bool LeadsOn(const Input& input) {
    const int key = input.virtualKey;
    return key == plat::VK_TAB || (key >= plat::VK_PRIOR && key <= plat::VK_DOWN);
}

} // namespace

KeyQueue::KeyQueue(ScriptActivity& activity) : activity_(activity) {
    plat::KeyboardRhythm() = {};
    cursorWatch_.callOnTimeout([this] {
        if (activity_.IsBusy()) return;
        cursorWatch_.stop();
        if (onCursorFree) onCursorFree();
    });
}

void KeyQueue::Attach(OzrContext* context) {
    context_ = context;
    if (context) generation_ = context->Generation();
}

// True: another application has started, for which the waiting keys were not meant.
bool KeyQueue::FollowApplication() {
    if (generation_ == context_->Generation()) return false;
    generation_ = context_->Generation();
    plat::DropWaitingKeys();
    return true;
}

void KeyQueue::OnViewsFollowing() {
    FollowApplication();
    place_ = plat::GetFocus();
}

// A script that sends itself events without end never rests, and the key that is to stop it must get through.
bool KeyQueue::IsAtRest() {
    constexpr int64_t longestWait = 2000;
    constexpr uint64_t mostScripts = 100;
    if (activity_.AwaitSettled()) return wait_ = {}, true;
    const Wait now{InputTime::Now().heard, activity_.CountScripts()};
    if (!wait_) wait_ = now;
    return now.since - wait_->since > longestWait && now.scripts - wait_->scripts > mostScripts;
}

bool KeyQueue::Admits(Input& input) {
    FollowApplication();
    newest_ = input.number;
    if (input.IsPress()) {
        const TapSpot spot = SpotOf(input);
        input.row = spot.row, input.title = spot.title, input.line = spot.line;
    }
    if (!input.IsTyping() && !input.IsPress()) return true;
    const InputTime made = InputTime::Made(input.stamp);
    for (Pressed& each : pressed_) {
        const bool isAtWork = !each.work.expired(), isAgain = PressesAgain(each.input, input);
        if (isAtWork && isAgain) each.pause = plat::AwaitedPause(made);
        if (isAtWork || (isAgain && each.pause.Drops(made))) each.last = newest_;
    }
    if (!input.IsTyping()) return true;
    const bool hasPressed = !pressed_.empty() && pressed_.back().what;
    const bool pilesUp = input.stroke == Stroke::Held && (hasPressed || plat::AreKeysWaiting());
    return !interruption_.DropsKey(input) && !pilesUp;
}

KeyQueue::Verdict KeyQueue::Judge(const Input& input) {
    if (FollowApplication()) return Verdict::Wait; // the queue is another one now
    const bool waits = input.IsKey() || input.IsTyping() || input.IsPress() || input.kind == Input::GotFocus;
    const bool goesOn = // unless the letter before has led to the next field meanwhile
        isHolding_ && HoldsUnasked() && (input.code == begun_ || !input.IsTyping()) && !input.IsPress();
    if (waits && !goesOn && !IsAtRest()) return ShowWaitCursor(), Verdict::Wait;
    // The rest of a code goes before a tap. Keys that still wait have been typed behind it.
    const bool isReading = !plat::AreKeysWaiting() && plat::KeyboardRhythm().IsCodeOpen(InputTime::Now());
    if ((input.IsPress() || input.kind == Input::Release) && isReading) return Verdict::Wait;
    const bool isGone = input.IsPress() && !IsStillThere(input);
    if (isGone && !(input.kind == Input::DoubleClick && HasLedOn(input))) { // that is for what has opened
        const bool wasOnRow = !IsSame(input.row, {}) && !HasLedOn(input);   // for which he types on
        wasOnRow ? interruption_.OnUnseen() : interruption_.AwaitPause();
        lost_ = newest_; // else what is typed behind it would go to the place before
    }
    const bool isLost = input.IsTyping() && input.number <= lost_;
    if (isLost || IsReadAgain(input)) plat::KeyboardRhythm().Drop(input.code);
    const bool isAgain = input.IsPress() && IsPressedAgain(input);
    if (isGone || isAgain || (input.IsTyping() && plat::KeyboardRhythm().IsDropped(input.code)))
        return Verdict::Drop;
    return input.kind == Input::KeyDown && input.virtualKey == plat::VK_SPACE ? JudgeSpace(input)
                                                                              : Verdict::Deliver;
}

// The first of two taps in one place, to a field or a page of which the second knows nothing.
bool KeyQueue::HasLedOn(const Input& second) const {
    return !pressed_.empty() && PressesAgain(pressed_.back().input, second) &&
           OzrDisplayObjectBase::Around(plat::GetFocus()) != OzrDisplayObjectBase::Around(second.touched);
}

// Enter says no more than "go on", behind any other press and, unless it has ended a text, before one.
bool KeyQueue::IsPressedAgain(const Input& input, const void* what) const {
    return !Types(input) && std::ranges::any_of(pressed_, [&](const Pressed& each) {
        const bool isEnter = input.virtualKey == plat::VK_RETURN || each.isLoneEnter;
        const bool isSame = what && each.what && !Types(each.input) && (each.what == what || isEnter);
        const bool isOwn = input.kind == Input::DoubleClick && !each.what; // on no button
        const bool isAgain = isSame || (!isOwn && PressesAgain(each.input, input));
        return isAgain && each.input.number < input.number && input.number <= each.last;
    });
}

// He has typed just before, or done whatever else in that field, such as to correct or to paste.
bool KeyQueue::IsInText() const {
    if (pressed_.empty()) return false;
    const Pressed& before = pressed_.back();
    const bool hasPressed = before.what || before.input.IsPress();
    const bool isInField = readInto_ == plat::GetFocus() && plat::GetClassName(readInto_) == "EDIT";
    return Types(before.input) || (isInField && !hasPressed);
}

// A code, since nobody has heard the first time: it is not for the next field, to which that has led.
bool KeyQueue::IsReadAgain(const Input& first) const {
    const bool isHasty = first.IsTyping() && !pressed_.empty() && first.number <= pressed_.back().last;
    if (!isHasty || first.stroke != Stroke::Key) return false; // the next one of a slip comes at once
    if (plat::GetFocus() == readInto_ || plat::GetFocus() == pressed_.back().input.touched) return false;
    if (plat::GetClassName(readInto_) != "EDIT") return false;
    const plat::Text rest = plat::WaitingRest(first);
    return rest.size() > 1 && first.characters + rest == read_; // quick hands type "2" and Tab as one
}

// The blanks with which a balance begins its number open no calculator.
KeyQueue::Verdict KeyQueue::JudgeSpace(const Input& input) const {
    if (!context_->Lock(5ms)) return Verdict::Wait;
    OzrDisplayObjectBase* field = OzrDisplayObjectBase::Around(plat::GetFocus());
    const bool opensHelper = field && field->OpensHelper();
    context_->Unlock();
    const plat::Rhythm& rhythm = plat::KeyboardRhythm();
    if (!opensHelper) return Verdict::Deliver;
    const uint64_t before = pressed_.empty() ? 0 : pressed_.back().input.stamp; // 0: not by a key
    const bool goesOn =
        before && Types(pressed_.back().input) &&
        InputTime::Made(input.stamp).MillisecondsAfter(InputTime::Made(before)) <= plat::gapInTyping;
    if (goesOn || input.stroke == Stroke::Letter || !plat::WaitingRest(input).empty()) return Verdict::Drop;
    const bool mayGoOn = rhythm.Code() == input.code && rhythm.IsCodeOpen(InputTime::Now());
    return mayGoOn ? Verdict::Wait : Verdict::Deliver;
}

void KeyQueue::OnDelivering(const Input& input) {
    if (input.kind == Input::Move) return;
    wait_ = {};
    if (input.kind == Input::InputMethod && plat::BringsNothing(*input.composition)) return;
    if (input.kind == Input::Release && !pressed_.empty() && pressed_.back().input.IsPress())
        pressed_.back().work = plat::UsersWork::Now(), pressed_.back().last = newest_;
    if (!input.IsTyping() && !input.IsPress()) return;
    activity_.OnInput();
    const bool goesOn = !pressed_.empty() && pressed_.back().input.code == input.code;
    const bool isLone = !IsInText();
    std::erase_if(pressed_, [&](const Pressed& each) { // who has gone elsewhere since may come back
        const bool hasLeft =
            each.input.IsPress() ? !each.what && !PressesAgain(each.input, input) : LeadsOn(input);
        return (Types(input) && IsSame(input.row, {})) || hasLeft || each.last < input.number;
    });
    pressed_.push_back(
        {input, plat::UsersWork::Now(), newest_, isLone && input.virtualKey == plat::VK_RETURN});
    if (!input.IsTyping()) return interruption_.OnTapped(std::exchange(lost_, 0) != 0);
    begun_ = input.code;
    if (!goesOn) read_.clear(), readInto_ = plat::GetFocus();
    read_ += input.characters;
}

bool KeyQueue::MayPress(const void* what, plat::HWND button) {
    if (pressed_.empty()) return true;
    Input& input = pressed_.back().input;
    if (button) input.touched = button, input.title = SpotOf(input).title; // its AltKey is as good as a tap
    if (IsPressedAgain(input, what)) return false;
    pressed_.back().what = what;
    if (button && Types(input)) pressed_ = {pressed_.back()};
    return true;
}

bool KeyQueue::LeadsTyping(const Input& press) const {
    return SpotOf(press).item;
}

// A word that is typed by hand is one, too. On a busy machine this thread hears late of the next letter.
bool KeyQueue::IsCodeUnderWay() const {
    constexpr int64_t lateness = 100;
    const plat::Rhythm& rhythm = plat::KeyboardRhythm();
    const int64_t gap = rhythm.IsSingleKey() ? plat::gapInTyping : plat::gapInCode;
    return plat::AreKeysWaiting() || rhythm.IsCodeOpen(InputTime::Now(), gap + lateness);
}

// What waits for a field goes there first. In a grid, it needs to see the rows that have come.
bool KeyQueue::HoldsUnasked() {
    constexpr int64_t longest = 5000;
    const plat::Rhythm& rhythm = plat::KeyboardRhythm();
    const InputTime now = InputTime::Now();
    const int gap = rhythm.IsSingleKey() ? 2 * plat::gapInCode : plat::gapInTyping; // its rest may be late
    const uint64_t next = plat::NextWaitingCode();
    const plat::HWND place = plat::GetFocus();
    const bool isForField = OzrDisplayObjectBase::OfWindow(place) && plat::GetClassName(place) == "EDIT";
    const bool leadsOn = isForField && !pressed_.empty() && !pressed_.back().work.expired();
    if (leadsOn) return isHolding_ = false; // to the field of the next letter
    if (next && isForField) begun_ = next;
    const bool isUnderWay = next == begun_ || (rhythm.Code() == begun_ && rhythm.IsCodeOpen(now, gap));
    return isHolding_ = begun_ && isUnderWay && !plat::UsersWork::IsNow() && rhythm.SinceLast(now) < longest;
}

void KeyQueue::OnPlaceTaken() {
    if (plat::UsersWork::IsNow()) return;
    interruption_.AwaitPause();
    plat::DropWaitingKeys();
}

// What came whole before a notice goes on behind it.
void KeyQueue::OnInterrupted(bool isBox, bool hasGoneOn) {
    const bool isUsers = plat::UsersWork::IsNow();
    if (!isBox || isUsers || !plat::AreKeysWaiting()) plat::DropWaitingKeys();
    if (isUsers && (!isBox || activity_.IsInScript())) EndEntry(); // for no menu of the system's own
    interruption_.OnOpened(isUsers && !hasGoneOn);
}

// The user closes whatever is a box, and types on in the window below.
void KeyQueue::OnResumed(bool wasBox) {
    const uint64_t last = plat::UsersWork::IsNow() ? begun_ : plat::KeyboardRhythm().Code();
    interruption_.OnClosed(wasBox ? 0 : last);
}

// The script that asks waits, and has let go of the lock.
void KeyQueue::EndEntry() {
    if (!context_->Lock(100ms)) return;
    if (OzrDisplayObjectBase* field = OzrDisplayObjectBase::Around(plat::GetFocus())) field->CommitInput();
    context_->Unlock();
}

void KeyQueue::ShowWaitCursor() {
    if (cursorWatch_.isActive() || !activity_.IsBusy()) return;
    plat::SetCursor(plat::LoadCursor(plat::CursorKind::Wait));
    cursorWatch_.start(50ms);
}
