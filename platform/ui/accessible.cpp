#include "platform/ui/accessible.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

void SetAccessibleName(HWND window, TextView name) {
    Unbuilt(__func__);
}
Text GetAccessibleName(HWND window) {
    Unbuilt(__func__);
}
void InstallAccessibility() {}

} // namespace plat
