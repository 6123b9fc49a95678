// All borders and all placements of picture and caption on one sheet, to be looked at.
#pragma once

#include <string>

bool WriteBorderSheet(const std::string& file); // a picture, of the kind that its ending names
