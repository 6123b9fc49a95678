#include "platform/ui/window/rhythm.h"

#include "platform/ui/window/input.h"

#include <chrono>
#include <utility>

namespace plat {

namespace {

int64_t testTime = 0;

} // namespace

void SetTestTime(int64_t milliseconds) {
    testTime = milliseconds;
}

InputTime InputTime::Now(uint64_t stamp) {
    using namespace std::chrono;
    const auto time = duration_cast<milliseconds>(steady_clock::now().time_since_epoch());
    return {stamp, testTime ? testTime : time.count()};
}

// The desktop's clock is this program's, unless they run on two machines.
InputTime InputTime::Made(uint64_t stamp) {
    constexpr int64_t longestDelay = 60'000;
    InputTime time = Now(stamp);
    const auto late = static_cast<int32_t>(time.heard - static_cast<int64_t>(stamp));
    if (stamp && late > 0 && late < longestDelay) time.heard -= late;
    return time;
}

// Negative for a key that was on its way already at a moment without a stamp. The desktop's stamps have 32
// bits and begin anew after 49 days: how often they have done so is what this program's clock tells.
int64_t InputTime::MillisecondsAfter(const InputTime& earlier) const {
    const int64_t apart = heard - earlier.heard;
    if (!stamp || !earlier.stamp) return apart;
    return apart + static_cast<int32_t>(stamp - earlier.stamp - static_cast<uint64_t>(apart));
}

// A held key goes up and down again in the same moment, but so does the "00" of a reader, and Qt's word for
// it is not to be relied on. What tells them apart is how long the key was down before. An input method takes
// the stamps away, and lets some time pass.
Stroke Rhythm::OnPress(int virtualKey, InputTime now, bool isRepeat) {
    constexpr int shortestHold = 180;
    const int sameMoment = now.stamp ? 1 : 50;
    const bool isClose = SinceLast(now) <= gapInCode;
    if (virtualKey >= VK_SHIFT && virtualKey <= VK_MENU) return isClose ? Stroke::Letter : Stroke::Key;
    const bool isSameKey = std::exchange(key_, virtualKey) == virtualKey;
    const bool isAtOnce = isRepeat || now.MillisecondsAfter(release_) <= sameMoment;
    isHeld_ = isSameKey && isAtOnce && (isHeld_ || now.MillisecondsAfter(press_) >= shortestHold);
    press_ = now;
    last_ = now;
    if (isHeld_) return isOpen_ = false, Stroke::Held;
    isSingle_ = !isClose || !isOpen_;
    if (isSingle_) code_++;
    isOpen_ = !EndsCode(virtualKey);
    return isClose ? Stroke::Letter : Stroke::Key;
}

Stroke Rhythm::OnWord(InputTime now) {
    last_ = now;
    key_ = 0;
    isOpen_ = false;
    code_++;
    return Stroke::Word;
}

bool OnlyPresses(int virtualKey) {
    return virtualKey == VK_RETURN || virtualKey == VK_ESCAPE ||
           (virtualKey >= VK_F1 && virtualKey <= VK_F24);
}

bool EndsCode(int virtualKey) {
    return OnlyPresses(virtualKey) || virtualKey == VK_TAB ||
           (virtualKey >= VK_PRIOR && virtualKey <= VK_DELETE);
}

Rhythm& KeyboardRhythm() {
    static Rhythm rhythm;
    return rhythm;
}

bool AwaitedPause::Drops(InputTime now) {
    const int64_t pause = now.MillisecondsAfter(last_);
    if (pause > gap_) gap_ = 0;
    if (pause > 0) last_ = now; // else it was on its way already
    return gap_ != 0;
}

} // namespace plat
