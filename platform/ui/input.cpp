#include "platform/ui/input.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

bool IsKeyDown(int virtualKey) {
    Unbuilt(__func__);
}
POINT GetCursorPos() {
    Unbuilt(__func__);
}
HCURSOR LoadCursor(CursorKind kind) {
    Unbuilt(__func__);
}
CursorKind KindOf(HCURSOR cursor) {
    Unbuilt(__func__);
}
void SetCursor(HCURSOR cursor) {
    Unbuilt(__func__);
}
HCURSOR GetCursor() {
    Unbuilt(__func__);
}
int RecognizeGesture(HWND window, POINT client) {
    Unbuilt(__func__);
}
void RepeatKey() {
    Unbuilt(__func__);
}

} // namespace plat
