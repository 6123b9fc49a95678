#include "device/shell/key_places.h"

#include <algorithm>

using plat::Stroke;

// Whoever types nearly as quickly as a reader counts as a person here, whose numbers must not be torn.
bool KeyPlaces::Admits(Key key) {
    constexpr int slowestReader = 30; // milliseconds
    if (key.stroke == Stroke::Held) return heldPage_ != 0;
    if (key.leadsToLetter) return last_.time = key.time, !plat::AwaitedPause(pause_).Drops(key.time);
    if (key.stroke == Stroke::Letter && key.time.MillisecondsAfter(last_.time) > slowestReader)
        key.stroke = Stroke::Key;
    last_ = key;
    const bool isCut = key.code && key.code == cutCode_;
    if (!pause_.Drops(key.time) && !isCut) return true;
    if (opening_ == Opening::Unawares && key.stroke == Stroke::Letter) {
        opening_ = Opening::Asked;
        pause_ = plat::AwaitedPause(key.time, plat::gapInCode);
    } else if (opening_ <= Opening::Asked && key.stroke == Stroke::Key && !key.endsCode) {
        opening_ = Opening::Unawares; // a word by hand is not torn either
        pause_ = plat::AwaitedPause(key.time, plat::gapInTyping);
    }
    cutCode_ = key.code;
    heldPage_ = 0;
    return false;
}

bool KeyPlaces::MayAnswerByText() {
    if (opening_ != Opening::Unasked) return true;
    CutStroke(Notice());
    return false;
}

void KeyPlaces::Enter(const Key& key, Place window, Place page) {
    if (key.leadsToLetter) return;
    code_ = key.code;
    codeWindow_ = window;
    box_ = 0;
    if (key.stroke != Stroke::Held) heldPage_ = page;
}

void KeyPlaces::EnterBox(const Key& key, Place box) {
    if (key.leadsToLetter) return;
    Enter(key, box, box);
    last_ = key;
    box_ = box;
    opening_ = std::min(opening_, Opening::Asked); // who chooses there has seen it
}

// It ends what was typed there, but for a code that is heard late.
void KeyPlaces::OnLetterAnswers() {
    last_.endsCode = true;
    cutCode_ = last_.code;
    LeaveBox();
}

// What is being typed goes nowhere, until there was such a pause.
void KeyPlaces::CutStroke(int gap) {
    pause_ = plat::AwaitedPause(last_.time, gap);
    cutCode_ = last_.code;
    heldPage_ = 0;
}

void KeyPlaces::OnOpened(Opening how, plat::InputTime now) {
    openings_++;
    const bool isByReader = how == Opening::Unawares && last_.stroke == Stroke::Letter;
    opening_ = isByReader ? Opening::Asked : how;
    CutStroke(std::max(Notice(), plat::gapInCode));
    if (how == Opening::Called && last_.IsCommand()) pause_ = {}; // no code can go on
    changedAt_ = now.heard;
}

void KeyPlaces::OnSeen(plat::InputTime now) {
    if (Notice()) pause_ = plat::AwaitedPause(now, Notice());
    changedAt_ = now.heard;
}

// The letter that has answered a box may be the first one of a code. A dialog's code ends by itself. Who
// types by hand goes on with what the dialog has interrupted, but the next code is a new one.
void KeyPlaces::OnClosed(bool isUnasked, plat::InputTime now) {
    const bool isAnswered = box_ && last_.IsCommand();
    const bool isCut = IsTyping(now) && (isUnasked || (box_ && !isAnswered) || IsDropping());
    pause_ = {};
    const bool isByHand = last_.stroke != Stroke::Letter;
    if (isCut) CutStroke(isByHand && (isUnasked || box_) ? plat::gapInTyping : plat::gapInCode);
    if (isAnswered) OnLetterAnswers();
    changedAt_ = now.heard;
    opening_ = Opening::Asked;
    heldPage_ = box_ = 0;
}

void KeyPlaces::OnReplaced(plat::InputTime now) {
    pause_ = {};
    if (IsTyping(now)) CutStroke(plat::gapInCode);
    box_ = 0;
}

void KeyPlaces::OnTakenAway() {
    CutStroke(plat::gapInTyping);
}

// Nobody answers so soon what he sees: a second tap that comes earlier was meant for what had been there.
// Whoever works fast means what is there now, unless Qt takes his taps for a double one, and a box has
// opened. That stays to be tapped again; of taps on a form, which may be articles, no more than one is lost.
bool KeyPlaces::AdmitsTap(const Tap& tap) {
    constexpr int quickestAnswer = 150; // milliseconds
    const bool isSecond = tap.isAgain && tap.window != tapped_;
    const int forSecond = !isSecond ? 0 : tap.isInBox && tap.isDouble ? plat::gapInTyping : quickestAnswer;
    const int notice = std::max(forSecond, Notice());
    const bool isForBelow = isSecond || tap.isInBox || Notice(); // if it comes too soon
    const bool isAdmitted = !isForBelow || tap.time.heard >= changedAt_ + notice;
    if (isAdmitted || (!tap.isInBox && !Notice())) tapped_ = tap.window;
    return isAdmitted;
}
