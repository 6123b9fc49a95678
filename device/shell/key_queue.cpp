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

// Which only lead to a letter, and have no code of their own.
bool IsShiftOrLike(const Input& key) {
    return key.virtualKey >= plat::VK_SHIFT && key.virtualKey <= plat::VK_MENU;
}

KeyPlaces::Key KeyOf(const Input& input) {
    return {input.stroke, InputTime::Made(input.stamp), input.code};
}

plat::HWND WindowOf(const OzrDisplayObjectBase* control) {
    return control ? control->GetWindowHandle() : plat::HWND();
}

OzrDisplayObjectBase* FieldOfKeys() {
    return OzrDisplayObjectBase::Around(plat::GetFocus());
}

KeyPlaces::Place WindowOfKeys() {
    return plat::GetTopLevel(plat::GetFocus()).id;
}

// Which moves in the control's lines, or is a part of its text.
bool IsOwnKey(OzrDisplayObjectBase& control, const Input& input) {
    const KeyEventArgs key(control.GetWindowHandle(), plat::WM_KEYDOWN,
                           static_cast<plat::WPARAM>(input.virtualKey), input.keyData, &control);
    return !key.direction && control.WantsKey(key);
}

// Whether nothing lies there but the field in which the user types, and the page around it.
bool IsBesideField(const Input& press) {
    plat::HWND window = plat::GetFocus();
    while (window && window != press.pressed) window = plat::GetParent(window);
    return static_cast<bool>(window);
}

} // namespace

KeyQueue::KeyQueue(ScriptActivity& activity, const DisplayHost& host)
    : activity_(activity), host_(host), boxes_(places_) {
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
        places_.OnReplaced(InputTime::Now());
    }
    return isAnother;
}

void KeyQueue::OnViewsFollowing() {
    FollowApplication();
    if (!activity_.IsInScript()) shownGeneration_ = generation_;
    shownFocusCalls_ = host_.focusCalls;
}

// Keys that come before an application has shown anything wait for it.
LateKeys::Handler KeyQueue::LongHandler() const {
    return activity_.IsBusy() && shownGeneration_ == generation_ ? activity_.CountScripts() : 0;
}

bool KeyQueue::Admits(const Input& input) {
    FollowApplication();
    newest_ = input.number;
    if (input.IsPress() && !AdmitsPress(input)) return false;
    if (PressesAgain(input) && !press_.work.expired() && !IsAtRest()) press_.lastToRefuse = input.number;
    return !input.IsTyping() || AdmitsKey(input);
}

bool KeyQueue::PressesAgain(const Input& input) const {
    return press_.key && press_.key == RepeatedKey(input);
}

// Who touches the page by chance types on.
bool KeyQueue::AdmitsPress(const Input& input) {
    const bool isBesideWord = places_.IsTyping(input.heard) && IsBesideField(input);
    if (!isBesideWord) lateKeys_.OnPlaceChosen();
    if (!activity_.IsBusy()) return true;
    ShowWaitCursor();
    const Refused tap{KeyOf(input), activity_.CountScripts()};
    isBesideWord ? void(touch_ = tap) : Refuse(tap);
    return false;
}

bool KeyQueue::AdmitsKey(const Input& input) {
    const KeyPlaces::Key key = KeyOf(input);
    if (touch_ && !places_.IsTyping(key.time)) Refuse(*std::exchange(touch_, {}));
    const bool isAdmitted = places_.Admits(key);
    if (input.stroke == Stroke::Held) return isAdmitted && AdmitsHeldKey(input);
    if (!plat::AreKeysWaiting()) typedInto_ = WindowOf(FieldOfKeys());
    const LateKeys::Moves moves{shownFocusCalls_ + placesTaken_, host_.rowMoves};
    if (!isAdmitted || lateKeys_.Admits(input, LongHandler(), moves)) return isAdmitted;
    ShowWaitCursor();
    Refuse({key, activity_.CountScripts()});
    return false;
}

// What follows it was meant for what it would have shown.
void KeyQueue::Refuse(const Refused& refused) {
    places_.Refuse(refused.input, plat::gapInTyping);
    lateKeys_.Refuse(refused.handler);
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
    if (input.IsPress()) return IsAtRest() ? Verdict::Deliver : Verdict::Wait;
    if (input.IsKey() || input.IsTyping()) return JudgeKey(input);
    // What a script asks for comes before the focus that a closing box gives back.
    return input.kind != Input::GotFocus || finishing_.code || IsAtRest() ? Verdict::Deliver : Verdict::Wait;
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
    const LateKeys::Key* late = IsShiftOrLike(input) ? nullptr : lateKeys_.Find(input.code);
    const Verdict verdict = late ? JudgeLate(input, *late) : Verdict::Deliver;
    return verdict == Verdict::Deliver ? JudgeByReceiver(input) : verdict;
}

KeyQueue::Verdict KeyQueue::JudgeByReceiver(const Input& input) const {
    if (input.kind != Input::KeyDown) return Verdict::Deliver;
    if (plat::ComboBox_GetList(plat::GetFocus())) return JudgeInList(input);
    const bool isMeantForButton = given_ && plat::GetFocus() == given_ && input.virtualKey == plat::VK_SPACE;
    return isMeantForButton ? JudgeSpace(input) : Verdict::Deliver;
}

// Text needs a field, and Tab leads to one. A script that has led elsewhere meanwhile did not expect the next
// code there, and what was typed for a row of a grid is not for the one that a script has put in its place.
// Keys that move in lists do so only where they were pressed.
KeyQueue::Verdict KeyQueue::JudgeLate(const Input& input, const LateKeys::Key& late) {
    constexpr std::chrono::milliseconds patience(5);
    if (!context_->Lock(patience)) return Verdict::Wait; // a grid looks at its cells
    OzrDisplayObjectBase* holder = FieldOfKeys();
    const bool isLed = late.before.ofFocus != host_.focusCalls + placesTaken_,
               isLedAway = isLed && WindowOf(holder) != typedInto_;
    const bool moves = holder && (late.isForControl || input.characters.empty()) && IsOwnKey(*holder, input);
    const unsigned rowMoves = std::max(late.before.ofRows, typedAfter_);
    const bool isRow = holder && (isLedAway || holder->LastRowMove() <= rowMoves);
    const bool isField = isRow && !late.isForControl && holder->TakesText();
    context_->Unlock();
    const bool leadsOn = input.virtualKey == plat::VK_TAB && !late.isCode;
    if (moves || isField ? !isLedAway : leadsOn) return Verdict::Deliver;
    const Company company = late.isCode ? Company::Code : CompanyOf(input);
    if (company == Company::Unknown) return Verdict::Wait;
    if (company == Company::Code) return places_.DropCode(input.code), Verdict::Drop;
    if (isField) return Verdict::Deliver;
    places_.OnTakenAway();
    DropWaiting();
    return Verdict::Wait; // the queue is another one now
}

KeyQueue::Company KeyQueue::CompanyOf(const Input& input) const {
    const plat::Rhythm& rhythm = plat::KeyboardRhythm();
    if (rhythm.Code() != input.code) return Company::None;
    if (!rhythm.IsSingleKey()) return Company::Code;
    return rhythm.IsCodeOpen(InputTime::Now()) ? Company::Unknown : Company::None;
}

// One that comes first and alone was meant for the button.
KeyQueue::Verdict KeyQueue::JudgeSpace(const Input& input) const {
    const Company company = CompanyOf(input);
    if (company == Company::Code) return Verdict::Deliver;
    return company == Company::Unknown ? Verdict::Wait : Verdict::Drop;
}

// Single letters choose in a field's open list. A code closes it, unless a choice has begun there.
KeyQueue::Company KeyQueue::CompanyInList(const Input& input) const {
    const bool isText = !input.characters.empty();
    if (isText && input.stroke == Stroke::Letter) return Company::Code;
    return isText && input.characters[0] > u' ' ? CompanyOf(input) : Company::None;
}

KeyQueue::Verdict KeyQueue::JudgeInList(const Input& input) const {
    const Company company = CompanyInList(input);
    if (company == Company::Unknown) return Verdict::Wait;
    const bool isDropped = company == Company::Code && plat::ComboBox_HasNewChoice(plat::GetFocus());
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
    activity_.OnInput();
    lastKey_ = input.IsPress() ? plat::VK_LBUTTON : input.virtualKey;
    press_.key = 0;
    given_ = {};
    if (!input.IsTyping()) return;
    typed_ = plat::UsersWork::Now();
    if (!IsShiftOrLike(input)) NoteField(!input.characters.empty());
    places_.Enter(KeyOf(input), WindowOfKeys(), plat::GetParent(plat::GetFocus()).id);
}

// The rest of a text goes where its beginning went.
void KeyQueue::NoteField(bool isText) {
    OzrDisplayObjectBase* field = FieldOfKeys();
    typedInto_ = WindowOf(field);
    if (field && isText) typedAfter_ = field->LastRowMove();
}

void KeyQueue::OnButtonPressed() {
    press_ = {lastKey_, newest_, plat::UsersWork::Now()};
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
    placesTaken_++;
    if (plat::UsersWork::IsNow()) return;
    places_.OnTakenAway();
    DropWaiting();
}

void KeyQueue::DropWaiting() {
    plat::DropWaitingKeys();
    lateKeys_.OnDropped();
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
    const bool isUnawares = hasTypedOn || lateKeys_.HasRefused(activity_.CountScripts());
    const KeyPlaces::Opening ofUser = !isUnawares ? Asked : isBox ? Unasked : Unawares;
    places_.OnOpened(!isOfScript ? Asked : isUsers ? ofUser : Unasked, InputTime::Now());
    lateKeys_.OnDropped();
}

// The script that asks waits, and has let go of the lock.
void KeyQueue::EndEntry() {
    constexpr std::chrono::milliseconds patience(100);
    if (!context_->Lock(patience)) return;
    if (OzrDisplayObjectBase* field = FieldOfKeys()) field->CommitInput();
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
