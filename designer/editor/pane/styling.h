// Runs one of our own lexers where the component asks for styles.
#pragma once

#include "designer/editor/pane/sci_view.h"
#include "designer/editor/styles/lexer.h"

// From the line of the first byte without a style to the end of the position's line.
void StyleWith(const Lexer& lexer, SciView& pane, int position);
