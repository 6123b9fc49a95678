#include "platform/ui/boxes.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

int MessageBox(HWND owner, TextView text, TextView caption, UINT style) {
    Unbuilt(__func__);
}
bool AskFile(HWND owner, FileQuestion& question) {
    Unbuilt(__func__);
}

} // namespace plat
