// A picture of a window, without asking it to paint.
#pragma once

#include "platform/base/types.h"
#include "platform/ui/window/window.h"

#include <QImage>

namespace plat {

QImage Grab(HWND window); // as it was last painted, with its frame and its children

} // namespace plat
