// Finds the definitions of a script. It never fails: what has no known form is passed over.
#pragma once

#include "designer/script/text/definition.h"

#include <deque>

class OzrClassManager;

// The first one is the script itself. They point into the text and at each other.
std::deque<Definition> ParseDefinitions(std::string_view text, const OzrClassManager& classes);
