#include "device/shell/interruption.h"

#include "platform/ui/window/input.h"

using plat::Input, plat::InputTime;

void Interruption::OnOpened(bool isAwaited) {
    OnClosed(0);
    isAwaited_ = isAwaited;
    if (!isAwaited) OnUnseen();
    plat::Rhythm& rhythm = plat::KeyboardRhythm(); // a busy machine hears late of the next letter
    if (rhythm.IsCodeOpen(InputTime::Now(), plat::gapInTyping)) rhythm.Drop(rhythm.Code());
}

void Interruption::OnClosed(uint64_t code) {
    isAwaited_ = true;
    pause_ = {};
    plat::KeyboardRhythm().Drop(code);
}

bool Interruption::DropsKey(const Input& key) {
    last_ = InputTime::Made(key.stamp);
    if (key.stroke == plat::Stroke::Held) return plat::OnlyPresses(key.virtualKey);
    if (pause_.Drops(last_)) plat::KeyboardRhythm().Drop(key.code);
    return plat::KeyboardRhythm().IsDropped(key.code);
}
