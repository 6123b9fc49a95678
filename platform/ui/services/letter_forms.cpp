#include "platform/ui/services/letter_forms.h"

#include "platform/ui/services/ime.h"
#include "platform/ui/window/qt_text.h"

#include <QString>
#include <algorithm>

namespace plat {

namespace {

constexpr char16_t firstHalfKana = 0xFF61, firstSound = 0xFF66, lastHalfKana = 0xFF9F;
constexpr char16_t voiced = 0xFF9E, semiVoiced = 0xFF9F;
constexpr char16_t toFullWidth = u'！' - u'!', toKatakana = u'ア' - u'あ';

// What the keys of these signs give while Japanese is typed.
constexpr TextView typedSigns = u"　−〜～”“’‘￥", signs = u" -~~\"\"''\\";

bool IsOneOf(char16_t character, TextView set) {
    return set.find(character) != set.npos;
}

bool IsWithin(char16_t character, char16_t first, char16_t last) {
    return character >= first && character <= last;
}

Text Normalized(TextView letter, QString::NormalizationForm form) {
    return ToQString(letter).normalized(form).toStdU16String();
}

Text FullWidthOf(TextView letter) {
    const char16_t first = letter[0];
    if (first == u' ') return u"　";
    if (IsWithin(first, u'!', u'~')) return {static_cast<char16_t>(first + toFullWidth)};
    if (first == voiced) return u"゛";
    if (first == semiVoiced) return u"゜";
    if (IsWithin(first, firstHalfKana, lastHalfKana))
        return Normalized(letter, QString::NormalizationForm_KC);
    const bool isKana =
        IsWithin(first, 0x3041, 0x3096) || IsWithin(first, 0x309B, 0x309E) || IsWithin(first, 0x30A1, 0x30FE);
    const bool isSign = IsOneOf(first, u"。、「」") || IsOneOf(first, typedSigns);
    return isKana || isSign || IsWithin(first, u'！', u'～') ? Text(letter) : Text();
}

Text KatakanaOf(TextView letter) {
    Text full = FullWidthOf(letter);
    if (!full.empty() && (IsWithin(full[0], 0x3041, 0x3096) || IsWithin(full[0], 0x309D, 0x309E)))
        full[0] += toKatakana;
    return full;
}

Text HiraganaOf(TextView letter) {
    Text full = FullWidthOf(letter);
    if (!full.empty() && (IsWithin(full[0], 0x30A1, 0x30F6) || IsWithin(full[0], 0x30FD, 0x30FE)))
        full[0] -= toKatakana;
    return full;
}

// The half-width katakana of one that has no mark, or the mark itself.
char16_t HalfKanaOf(char16_t part) {
    constexpr char16_t joinedVoiced = 0x3099, joinedSemiVoiced = 0x309A;
    static const Text fullForms = [] {
        Text forms;
        for (char16_t half = firstHalfKana; half < voiced; ++half)
            forms += Normalized(TextView(&half, 1), QString::NormalizationForm_KC);
        return forms;
    }();
    if (part == u'゛' || part == joinedVoiced) return voiced;
    if (part == u'゜' || part == joinedSemiVoiced) return semiVoiced;
    const size_t found = fullForms.find(part);
    return found == fullForms.npos ? u'\0' : static_cast<char16_t>(firstHalfKana + found);
}

Text HalfWidthOf(TextView letter) {
    const char16_t first = letter[0];
    if (IsWithin(first, u' ', u'~') || IsWithin(first, firstHalfKana, lastHalfKana)) return Text(letter);
    if (const size_t sign = typedSigns.find(first); sign != typedSigns.npos) return {signs[sign]};
    if (IsWithin(first, u'！', u'～')) return {static_cast<char16_t>(first - toFullWidth)};
    Text half;
    for (const char16_t part : Normalized(KatakanaOf(letter), QString::NormalizationForm_D)) {
        half += HalfKanaOf(part);
        if (half.back() == u'\0') return {};
    }
    return half;
}

bool IsPrintableAscii(char16_t character) {
    return IsWithin(character, u' ', u'~');
}

Text FormOfMode(TextView letter, int mode) {
    const Text half = HalfWidthOf(letter);
    const bool isLetter = half.size() == 1 && IsPrintableAscii(half[0]);
    if (mode & IME_HALF_LETTERS) return isLetter ? half : Text();
    if (mode & IME_HALF_KATAKANA) return half;
    if (mode & IME_FULL_LETTERS) return isLetter ? FullWidthOf(letter) : Text();
    return KatakanaOf(letter);
}

} // namespace

TextView FirstLetter(TextView text) {
    if (text.size() < 2) return text;
    const bool isPair = QChar::isHighSurrogate(text[0]) && QChar::isLowSurrogate(text[1]);
    const bool hasMark = IsWithin(text[0], firstSound, voiced - 1) && IsWithin(text[1], voiced, semiVoiced) &&
                         Normalized(text.substr(0, 2), QString::NormalizationForm_KC).size() == 1;
    return text.substr(0, isPair || hasMark ? 2 : 1);
}

Text FormOf(TextView letter, LetterForm form) {
    switch (form) {
    case LetterForm::HalfWidth: return HalfWidthOf(letter);
    case LetterForm::FullWidth: return FullWidthOf(letter);
    case LetterForm::Katakana: return KatakanaOf(letter);
    case LetterForm::Hiragana: return HiraganaOf(letter);
    }
    return {};
}

Text InForm(TextView text, LetterForm form) {
    Text result;
    for (; !text.empty(); text.remove_prefix(FirstLetter(text).size())) {
        const Text turned = FormOf(FirstLetter(text), form);
        result += turned.empty() ? Text(FirstLetter(text)) : turned;
    }
    return result;
}

Text InImeMode(TextView text, int mode) {
    if (!(mode & (IME_HALF_LETTERS | IME_HALF_KATAKANA | IME_FULL_LETTERS | IME_FULL_KATAKANA)))
        return Text(text);
    Text result;
    for (TextView rest = text; !rest.empty(); rest.remove_prefix(FirstLetter(rest).size())) {
        const Text turned = FormOfMode(FirstLetter(rest), mode);
        if (turned.empty()) return Text(text);
        result += turned;
    }
    return result;
}

} // namespace plat
