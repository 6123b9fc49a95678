// A page cannot be read back. What needs the pixels behind it is printed as pictures of the whole drawing.
#pragma once

#include "platform/base/types.h"

#include <vector>

// Few rectangles that cover all boxes, none of more than about 1534 by 1534 pixels.
std::vector<plat::RECT> BuildPrintTiles(const std::vector<plat::RECT>& rasterList);
