#include "platform/ui/testinput.h"
#include "platform/ui/unbuilt.h"
#include <QImage>
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

void ClickAt(HWND window, int x, int y, int button) {
    Unbuilt(__func__);
}
void DoubleClickAt(HWND window, int x, int y) {
    Unbuilt(__func__);
}
void MoveMouseTo(HWND window, int x, int y) {
    Unbuilt(__func__);
}
void WheelAt(HWND window, int x, int y, int steps) {
    Unbuilt(__func__);
}
void PressKey(HWND topLevel, int virtualKey, bool shift, bool ctrl, bool alt) {
    Unbuilt(__func__);
}
void TypeText(HWND topLevel, TextView text) {
    Unbuilt(__func__);
}
void Compose(HWND topLevel, TextView unfinished, TextView result) {
    Unbuilt(__func__);
}
bool Settle(int maxMilliseconds) {
    Unbuilt(__func__);
}
void SetSettleCheck(std::function<bool()> isIdle) {
    Unbuilt(__func__);
}
QImage Grab(HWND window) {
    Unbuilt(__func__);
}
void OnNextModal(std::function<void(QWidget*)> answer) {
    Unbuilt(__func__);
}

} // namespace plat
