// The top-level window around a dialog's content: a caption and a close box, the desktop's or its own.
#pragma once

#include "platform/ui/services/system.h"
#include "platform/ui/window/window.h"

// Of a frame that draws itself: how much it grows with the screen, in ten-thousandths. 0: it is the
// desktop's.
using DialogFrameScale = int;
plat::FrameEdges DialogFrameEdges(DialogFrameScale scale);

// The function hears the close box; the window stays. It is made hidden, at that place on the screen.
plat::HWND CreateDialogFrame(plat::HWND owner, const plat::RECT& place, DialogFrameScale scale,
                             std::function<void()> onClose);

plat::RECT DialogFrameInside(plat::HWND frame); // the room for the content, in its client area
