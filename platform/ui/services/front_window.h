// The window that works, of whatever program, as the X server's window manager tells it.
#pragma once

class QWidget;

namespace plat {

unsigned long FrontWindow(); // 0 when it is unknown
void BringToFront(unsigned long window);
// One of ours, also when it is minimized or another program has the keys. They go to the box that stands
// above it, if there is one.
void BringToFront(QWidget& window);
// For a box that is about to close: what is typed before the window manager has chosen the next window, or is
// still on its way to the box, would be lost. Since: the desktop's time of the key that has answered.
void PassOnKeys(unsigned long box, unsigned long heir, unsigned long since);

} // namespace plat
