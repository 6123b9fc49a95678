#include "platform/ui/ime.h"
#include "platform/ui/unbuilt.h"
#include <QVariant>
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

void SetImeMode(HWND window, int mode) {
    Unbuilt(__func__);
}
void CancelComposition(HWND window) {}
Composition GetComposition(HWND window) {
    Unbuilt(__func__);
}
void HandleImeEvent(HWND topLevel, const QInputMethodEvent& event) {}
QVariant AnswerImeQuery(HWND topLevel, Qt::InputMethodQuery query) {
    return {};
}
void ResetInputMethod() {}
bool IsResettingInputMethod() {
    return false;
}

} // namespace plat
