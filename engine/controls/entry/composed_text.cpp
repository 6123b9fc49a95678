#include "engine/controls/entry/composed_text.h"

#include "engine/controls/entry/input_text.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/services/letter_forms.h"

#include <algorithm>

namespace {

constexpr int keyClasses = CharClass::Digit | CharClass::Letter | CharClass::Symbol;

int ClassesFor(OzrDataType valueType, int inputMode) {
    using enum OzrDataType;
    const bool isNumeric =
        valueType == Integer || valueType == Number || valueType == Fixed || valueType == Date;
    return isNumeric ? (inputMode & keyClasses ? inputMode & keyClasses : keyClasses) : inputMode;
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

} // namespace

int ImeModeFor(int imeMode, OzrDataType valueType, int inputMode) {
    constexpr int inputMethod = 0xFFFF, panels = 0x0FFF0000;
    const int classes = ClassesFor(valueType, inputMode);
    if (classes && !(classes & ~keyClasses) && !(imeMode & panels))
        return (imeMode & ~inputMethod) | plat::IME_CLOSE;
    return imeMode & inputMethod ? imeMode : imeMode | plat::IME_OPEN;
}

plat::Text FitComposedText(plat::TextView text, OzrDataType valueType, int inputMode) {
    const int classes = ClassesFor(valueType, inputMode);
    plat::Text fitted;
    for (; !text.empty(); text.remove_prefix(plat::FirstLetter(text).size()))
        fitted += Fitted(plat::FirstLetter(text), classes);
    return fitted;
}
