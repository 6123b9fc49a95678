#include "platform/ui/message.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    Unbuilt(__func__);
}
bool PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    Unbuilt(__func__);
}
UINT RegisterWindowMessage(std::string_view name) {
    Unbuilt(__func__);
}
void PumpMessages(int milliseconds) {
    Unbuilt(__func__);
}
void RunOnUiThread(std::function<void()> work) {
    Unbuilt(__func__);
}
bool IsUiThread() {
    Unbuilt(__func__);
}
void SetPreTranslate(HWND topLevel, std::function<bool(const MSG&)> filter) {
    Unbuilt(__func__);
}

} // namespace plat
