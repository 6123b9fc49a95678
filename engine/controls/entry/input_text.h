// Which characters a field admits, and what is left of a text that is put into one.
#pragma once

#include "platform/base/text/ascii.h"
#include "platform/base/types.h"

namespace CharClass { // InputMode is a union of these
enum : int {
    Digit = 1,
    Letter = 2,
    Symbol = 4,
    Katakana = 8,
    WideDigit = 16,
    WideLetter = 32,
    WideSymbol = 64,
    WideKatakana = 128,
    Hiragana = 256,
    Kanji = 512,
    AnyKey = Digit | Letter | Symbol,
    AnyWide = 0x3F0,
    Control = -1, // the blank too: every mode admits them
};
}

int GetCharClass(char16_t character);
bool IsCharAllowed(char16_t character, int classes); // no classes: all

namespace InputFlag {
enum : int {
    LineBreaks = 1, // each becomes a blank
    Tabs = 2,       // the same
    DropBlanks = 4,
    SingleLine = LineBreaks | Tabs,
};
}

// At most `budget` characters (0: no limit) of the allowed classes.
plat::Text NormalizeInputText(plat::TextView text, int budget, int classes, int flags);

// Every line end becomes CR LF, and a lone CR what is given for it.
plat::Text WithLineEnds(plat::TextView text, plat::TextView forLoneCr);
std::string WithLineEnds(std::string_view narrow, std::string_view forLoneCr);

using plat::IsDigit;
using plat::IsLetter;
constexpr char16_t ToUpper(char16_t character) {
    return IsLetter(character) ? static_cast<char16_t>(character & ~0x20) : character;
}
constexpr char16_t ToLower(char16_t character) {
    return IsLetter(character) ? static_cast<char16_t>(character | 0x20) : character;
}
