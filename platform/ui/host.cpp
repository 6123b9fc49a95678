#include "platform/ui/host.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

HWND CreateHost(QWidget* parent) {
    Unbuilt(__func__);
}
QWidget* HostWidget(HWND anyWindowInside) {
    Unbuilt(__func__);
}
HWND HostWindow(const QWidget* widget) {
    Unbuilt(__func__);
}
void SetPaintGate(HWND topLevel, PaintGate gate) {
    Unbuilt(__func__);
}
void PaintNow(HWND topLevel) {
    Unbuilt(__func__);
}
int RunModal(QDialog& dialog, HWND owner) {
    Unbuilt(__func__);
}
void CloseModals() {
    Unbuilt(__func__);
}

} // namespace plat
