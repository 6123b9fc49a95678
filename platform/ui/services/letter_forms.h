// The forms in which Japanese text has one and the same character.
#pragma once

#include "platform/base/types.h"

namespace plat {

enum class LetterForm { HalfWidth, FullWidth, Katakana, Hiragana };

// One character as texts have it: half-width katakana together with the sound mark behind it.
TextView FirstLetter(TextView text);

// Empty when the character has no such form, as a Kanji.
Text FormOf(TextView letter, LetterForm form);

// Each character that has the form gets it, and the others stay.
Text InForm(TextView text, LetterForm form);

// What an input method would have given in a mode of SetImeMode. A text in which one character has no such
// form stays as it is: its writer has chosen it.
Text InImeMode(TextView text, int mode);

} // namespace plat
