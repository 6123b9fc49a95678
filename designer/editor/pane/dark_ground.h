// Colours that were chosen for white paper, on a dark desktop.
#pragma once

#include "designer/editor/pane/sci_view.h"

bool IsDark(const QPalette& palette);
QColor ForDarkGround(const QColor& color); // of letters
QColor AsDarkGround(const QColor& color);  // itself behind light letters

void LiftStyles(SciView& pane);             // all of them, from black on white
void ColorSelectionAndCaret(SciView& pane); // by the palette
