#include "engine/controls/entry/input_text.h"

namespace {

struct ClassRange {
    char16_t first, last;
    int charClass;
};

// The first row that holds a character counts.
constexpr ClassRange classRanges[] = {
    {0x0000, 0x0020, CharClass::Control},
    {u'0', u'9', CharClass::Digit},
    {u'A', u'Z', CharClass::Letter},
    {u'a', u'z', CharClass::Letter},
    {0x0021, 0x00FE, CharClass::Symbol},
    {0xF8F0, 0xF8F0, CharClass::Symbol},
    {0xFF61, 0xFF65, CharClass::Symbol},
    {0xFF66, 0xFF9F, CharClass::Katakana},
    {0xFF10, 0xFF19, CharClass::WideDigit},
    {0xFF21, 0xFF3A, CharClass::WideLetter},
    {0xFF41, 0xFF5A, CharClass::WideLetter},
    {0x30FB, 0x30FB, CharClass::WideSymbol},
    {0x30A1, 0x30FF, CharClass::WideKatakana},
    {0x31F0, 0x31FF, CharClass::WideKatakana},
    {0x3041, 0x3096, CharClass::Hiragana},
    {0x3099, 0x309F, CharClass::Hiragana},
    {0x4E00, 0xABFF, CharClass::Kanji},
    {0xF900, 0xFAFF, CharClass::Kanji},
    {0xE000, 0xF8FF, CharClass::Kanji | CharClass::WideSymbol},
};

constexpr char16_t wideBlank = 0x3000;

// CR LF is one character, and so are the two halves of a rare one.
plat::TextView FirstCharacter(plat::TextView text) {
    const bool isPair = text.starts_with(u"\r\n") || (text[0] >= 0xD800 && text[0] < 0xDC00);
    return text.substr(0, isPair ? 2 : 1);
}

plat::TextView Admitted(plat::TextView character, int classes, int flags) {
    const char16_t first = character[0];
    const bool isReplaced = ((first == u'\r' || first == u'\n') && flags & InputFlag::LineBreaks) ||
                            (first == u'\t' && flags & InputFlag::Tabs);
    if (isReplaced) return u" ";
    if (first == u' ' && flags & InputFlag::DropBlanks) return {};
    return IsCharAllowed(first, classes) ? character : plat::TextView();
}

template <class Unit>
std::basic_string<Unit> MendLineEnds(std::basic_string_view<Unit> text,
                                     std::basic_string_view<Unit> forLoneCr) {
    std::basic_string<Unit> result;
    for (size_t at = 0; at < text.size(); at++) {
        const bool endsLine = text[at] == '\n',
                   isLone = text[at] == '\r' && text.substr(at + 1, 1).find('\n') != 0;
        if (endsLine) result += '\r';
        if (isLone) result += forLoneCr;
        if (text[at] != '\r') result += text[at];
    }
    return result;
}

} // namespace

int GetCharClass(char16_t character) {
    for (const auto& [first, last, charClass] : classRanges)
        if (character >= first && character <= last) return charClass;
    return CharClass::WideSymbol;
}

bool IsCharAllowed(char16_t character, int classes) {
    return classes == 0 || classes & (character == wideBlank ? CharClass::AnyWide : GetCharClass(character));
}

plat::Text NormalizeInputText(plat::TextView text, int budget, int classes, int flags) {
    plat::Text result;
    while (!text.empty()) {
        const plat::TextView character = FirstCharacter(text);
        text.remove_prefix(character.size());
        const plat::TextView admitted = Admitted(character, classes, flags);
        if (budget > 0 && result.size() + admitted.size() > static_cast<size_t>(budget)) break;
        result += admitted;
    }
    return result;
}

plat::Text WithLineEnds(plat::TextView text, plat::TextView forLoneCr) {
    return MendLineEnds(text, forLoneCr);
}

// Neither of the two is ever the second byte of a character.
std::string WithLineEnds(std::string_view narrow, std::string_view forLoneCr) {
    return MendLineEnds(narrow, forLoneCr);
}
