// What the times of keys say about who types: a person, a bar-code reader, an input method, or a key that is
// held. It knows no windows, and asks no clock.
#pragma once

#include <algorithm>
#include <cstdint>

namespace plat {

// The desktop's stamp says when it was, where there is one: a program may hear of a key late.
struct InputTime {
    uint64_t stamp = 0; // the desktop's milliseconds; 0: none
    int64_t heard = 0;  // the program's

    static InputTime Now(uint64_t stamp = 0);
    static InputTime Made(uint64_t stamp); // and not heard now, as a busy program hears late
    int64_t MillisecondsAfter(const InputTime& earlier) const;
};

void SetTestTime(int64_t milliseconds); // what InputTime::Now says; 0: the clock's

constexpr int gapInCode = 50, gapInTyping = 400; // milliseconds between keys, at most

enum class Stroke {
    Key,    // a new one: a person's, or the first letter of a code
    Letter, // the next one of a code, its Enter included
    Held,   // a key that is still down repeats itself
    Word,   // of an input method
};

class Rhythm {
public:
    // Whether the key repeats itself is what the desktop believes. Shift and its like only lead to a letter.
    Stroke OnPress(int virtualKey, InputTime now, bool isRepeat = false);
    Stroke OnWord(InputTime now);
    void OnRelease(int virtualKey, InputTime now) {
        if (virtualKey == key_) release_ = now; // Shift goes up between two equal letters
    }

    int64_t SinceLast(InputTime now) const { return now.MillisecondsAfter(last_); }
    // Codes end with Enter, Tab, a key without a letter or a pause; a single key is one, too.
    uint64_t Code() const { return code_; }
    // One that has lost a letter is dropped whole, and so is what came before it and still waits.
    void Drop(uint64_t code) { dropped_ = std::max(dropped_, code); }
    bool IsDropped(uint64_t code) const { return code <= dropped_; }
    bool IsSingleKey() const { return isSingle_; } // so far
    bool IsCodeOpen(InputTime now, int gap = gapInCode) const { return isOpen_ && SinceLast(now) <= gap; }

private:
    InputTime last_, press_, release_;
    int key_ = 0;
    uint64_t code_ = 0, dropped_ = 0;
    bool isHeld_ = false, isOpen_ = false, isSingle_ = true;
};

bool OnlyPresses(int virtualKey); // Enter, Escape or a function key: once, however long it is held
// No letter of the same code follows Enter, Tab or a key without a letter.
bool EndsCode(int virtualKey);

Rhythm& KeyboardRhythm(); // of the keys that come to this program

// Drops what comes until there was a pause. So a question is not answered by what was meant for something
// else:
//     if (pause.Drops(InputTime::Now(event.timestamp()))) return true; // for each key and tap
class AwaitedPause {
public:
    AwaitedPause() = default; // none is awaited
    explicit AwaitedPause(InputTime last, int gap = gapInTyping) : last_(last), gap_(gap) {}

    bool Drops(InputTime now);
    bool IsOver() const { return gap_ == 0; }

private:
    InputTime last_;
    int gap_ = 0;
};

} // namespace plat
