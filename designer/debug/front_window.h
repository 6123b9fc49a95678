// The window that works, of whatever program, as the X server's window manager tells it.
#pragma once

unsigned long FrontWindow(); // 0 when it is unknown
void BringToFront(unsigned long window);
