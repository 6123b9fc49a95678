// The window that works, of whatever program, as the X server's window manager tells it.
#pragma once

class QWidget;

namespace plat {

unsigned long FrontWindow(); // 0 when it is unknown
void BringToFront(unsigned long window);
// One of ours, with the keys, or with the box that stands above it: also when it is minimized, or another
// program has them.
void BringToFront(QWidget& window);

} // namespace plat
