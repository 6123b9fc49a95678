// Indents a line when it is begun, and when a block opens or closes on it.
#pragma once

#include "designer/editor/pane/sci_view.h"
#include "designer/editor/styles/language.h"

void IndentAfterTyping(SciView& pane, const Language& language, int typed);
