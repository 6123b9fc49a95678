// New lines end as the text's first one does; ends that are mixed already stay.
#pragma once

#include "designer/editor/pane/sci_view.h"

#include <string>

void AdoptFirstLineEnd(SciView& pane); // CR LF when the text has none
std::string WithLineEndsOf(const SciView& pane, std::string_view text);
