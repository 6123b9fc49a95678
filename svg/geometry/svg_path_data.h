// The grammar of the attribute "d".
#pragma once

#include "svg/geometry/svg_path.h"

// Writes the letters of repeated commands in, as far as it understands the text.
std::string NormalizePathData(std::string_view data);

// Unknown letters are passed over, missing numbers are 0. `unit` is a user's unit in pixels.
void ParsePathData(std::string_view data, SvgPoint unit, SvgPath& path);
