#include "engine/text/odd_characters.h"

#include "platform/base/text/ascii.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

// Half-width katakana that only follow certain others.
struct Followers {
    std::string_view kana, before;
};
constexpr Followers followers[] = {
    {"\xDE", "\xB3\xB6\xB7\xB8\xB9\xBA\xBB\xBC\xBD\xBE\xBF\xC0\xC1\xC2\xC3\xC4\xCA\xCB\xCC\xCD\xCE"}, // ﾞ
    {"\xDF", "\xCA\xCB\xCC\xCD\xCE"},                                                                 // ﾟ
    {"\xAC\xAD\xAE", "\xB7\xBC\xC1\xC3\xC6\xCB\xCC\xD0\xD8\xDE\xDF"}, // ｬｭｮ
    {"\xA7\xA8\xA9\xAA\xAB", "\xB3\xB8\xBC\xC1\xC2\xC3\xC4\xCC\xDE"}, // ｧｨｩｪｫ
    {"\xA1\xA2\xA3\xA4", ""}, // ｡｢｣､ are the first bytes of signs and hiragana in EUC-JP
};

constexpr bool IsHalfWidthKana(unsigned char byte) {
    return byte >= 0xA1 && byte <= 0xDF;
}

bool CanFollow(char kana, unsigned char before) {
    constexpr std::string_view behindAny = "\xA5\xA6\xAF\xB0"; // ･ｦｯｰ
    if (behindAny.find(kana) != behindAny.npos) return IsHalfWidthKana(before);
    for (const Followers& each : followers)
        if (each.kana.find(kana) != each.kana.npos)
            return each.before.find(static_cast<char>(before)) != each.before.npos;
    return true;
}

struct CodeRange {
    char32_t begin, end;
};
// Scripts of few people or of former days, Braille, and kanji that only the largest dictionaries have.
constexpr CodeRange unused[] = {{0x1380, 0x1780}, {0x1800, 0x1D00}, {0x2800, 0x2900},
                                {0x2B80, 0x3000}, {0x3400, 0x4E00}, {0xA000, 0xAC00}};

// 莉子, 莉奈, 莉乃, 莉恵, 莉英, 迪子, 迪夫 and 笙子.
constexpr std::string_view names[] = {"从q", "仓x", "仔T", "仌b", "仉p", "猎q", "猕v", "♎q"};

// Where the alphabets begin whose letters have two bytes in UTF-8, from Latin to those behind Arabic.
constexpr char32_t alphabets[] = {0xC0, 0x250, 0x370, 0x400, 0x530, 0x590, 0x600, 0x700, 0x800};

// Zero for all other characters.
char32_t AlphabetOf(char32_t code) {
    if (code < alphabets[0] || code >= std::end(alphabets)[-1]) return 0;
    return std::ranges::upper_bound(alphabets, code)[-1];
}

bool IsUnused(char32_t code) {
    return std::ranges::any_of(unused,
                               [&](CodeRange range) { return code >= range.begin && code < range.end; });
}

// Rare kanji and the radicals that are copied from printed pages stand beside everyday ones: 係㗎, ⼈間.
bool CanStandBesideUnused(char32_t code) {
    return IsUnused(code) || (code >= 0x4E00 && code < 0xA000);
}

// Words of kana and kanji that code page 932 has. A letter behind them can be half a kanji: 慎h is 諷刺.
bool IsEverydayJapanese(std::string_view utf8) {
    constexpr char32_t firstOfJapanese = 0x2000;
    bool hasJapanese = false;
    for (size_t at = 0; at < utf8.size();) {
        const plat::Utf8Character character = plat::Utf8At(utf8, at);
        const std::string_view letter = utf8.substr(at, character.length);
        at += character.length;
        if (character.code < 0x80) continue;
        const bool isHalf = at < utf8.size() && plat::IsLetter(static_cast<unsigned char>(utf8[at]));
        if (isHalf || !plat::ToNarrowExact(plat::WideFromUtf8(letter))) return false;
        hasJapanese |= character.code >= firstOfJapanese;
    }
    return hasJapanese;
}

// Whether all that is not ASCII can be half-width katakana, and in UTF-8 no everyday letter such as é, whose
// first byte is C2 or C3.
bool CanBeKana(std::string_view bytes) {
    return std::ranges::all_of(bytes, [](unsigned char byte) {
        return byte < 0x80 || (IsHalfWidthKana(byte) && byte != 0xC2 && byte != 0xC3);
    });
}

// Nobody says ﾐｺﾐｳ for кг. A letter twice can be a word such as ﾐｼﾐｼ.
bool HasCyrillicWord(std::string_view utf8) {
    constexpr char lead = '\xD0', firstSmall = '\xB0';
    for (size_t at = 0; at + 3 < utf8.size(); ++at)
        if (utf8[at] == lead && utf8[at + 2] == lead && utf8[at + 3] >= firstSmall &&
            utf8[at + 1] != utf8[at + 3])
            return true;
    return false;
}

} // namespace

size_t CountOddCharacters(std::string_view narrow, size_t enough) {
    size_t odd = 0;
    unsigned char before = 0; // the last byte of half-width katakana, 0xFF behind another character
    for (size_t at = 0, length; at < narrow.size() && odd < enough; at += length) {
        length = plat::CharLength(narrow, at);
        const auto byte = static_cast<unsigned char>(narrow[at]);
        if (length == 2) {
            odd += IsHalfWidthKana(before) || plat::FromNarrow(narrow.substr(at, 2)) == u"\xFFFD";
            before = 0xFF;
        } else if (byte >= 0x80) {
            odd += !IsHalfWidthKana(byte) || before == 0xFF || !CanFollow(narrow[at], before);
            before = byte;
        } else {
            const bool isLetter = plat::IsLetter(byte);
            odd += isLetter && IsHalfWidthKana(before);
            before = isLetter ? 0xFF : 0;
        }
    }
    return odd;
}

bool HasOddWord(std::string_view utf8) {
    char32_t before = 0;
    for (size_t at = 0; at < utf8.size();) {
        const plat::Utf8Character character = plat::Utf8At(utf8, at);
        at += character.length;
        const char32_t code = character.code, alphabet = AlphabetOf(code), other = AlphabetOf(before);
        const bool isAlone =
            !CanStandBesideUnused(before) && !CanStandBesideUnused(plat::Utf8At(utf8, at).code);
        if ((IsUnused(code) && isAlone) || (alphabet && other && alphabet != other)) return true;
        before = code;
    }
    return std::ranges::any_of(names, [&](std::string_view name) { return utf8.find(name) != utf8.npos; });
}

bool HoldsWordsOfKana(std::string_view bytes) {
    return CanBeKana(bytes) && CountOddCharacters(bytes, 1) == 0 && !HasCyrillicWord(bytes);
}

bool IsRatherUtf8(std::string_view bytes) {
    return plat::IsValidUtf8(bytes) && !CanBeKana(bytes) &&
           (CountOddCharacters(bytes, 1) > 0 || IsEverydayJapanese(bytes));
}
