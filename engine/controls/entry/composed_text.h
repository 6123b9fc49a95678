// What fields and cells have to do with an input method: whether they want one, and what they take of its
// text.
#pragma once

#include "engine/core/value/ozr_data.h"
#include "platform/base/types.h"

// The IMEMode that holds for a value: none is open where only digits, letters and signs fit, as keys give
// them, unless it names an on-screen keyboard.
int ImeModeFor(int imeMode, OzrDataType valueType, int inputMode);

// A character that InputMode refuses becomes the first of its forms that it admits.
plat::Text FitComposedText(plat::TextView text, OzrDataType valueType, int inputMode);
