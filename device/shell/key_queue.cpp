#include "device/shell/key_queue.h"

#include "engine/display/object/ozr_display_object_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/window.h"

using plat::Input, plat::InputTime, plat::Stroke;

namespace {

constexpr int cursorWatchInterval = 50, restWatchInterval = 10; // milliseconds

// With which it could press a button once more; 0: it does not.
int RepeatedKey(const Input& input) {
    if (input.kind == Input::KeyDown) return input.virtualKey;
    return input.IsPress() && input.isRepeat ? plat::VK_LBUTTON : 0;
}

KeyPlaces::Key KeyOf(const Input& input) {
    return {input.stroke, InputTime::Made(input.stamp), input.code, plat::EndsCode(input.virtualKey),
            TypingPlace::LeadsToLetter(input)};
}

KeyPlaces::Place WindowOfKeys() {
    return plat::GetTopLevel(plat::GetFocus()).id;
}

InputTime TimeOf(const Input& input) {
    return {input.stamp, input.heard.heard};
}

} // namespace

KeyQueue::KeyQueue(ScriptActivity& activity, DisplayHost& host)
    : activity_(activity), host_(host), typingPlace_(host), boxes_(places_) {
    plat::KeyboardRhythm() = {};
    cursorWatch_.callOnTimeout([this] {
        if (activity_.IsBusy()) return;
        cursorWatch_.stop();
        if (onCursorFree) onCursorFree();
    });
    restWatch_.callOnTimeout(
        [this] { IsAtRest() ? restWatch_.stop() : restWatch_.setInterval(restWatchInterval); });
}

void KeyQueue::Attach(OzrContext* context) {
    context_ = context;
    if (context) generation_ = context->Generation();
}

// True: another application has started, for which the waiting keys were not meant.
bool KeyQueue::FollowApplication() {
    const bool isAnother = generation_ != context_->Generation();
    if (isAnother) {
        generation_ = context_->Generation();
        DropWaiting();
        lateKeys_.OnDropped();
        places_.OnReplaced(InputTime::Now());
    }
    return isAnother;
}

void KeyQueue::OnViewsFollowing() {
    FollowApplication();
    if (!activity_.IsInScript()) shownGeneration_ = generation_;
    typingPlace_.OnViewsFollowing();
}

// Keys that come before an application has shown anything wait for it.
LateKeys::Handler KeyQueue::LongHandler() const {
    return activity_.IsBusy() && shownGeneration_ == generation_ ? activity_.CountScripts() : 0;
}

bool KeyQueue::Admits(const Input& input) {
    FollowApplication();
    host_.inputs = input.number;
    if (input.IsPress() && !AdmitsPress(input)) return false;
    if (PressesAgain(input) && !press_.work.expired() && !IsAtRest()) press_.lastToRefuse = input.number;
    return !input.IsTyping() || AdmitsKey(input);
}

bool KeyQueue::PressesAgain(const Input& input) const {
    return press_.key && press_.key == RepeatedKey(input);
}

bool KeyQueue::AdmitsPress(const Input& input) {
    if (!activity_.IsBusy() || input.closedList) return true;
    ShowWaitCursor();
    return lateKeys_.OnTap(TypingPlace::TapOf(input, activity_.CountScripts()));
}

bool KeyQueue::AdmitsKey(const Input& input) {
    const bool isAdmitted = places_.Admits(KeyOf(input));
    if (input.stroke == Stroke::Held) return isAdmitted && AdmitsHeldKey(input);
    if (!isAdmitted || TypingPlace::LeadsToLetter(input)) return isAdmitted;
    if (!plat::AreKeysWaiting()) typingPlace_.OnFirstKey();
    lateKeys_.OnKey(input, LongHandler());
    return true;
}

// The next form may have a button for that key, too.
bool KeyQueue::AdmitsHeldKey(const Input& input) const {
    const plat::HWND page{places_.HeldKeyPage()};
    const bool hasLeftPage =
        plat::IsWindow(page) && !plat::IsWindowVisible(page) && !input.characters.empty();
    return press_.key != input.virtualKey && !hasLeftPage && !plat::AreKeysWaiting() && !activity_.IsBusy();
}

KeyQueue::Verdict KeyQueue::Judge(const Input& input) {
    if (FollowApplication()) return Verdict::Wait; // the queue is another one now
    if (PressesAgain(input) && input.number <= press_.lastToRefuse) return Verdict::Drop;
    if (input.IsPress()) return JudgePress(input);
    if (input.IsKey() || input.IsTyping()) return JudgeKey(input);
    // What a script asks for comes before the focus that a closing box gives back.
    return input.kind != Input::GotFocus || finishing_.code || IsAtRest() ? Verdict::Deliver : Verdict::Wait;
}

// One that has come late may only choose the field for what is typed next.
KeyQueue::Verdict KeyQueue::JudgePress(const Input& input) {
    constexpr std::chrono::milliseconds patience(5);
    if (!IsAtRest()) return Verdict::Wait;
    if (!lateKeys_.HasWaitingTaps()) return Verdict::Deliver;
    if (!context_->Lock(patience)) return Verdict::Wait;
    FollowTaps(input);
    const std::optional<LateKeys::Tap> late = lateKeys_.TakeWaitingTap(input.number);
    const plat::HWND now = plat::WindowTouchedNow(input);
    const bool isAnswered = !late || TypingPlace::IsAnswered(*late, now);
    const bool isSame = !late || (late->window == now && TypingPlace::OnlyLeadsTyping(*late));
    context_->Unlock();
    if (isAnswered && !isSame) lateKeys_.Refuse(late->time, late->handler);
    return isSame && isAnswered ? Verdict::Deliver : Verdict::Drop;
}

KeyQueue::Verdict KeyQueue::JudgeKey(const Input& input) {
    // A key that went up before the code must not hold it up.
    const bool isFinishing = finishing_.code && (input.code == finishing_.code || input.kind == Input::KeyUp);
    if (!isFinishing && !IsAtRest()) {
        if (activity_.IsBusy()) ShowWaitCursor();
        return Verdict::Wait;
    }
    if (!input.IsTyping()) return Verdict::Deliver;
    if (!places_.MayEnter(KeyOf(input), WindowOfKeys())) return Verdict::Drop;
    const Verdict verdict = TypingPlace::LeadsToLetter(input) ? Verdict::Deliver : JudgePlace(input);
    return verdict == Verdict::Deliver ? JudgeByReceiver(input) : verdict;
}

KeyQueue::Verdict KeyQueue::JudgeByReceiver(const Input& input) {
    if (input.kind != Input::KeyDown) return Verdict::Deliver;
    if (plat::ComboBox_GetList(plat::GetFocus())) return JudgeInList(input);
    if (input.virtualKey != plat::VK_SPACE) return Verdict::Deliver;
    return given_ && plat::GetFocus() == given_ ? JudgeSpace(input) : JudgeBlank(input);
}

// Whether the key still finds what it was meant for.
KeyQueue::Verdict KeyQueue::JudgePlace(const Input& input) {
    constexpr std::chrono::milliseconds patience(5);
    LateKeys::Key* late = lateKeys_.Find(input.code);
    auto way = Way::There;
    if (late || lateKeys_.HasTaps()) {
        if (!context_->Lock(patience)) return Verdict::Wait; // it depends on the controls
        FollowTaps(input);
        if (late) way = typingPlace_.WayOf(input, *late);
        context_->Unlock();
    }
    const bool isRefused =
        !places_.HasBegun(input.code) && lateKeys_.IsRefused(TimeOf(input), input.code, late);
    if (isRefused || (late && late->isDropped)) return Verdict::Drop;
    return way == Way::There ? Verdict::Deliver : JudgeLate(input, *late, way);
}

// A tap that was dropped takes along what follows it, unless it would have done nothing.
void KeyQueue::FollowTaps(const Input& next) {
    while (const std::optional<LateKeys::Tap> tap = lateKeys_.TakeTap(next.number))
        if (TypingPlace::IsAnswered(*tap)) lateKeys_.Refuse(tap->time, tap->handler);
}

// Words by hand go on to the field to which a script has led. The next code was not expected there, unless
// it came right behind the one whose handler has led: a reader that sends article and weight.
KeyQueue::Verdict KeyQueue::JudgeLate(const Input& input, LateKeys::Key& late, Way way) {
    const Company company = late.isCode ? Company::Code : CompanyOf(input);
    if (company == Company::Unknown) return Verdict::Wait;
    const bool isPair = late.previous && places_.HasBegun(late.previous);
    if (way == Way::Along && (company == Company::None || isPair)) return Verdict::Deliver;
    if (company == Company::Code) return late.isDropped = true, Verdict::Drop;
    lateKeys_.Refuse(TimeOf(input), late.handler);
    return Verdict::Drop;
}

// While the key has waited, other codes may have come behind its own. And a busy machine hears late of the
// next letter, so it looks again, and once more: in between this thread may have stood still.
KeyQueue::Company KeyQueue::CompanyOf(const Input& input) {
    constexpr int moreLooks = 2, untilLook = 5; // milliseconds
    const plat::Rhythm& rhythm = plat::KeyboardRhythm();
    if (plat::IsRestWaiting(input)) return Company::Code;
    if (rhythm.Code() != input.code) return Company::None;
    if (!rhythm.IsSingleKey()) return Company::Code;
    if (rhythm.IsCodeOpen(InputTime::Now())) return Company::Unknown;
    if (look_.code != input.code) look_ = {input.code, 0, QDeadlineTimer(untilLook)};
    if (look_.time.hasExpired()) look_ = {input.code, look_.count + 1, QDeadlineTimer(untilLook)};
    return look_.count >= moreLooks ? Company::None : Company::Unknown;
}

// One that comes first and alone was meant for the button.
KeyQueue::Verdict KeyQueue::JudgeSpace(const Input& input) {
    const Company company = CompanyOf(input);
    if (company == Company::Code) return Verdict::Deliver;
    return company == Company::Unknown ? Verdict::Wait : Verdict::Drop;
}

// One in a number or a date, such as "1 841.25" or a balance's "   12.35 g", is no wish for the calculator.
KeyQueue::Verdict KeyQueue::JudgeBlank(const Input& input) {
    constexpr std::chrono::milliseconds patience(5);
    if (!context_->Lock(patience)) return Verdict::Wait;
    OzrDisplayObjectBase* field = TypingPlace::Field();
    const bool opensHelper = field && field->OpensHelper();
    context_->Unlock();
    const bool goesOn = lastLetter_ && TimeOf(input).MillisecondsAfter(*lastLetter_) <= plat::gapInTyping;
    const Company company = !opensHelper ? Company::None : goesOn ? Company::Code : CompanyOf(input);
    if (company == Company::Unknown) return Verdict::Wait;
    return company == Company::Code ? Verdict::Drop : Verdict::Deliver;
}

// Single letters choose in a field's open list. A code closes it, unless a choice has begun there. An Enter
// that follows arrows closely ends no code.
KeyQueue::Company KeyQueue::CompanyInList(const Input& input) {
    if (input.characters.empty()) return Company::None;
    const bool isLetter = input.characters[0] > u' ';
    const bool goesOn = places_.HasBegun(input.code) || input.code == droppedInList_;
    if (input.stroke == Stroke::Letter && (isLetter || goesOn)) return Company::Code;
    return isLetter ? CompanyOf(input) : Company::None;
}

KeyQueue::Verdict KeyQueue::JudgeInList(const Input& input) {
    const Company company = CompanyInList(input);
    if (company == Company::Unknown) return Verdict::Wait;
    const bool isDropped = company == Company::Code && plat::ComboBox_HasNewChoice(plat::GetFocus());
    if (isDropped) droppedInList_ = input.code;
    return isDropped ? Verdict::Drop : Verdict::Deliver;
}

bool KeyQueue::IsAtRest() {
    const bool isAtRest =
        rest_.LetsNextGo({activity_.AwaitSettled(), activity_.CountScripts(), InputTime::Now().heard});
    if (isAtRest) place_ = plat::GetFocus();
    return isAtRest;
}

void KeyQueue::AwaitRest() {
    rest_.OnInput();
    restWatch_.start(0);
}

void KeyQueue::LosePlace() {
    place_ = {};
    restWatch_.start(0);
}

void KeyQueue::OnDelivering(const Input& input) {
    if (input.kind == Input::Move) return;
    AwaitRest();
    const bool closesList = input.kind == Input::KeyDown && plat::ComboBox_GetList(plat::GetFocus()) &&
                            CompanyInList(input) == Company::Code;
    if (closesList) plat::ComboBox_ShowDropdown(plat::GetFocus(), false);
    if (!input.IsTyping() && !input.IsPress()) return;
    typingPlace_.OnDelivering(input);
    activity_.OnInput();
    lastKey_ = input.IsPress() ? plat::VK_LBUTTON : input.virtualKey;
    press_.key = 0;
    given_ = {};
    const bool isLetter = input.IsTyping() && !input.characters.empty() && input.characters[0] > u' ';
    lastLetter_ = isLetter ? std::optional(TimeOf(input)) : std::nullopt;
    if (!input.IsTyping()) return;
    typed_ = plat::UsersWork::Now();
    places_.Enter(KeyOf(input), WindowOfKeys(), plat::GetParent(plat::GetFocus()).id);
}

void KeyQueue::OnButtonPressed() {
    press_ = {lastKey_, host_.inputs, plat::UsersWork::Now()};
}

// A word that is typed by hand is one, too. On a busy machine this thread hears late of the next letter.
bool KeyQueue::IsCodeUnderWay() const {
    constexpr int64_t lateness = 100;
    const plat::Rhythm& rhythm = plat::KeyboardRhythm();
    const int64_t gap = rhythm.IsSingleKey() ? plat::gapInTyping : plat::gapInCode;
    return plat::AreKeysWaiting() || rhythm.IsCodeOpen(InputTime::Now(), gap + lateness);
}

// Keys that wait were typed before anybody could see it.
void KeyQueue::OnPlaceTaken() {
    LosePlace();
    typingPlace_.OnTaken();
    if (plat::UsersWork::IsNow()) return;
    places_.OnTakenAway();
    DropWaiting();
}

void KeyQueue::DropWaiting() {
    plat::DropWaitingKeys();
    lateKeys_.OnKeysDropped();
}

void KeyQueue::OnAnswered() {
    plat::UsersWork::GoOnFor(plat::UsersWork::NewCause());
    typed_ = plat::UsersWork::Now();
    AwaitRest();
}

// The user opens menus of the system's own, and closes whatever is a box. What his own key or tap opens ends
// his entry.
void KeyQueue::OnInterrupted(bool isBox, bool hasTypedOn) {
    using enum KeyPlaces::Opening;
    LosePlace();
    const bool isOfScript = !isBox || activity_.IsInScript(), isUsers = plat::UsersWork::IsNow();
    if (isOfScript && isUsers) EndEntry();
    const bool isUnawares = hasTypedOn || lateKeys_.HasTapsIn(activity_.CountScripts());
    const KeyPlaces::Opening ofUser = isBox ? (isUnawares ? Unasked : Asked) : isUnawares ? Unawares : Called;
    places_.OnOpened(!isOfScript ? Asked : isUsers ? ofUser : Unasked, InputTime::Now());
    lateKeys_.OnDropped();
}

// The script that asks waits, and has let go of the lock.
void KeyQueue::EndEntry() {
    constexpr std::chrono::milliseconds patience(100);
    if (!context_->Lock(patience)) return;
    if (OzrDisplayObjectBase* field = TypingPlace::Field()) field->CommitInput();
    context_->Unlock();
}

void KeyQueue::OnResumed(bool wasBox) {
    const bool isUnasked = !wasBox && !plat::UsersWork::IsNow();
    if (isUnasked) DropWaiting();
    places_.OnClosed(isUnasked, InputTime::Now());
}

// This thread may have been busy, with letters still on their way to it. So it looks twice, and gives the
// Enter of a code more time.
bool KeyQueue::IsFinishingCode() {
    constexpr int64_t longestBusy = 1000;
    const plat::Rhythm& rhythm = plat::KeyboardRhythm();
    // The Enter of a dropped code need not come, and the next one counts once a dialog has closed.
    const bool needsEnter = !rhythm.IsSingleKey() && !places_.IsDropping();
    const int longestStall = needsEnter ? plat::gapInTyping : 2 * plat::gapInCode;
    const InputTime now = InputTime::Now();
    const bool isAffected = place_ && !plat::UsersWork::IsNow() && rhythm.SinceLast(now) < longestBusy;
    if (!isAffected) return finishing_ = {}, false;
    const uint64_t waiting = plat::NextWaitingCode(),
                   open = rhythm.IsCodeOpen(now, longestStall) ? rhythm.Code() : 0;
    const uint64_t next = waiting ? waiting : open;
    // Until all is done that the last code has caused, such as an emptied field, the next one has no place.
    const bool hasNoPlace = next && !typed_.expired() && !places_.HasBegun(next);
    if (!finishing_.code && hasNoPlace) return false;
    if (!finishing_.code) finishing_.code = next;
    const bool isUnderWay = finishing_.code && (waiting == finishing_.code || open == finishing_.code);
    if (isUnderWay || finishing_.looks++ == 0) return true;
    finishing_ = {};
    return false;
}

void KeyQueue::ShowWaitCursor() {
    if (cursorWatch_.isActive()) return;
    plat::SetCursor(plat::LoadCursor(plat::CursorKind::Wait));
    cursorWatch_.start(cursorWatchInterval);
}
