// The brace at the caret and its partner.
#pragma once

#include "designer/editor/pane/sci_view.h"
#include "designer/editor/styles/language.h"

void HighlightBraces(SciView& pane, const Language& language);
void GoToMatchingBrace(SciView& pane, const Language& language, bool selects);
