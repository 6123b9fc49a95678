#pragma once

// Where the desktop brings no style of its own, takes the dated pictures out of Qt's and gives its menus some
// air.
void RefineFallbackStyle();
