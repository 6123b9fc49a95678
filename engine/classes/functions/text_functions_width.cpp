// The two widths of Japanese text: printable ASCII and katakana exist as single bytes and as double-byte
// characters.
#include "engine/classes/functions/text_functions.h"
#include "platform/base/text/codepage.h"

#include <array>
#include <unordered_map>

namespace {

// From "!" on. Where no character is the same in full width, the one that looks like it.
constexpr std::u16string_view fullAscii = u"！”＃＄％＆’（）＊＋，－．／０１２３４５６７８９：；＜＝＞？＠Ａ"
                                          u"ＢＣＤＥＦＧＨＩＪＫＬＭＮＯＰＱＲＳＴＵＶＷＸＹＺ［￥］＾＿"
                                          u"‘ａｂｃｄｅｆｇｈｉｊｋｌｍｎｏｐｑｒｓｔｕｖｗｘｙｚ｛｜｝￣";
// From 0xA1 on.
constexpr std::u16string_view fullKatakana = u"。「」、・ヲァィゥェォャュョッーアイウエオカキクケコサシスセソ"
                                             u"タチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワン゛"
                                             u"゜";
// The voiced form of each of them has the next code, the semi-voiced one of the second list the next but one.
constexpr std::u16string_view voicedLetters =
    u"かきくけこさしすせそたちつてとはひふへほカキクケコサシスセソタチツテトハヒフヘホ";
constexpr std::u16string_view semiVoicedLetters = u"はひふへほハヒフヘホ";

constexpr unsigned char firstKatakana = 0xA1, voicedMark = 0xDE, semiVoicedMark = 0xDF;
constexpr char16_t hiraganaToKatakana = u'ア' - u'あ';

using Code = uint16_t; // both bytes of a character

Code CodeOf(std::string_view character) {
    return static_cast<Code>(static_cast<unsigned char>(character[0]) << 8 |
                             static_cast<unsigned char>(character[1]));
}

Code CodeOf(char16_t character) {
    return CodeOf(plat::ToNarrow({&character, 1}));
}

void Append(std::string& text, Code code) {
    text += static_cast<char>(code >> 8);
    text += static_cast<char>(code & 0xFF);
}

class WidthTables {
public:
    struct HalfForm {
        unsigned char letter = 0, mark = 0; // 0: none
    };

    static const WidthTables& Get() {
        static const WidthTables tables;
        return tables;
    }

    Code FullForm(char single) const { return full_[static_cast<unsigned char>(single)]; } // 0: none

    HalfForm FindHalfForm(Code code) const {
        const auto found = half_.find(code);
        return found == half_.end() ? HalfForm() : found->second;
    }

    // The letter with the mark, or 0.
    Code Join(Code letter, Code mark) const {
        const auto found = joined_.find(Both(letter, mark));
        return found == joined_.end() ? Code(0) : found->second;
    }

private:
    static uint32_t Both(Code letter, Code mark) { return uint32_t(letter) << 16 | mark; }

    WidthTables() {
        Pair(' ', u'　');
        for (size_t i = 0; i < fullAscii.size(); i++) Pair('!' + i, fullAscii[i]);
        for (size_t i = 0; i < fullKatakana.size(); i++) Pair(firstKatakana + i, fullKatakana[i]);
        for (const char16_t katakana : fullKatakana)
            if (katakana >= u'ァ' && katakana <= u'ン')
                half_[CodeOf(char16_t(katakana - hiraganaToKatakana))] = half_[CodeOf(katakana)];
        for (const char16_t letter : voicedLetters) Mark(CodeOf(letter), 1, voicedMark);
        for (const char16_t letter : semiVoicedLetters) Mark(CodeOf(letter), 2, semiVoicedMark);
        Mark(CodeOf(u'ウ'), static_cast<Code>(CodeOf(u'ヴ') - CodeOf(u'ウ')), voicedMark);
    }

    void Pair(size_t single, char16_t wide) {
        full_[single] = CodeOf(wide);
        half_[full_[single]] = {static_cast<unsigned char>(single), 0};
    }

    void Mark(Code letter, Code distance, unsigned char mark) {
        const auto marked = static_cast<Code>(letter + distance);
        joined_[Both(letter, full_[mark])] = marked;
        half_[marked] = {half_[letter].letter, mark};
    }

    std::array<Code, 256> full_{};
    std::unordered_map<Code, HalfForm> half_;
    std::unordered_map<uint32_t, Code> joined_; // by letter and mark
};

} // namespace

std::string FullWidthText(std::string_view text, bool joinsMarks) {
    const WidthTables& tables = WidthTables::Get();
    std::string result;
    Code last = 0; // the character that a mark would join
    for (size_t at = 0, length; at < text.size(); at += length) {
        length = plat::CharLength(text, at);
        const Code code = length == 2 ? CodeOf(text.substr(at, 2)) : tables.FullForm(text[at]);
        if (code == 0) {
            // Half a character would take along half of the wide one behind it.
            const bool isHalf = plat::IsLeadByte(static_cast<unsigned char>(text[at]));
            result += isHalf && at + 1 < text.size() ? '?' : text[at];
            last = 0;
            continue;
        }
        const Code joined = joinsMarks && length == 1 ? tables.Join(last, code) : Code(0);
        if (joined) result.resize(result.size() - 2);
        last = joined ? joined : code;
        Append(result, last);
    }
    return result;
}

std::string HalfWidthText(std::string_view text, bool splitsMarks) {
    std::string result;
    for (size_t at = 0, length; at < text.size(); at += length) {
        length = plat::CharLength(text, at);
        const std::string_view character = text.substr(at, length);
        const auto half =
            length == 2 ? WidthTables::Get().FindHalfForm(CodeOf(character)) : WidthTables::HalfForm();
        if (half.letter == 0) {
            result += character;
            continue;
        }
        result += static_cast<char>(half.letter);
        if (half.mark && splitsMarks) result += static_cast<char>(half.mark);
    }
    return result;
}
