#include "device/shell/interruption.h"

#include "platform/ui/window/input.h"

using plat::Input, plat::InputTime;

void Interruption::OnOpened(bool isAwaited) {
    const InputTime now = InputTime::Now();
    isAwaited_ = isAwaited;
    opened_ = now.heard;
    plat::Rhythm& rhythm = plat::KeyboardRhythm(); // a busy machine hears late of the next letter
    if (rhythm.IsCodeOpen(now, plat::gapInTyping)) rhythm.Drop(rhythm.Code());
    pause_ = isAwaited ? plat::AwaitedPause() : plat::AwaitedPause(last_);
}

void Interruption::OnSeen() {
    if (IsAwaited()) return;
    const InputTime now = InputTime::Now();
    opened_ = now.heard;
    pause_ = plat::AwaitedPause(now);
}

void Interruption::OnClosed(uint64_t code) {
    opened_ = 0;
    plat::KeyboardRhythm().Drop(code);
    pause_ = {};
}

bool Interruption::DropsKey(const Input& key) {
    const InputTime made = InputTime::Made(key.stamp);
    last_ = made;
    if (key.stroke == plat::Stroke::Held) return plat::OnlyPresses(key.virtualKey);
    if (made.heard < opened_) pause_ = plat::AwaitedPause(made); // it was on its way already
    const bool isDropped = pause_.Drops(made) || plat::KeyboardRhythm().IsDropped(key.code);
    if (isDropped) plat::KeyboardRhythm().Drop(key.code);
    return isDropped;
}

void Interruption::OnStray(const Input& key) {
    pause_ = plat::AwaitedPause(InputTime::Made(key.stamp));
    plat::KeyboardRhythm().Drop(key.code);
}

bool Interruption::DropsTap(InputTime made) const {
    return made.heard < opened_ + (isAwaited_ ? 0 : plat::gapInTyping);
}
