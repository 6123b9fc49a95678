#include "platform/ui/clipboard.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

std::optional<Text> GetClipboardText() {
    Unbuilt(__func__);
}
bool SetClipboardText(TextView text) {
    Unbuilt(__func__);
}
bool HasClipboardText() {
    Unbuilt(__func__);
}

} // namespace plat
