#include "device/shell/key_places.h"

#include <algorithm>

using plat::Stroke;

bool KeyPlaces::Admits(const Key& key) {
    if (key.stroke == Stroke::Held) return heldPage_ != 0;
    last_ = key;
    const bool isCut = key.code && key.code == cutCode_;
    if (!pause_.Drops(key.time) && !isCut) return true;
    cutCode_ = key.code;
    heldPage_ = 0;
    return false;
}

void KeyPlaces::Enter(const Key& key, Place window, Place page) {
    code_ = key.code;
    codeWindow_ = window;
    box_ = 0;
    if (key.stroke != Stroke::Held) heldPage_ = page;
}

void KeyPlaces::EnterBox(const Key& key, Place box) {
    Enter(key, box, box);
    box_ = box;
}

// What is being typed goes nowhere, until there was such a pause.
void KeyPlaces::CutStroke(int gap) {
    pause_ = plat::AwaitedPause(last_.time, gap);
    cutCode_ = last_.code;
    heldPage_ = 0;
}

void KeyPlaces::OnOpened(bool isUnasked, plat::InputTime now) {
    openings_++;
    notice_ = isUnasked ? plat::gapInTyping : 0;
    CutStroke(std::max(notice_, plat::gapInCode));
    tapsFrom_ = now.heard + notice_;
    tapped_ = 0;
}

void KeyPlaces::OnSeen(plat::InputTime now) {
    if (!notice_) return;
    pause_ = plat::AwaitedPause(now, notice_);
    tapsFrom_ = now.heard + notice_;
}

// The key that has answered a box may be the first letter of a code. A dialog's code ends by itself. Who
// types by hand goes on with what the dialog has interrupted, but the next code is a new one.
void KeyPlaces::OnClosed(bool isUnasked, plat::InputTime now) {
    const bool isCut = IsTyping(now) && (isUnasked || box_ || IsDropping());
    pause_ = {};
    const bool isByHand = last_.stroke != Stroke::Letter;
    if (isCut) CutStroke(isUnasked && isByHand ? plat::gapInTyping : plat::gapInCode);
    tapsFrom_ = now.heard;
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

bool KeyPlaces::AdmitsTap(Place box, bool isSecond, plat::InputTime now) {
    if (isSecond) return box == tapped_;
    if (box && now.heard < tapsFrom_) return false;
    tapped_ = box;
    return true;
}
