#include "device/shell/key_places.h"

using plat::Stroke;

bool KeyPlaces::Admits(const Key& key) {
    if (key.stroke == Stroke::Held) return heldPage_ != 0;
    lastKey_ = key.time;
    lastCode_ = key.code;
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

void KeyPlaces::OnOpened(bool isUnasked, plat::InputTime now) {
    openings_++;
    cutCode_ = lastCode_;
    pause_ = plat::AwaitedPause(lastKey_, isUnasked ? plat::gapInTyping : plat::gapInCode);
    tapsFrom_ = now;
    tapsFrom_.heard += isUnasked ? plat::gapInTyping : 0;
    heldPage_ = tapped_ = 0;
    isUnasked_ = isUnasked;
}

void KeyPlaces::OnSeen(plat::InputTime now) {
    if (!isUnasked_) return;
    pause_ = plat::AwaitedPause(now);
    tapsFrom_ = now;
    tapsFrom_.heard += plat::gapInTyping;
}

// The key that has answered a box may be the first letter of a code. A dialog's code ends by itself.
void KeyPlaces::OnClosed(bool wasBox, plat::InputTime now) {
    const bool isRecent = now.MillisecondsAfter(lastKey_) <= plat::gapInTyping;
    const bool isCut = isRecent && ((wasBox && box_) || IsDropping());
    pause_ = isCut ? plat::AwaitedPause(lastKey_, plat::gapInCode) : plat::AwaitedPause();
    if (isCut) cutCode_ = lastCode_;
    tapsFrom_ = now;
    heldPage_ = box_ = 0;
}

void KeyPlaces::OnReplaced(plat::InputTime now) {
    const bool isRecent = now.MillisecondsAfter(lastKey_) <= plat::gapInTyping;
    pause_ = isRecent ? plat::AwaitedPause(lastKey_, plat::gapInCode) : plat::AwaitedPause();
    cutCode_ = lastCode_;
    heldPage_ = box_ = 0;
}

void KeyPlaces::OnTakenAway() {
    pause_ = plat::AwaitedPause(lastKey_);
    cutCode_ = lastCode_;
    heldPage_ = 0;
}

bool KeyPlaces::AdmitsTap(Place box, bool isSecond, plat::InputTime now) {
    if (isSecond) return box == tapped_;
    if (box && now.heard < tapsFrom_.heard) return false;
    tapped_ = box;
    return true;
}
