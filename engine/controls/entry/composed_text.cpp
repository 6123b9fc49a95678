#include "engine/controls/entry/composed_text.h"

#include "engine/controls/entry/input_text.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/services/letter_forms.h"

#include <algorithm>

namespace {

int ClassesFor(OzrDataType valueType, int inputMode) {
    using enum OzrDataType;
    const bool isNumeric =
        valueType == Integer || valueType == Number || valueType == Fixed || valueType == Date;
    const int keys = inputMode & CharClass::AnyKey;
    return !isNumeric ? inputMode : keys ? keys : int(CharClass::AnyKey);
}

bool IsAllowed(plat::TextView letter, int classes) {
    return std::ranges::all_of(letter, [classes](char16_t unit) { return IsCharAllowed(unit, classes); });
}

plat::Text Fitted(plat::TextView letter, int classes) {
    using enum plat::LetterForm;
    if (IsAllowed(letter, classes)) return plat::Text(letter);
    for (const plat::LetterForm form : {HalfWidth, FullWidth, Katakana, Hiragana})
        if (const plat::Text turned = plat::FormOf(letter, form);
            !turned.empty() && IsAllowed(turned, classes))
            return turned;
    return {};
}

// A last "n" has waited for a vowel that did not come. Where no letter fits, it is the kana without one.
plat::Text WithLastKana(plat::TextView text, int classes) {
    plat::Text whole(text);
    const bool endsWithN = whole.ends_with(u'n') || whole.ends_with(u'ｎ');
    if (!endsWithN || IsAllowed(u"n", classes) || IsAllowed(u"ｎ", classes)) return whole;
    const bool isHiragana = whole.size() > 1 && GetCharClass(whole.end()[-2]) == CharClass::Hiragana;
    whole.back() = isHiragana ? u'ん' : u'ン';
    return whole;
}

} // namespace

int ImeModeFor(int imeMode, OzrDataType valueType, int inputMode) {
    constexpr int inputMethod = 0xFFFF, panels = 0x0FFF0000; // $SIP_OPEN names none
    const int classes = ClassesFor(valueType, inputMode);
    if (classes && !(classes & ~CharClass::AnyKey) && !(imeMode & panels))
        return (imeMode & ~inputMethod) | plat::IME_CLOSE;
    return imeMode & inputMethod ? imeMode : imeMode | plat::IME_OPEN;
}

plat::Text FitComposedText(plat::TextView text, OzrDataType valueType, int inputMode) {
    const int classes = ClassesFor(valueType, inputMode);
    const plat::Text whole = WithLastKana(text, classes);
    plat::Text fitted;
    for (plat::TextView rest = whole; !rest.empty(); rest.remove_prefix(plat::FirstLetter(rest).size()))
        fitted += Fitted(plat::FirstLetter(rest), classes);
    return fitted;
}
