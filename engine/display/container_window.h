// What the window of every container does: it paints its children that have no window, hands notices on to
// the controls that caused them, and colours these.
#pragma once

#include "engine/display/ozr_display_object_base.h"

// None: the message is the class procedure's.
std::optional<plat::LRESULT> HandleContainerMessage(OzrDisplayObjectBase& container, plat::UINT message,
                                                    plat::WPARAM wParam, plat::LPARAM lParam);
