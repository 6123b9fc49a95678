#include "device/shell/late_keys.h"

#include "device/shell/script_activity.h"
#include "platform/ui/window/input_guard.h"

#include <algorithm>

using plat::Input, plat::InputTime;

// The rest of a code goes on as it has begun.
void LateKeys::OnKey(const Input& key, Handler handler) {
    if (key.stroke != plat::Stroke::Letter) now_ = handler;
    const Key last = std::exchange(last_, {key.code, key.number, now_, {key.stamp, key.heard.heard}});
    if (!now_) return;
    if (!keys_.empty() && keys_.back().code == key.code) {
        keys_.back().isCode = true;
        return;
    }
    keys_.push_back(last_);
    if (last_.time.MillisecondsAfter(last.time) <= ScriptActivity::patience.count())
        keys_.back().previous = last.code;
}

// Those that no key can follow closely any more are forgotten.
bool LateKeys::OnTap(const Tap& tap) {
    if (!plat::AreKeysWaiting())
        std::erase_if(taps_, [&](const Tap& each) {
            return each.handler != tap.handler && tap.time.MillisecondsAfter(each.time) > plat::gapInTyping;
        });
    // Window managers hold a tap back, and the next key can overtake it.
    const auto next =
        std::ranges::find_if(keys_, [&](const Key& key) { return key.time.MillisecondsAfter(tap.time) > 0; });
    const bool waits = tap.spot.item && next == keys_.end();
    (waits ? waitingTaps_ : taps_).push_back(tap);
    if (next != keys_.end()) taps_.back().number = next->number;
    return waits;
}

LateKeys::Key* LateKeys::Find(uint64_t code) {
    while (!keys_.empty() && keys_.front().code < code) keys_.pop_front();
    return keys_.empty() || keys_.front().code != code ? nullptr : &keys_.front();
}

std::optional<LateKeys::Tap> LateKeys::TakeTap(uint64_t nextNumber) {
    if (taps_.empty() || taps_.front().number > nextNumber) return {};
    const Tap tap = taps_.front();
    taps_.pop_front();
    return tap;
}

std::optional<LateKeys::Tap> LateKeys::TakeWaitingTap(uint64_t number) {
    while (!waitingTaps_.empty() && waitingTaps_.front().number < number) waitingTaps_.pop_front();
    if (waitingTaps_.empty() || waitingTaps_.front().number > number) return {};
    const Tap tap = waitingTaps_.front();
    waitingTaps_.pop_front();
    return tap;
}

void LateKeys::Refuse(InputTime time, Handler handler) {
    refusedIn_ = handler;
    pause_ = plat::AwaitedPause(time);
}

// Who types on by hand makes no pause. A reader's code is dropped whole, but the next one was not meant for
// what nobody has waited to see.
bool LateKeys::IsRefused(InputTime time, uint64_t code, const Key* late) {
    if (code == refusedCode_) return pause_ = pauseBeforeCode_, true;
    pauseBeforeCode_ = pause_;
    const bool isRefused = (late && late->handler == refusedIn_) || pause_.Drops(time);
    if (!isRefused) return false;
    refusedCode_ = code;
    pause_ = plat::AwaitedPause(time);
    return true;
}

bool LateKeys::HasTapsIn(Handler handler) const {
    return std::ranges::count(taps_, handler, &Tap::handler) > 0 ||
           std::ranges::count(waitingTaps_, handler, &Tap::handler) > 0;
}

void LateKeys::OnKeysDropped() {
    keys_.clear();
    taps_.clear();
}

void LateKeys::OnDropped() {
    OnKeysDropped();
    waitingTaps_.clear();
}
