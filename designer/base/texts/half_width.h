// Numbers and names that were typed while the input method was on.
#pragma once

#include "platform/ui/services/letter_forms.h"

#include <QString>

inline QString AsHalfWidth(const QString& text) {
    return QString::fromStdU16String(plat::InForm(text.toStdU16String(), plat::LetterForm::HalfWidth));
}
