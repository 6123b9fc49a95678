// The window that works, of whatever program, as the X server's window manager tells it.
#pragma once

class QWidget;

namespace plat {

unsigned long FrontWindow(); // 0 when it is unknown
void BringToFront(unsigned long window);
void BringToFront(QWidget& window); // one of ours, also while another program has the keys

} // namespace plat
