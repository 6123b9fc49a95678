#include "engine/text/odd_characters.h"

#include "platform/base/text/ascii.h"
#include "platform/base/text/codepage.h"

namespace {

constexpr int rare = 1, unknown = 4;

// Half-width katakana that only follow certain others.
struct Followers {
    std::u32string_view kana, before;
};
constexpr Followers followers[] = {
    {U"ﾞ", U"ｳｶｷｸｹｺｻｼｽｾｿﾀﾁﾂﾃﾄﾊﾋﾌﾍﾎ"}, {U"ﾟ", U"ﾊﾋﾌﾍﾎ"}, {U"ｬｭｮ", U"ｷｼﾁﾃﾆﾋﾌﾐﾘﾞﾟ"},
    {U"ｧｨｩｪｫ", U"ｳｸｼﾁﾂﾃﾄﾌﾞ"},         {U"｡｢｣､･ｦ", U""},
};

bool IsHalfWidthKana(char32_t code) {
    return code >= U'｡' && code <= U'ﾟ';
}

bool CanFollow(char32_t kana, char32_t before) {
    if (kana == U'ｯ' || kana == U'ｰ') return IsHalfWidthKana(before);
    for (const Followers& each : followers)
        if (each.kana.find(kana) != each.kana.npos) return each.before.find(before) != each.before.npos;
    return true;
}

// Those of Western Europe and Greek ones also stand alone.
bool IsCommonLetter(char32_t code) {
    return plat::IsDigit(code) || plat::IsLetter(code) || (code >= 0xC0 && code < 0x0100) ||
           (code >= 0x0391 && code < 0x03CA);
}

bool IsForeignLetter(char32_t code) {
    return !IsCommonLetter(code) && ((code >= 0x0100 && code < 0x0800) || (code >= 0x1E00 && code < 0x2000));
}

bool IsSign(char32_t code) {
    return code >= 0x2000 && code < 0x2C00;
}

// Code page 932 has the everyday kanji first, and private characters behind them.
int OddnessOfKanji(std::string_view utf8) {
    const std::string narrow = plat::NarrowFromUtf8(utf8);
    if (narrow < "\x98\x9F") return narrow.size() < 2 ? unknown : 0;
    return narrow >= "\xF0" && narrow < "\xFA" ? unknown : rare;
}

bool IsWide(char32_t code) {
    return code >= 0x2E80 && !IsHalfWidthKana(code);
}

} // namespace

int CountOddCharacters(std::string_view utf8) {
    int odd = 0;
    char32_t before = 0;
    for (size_t at = 0; at < utf8.size();) {
        const plat::Utf8Character character = plat::Utf8At(utf8, at);
        const size_t begin = at;
        at += character.length;
        if (IsHalfWidthKana(character.code)) {
            const bool isAlone = IsWide(before) && IsWide(plat::Utf8At(utf8, at).code);
            odd += isAlone || !CanFollow(character.code, before) ? rare : 0;
        } else if (IsForeignLetter(character.code)) {
            while (IsForeignLetter(plat::Utf8At(utf8, at).code)) at += plat::Utf8At(utf8, at).length;
            const bool isInWord = IsCommonLetter(before) || IsCommonLetter(plat::Utf8At(utf8, at).code);
            odd += isInWord ? 0 : rare;
        } else if (character.code >= 0x80 && character.code <= 0xA0) {
            odd += rare;
        } else if (character.code >= 0x0800 && !IsSign(character.code)) {
            odd += OddnessOfKanji(utf8.substr(begin, character.length));
        }
        before = character.code;
    }
    return odd;
}
