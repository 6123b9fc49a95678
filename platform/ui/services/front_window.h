// The window that works, of whatever program, as the X server's window manager tells it.
#pragma once

class QWidget;

namespace plat {

unsigned long FrontWindow(); // 0 when it is unknown
bool IsInFront();            // one of ours, or a box of ours that has just closed
void BringToFront(unsigned long window);
// One of ours, also when it is minimized or another program has the keys. They go to the box that stands
// above it, if there is one.
void BringToFront(QWidget& window);

void HoldQtBack(); // until the desktop has followed; once, when the first host is made

} // namespace plat
