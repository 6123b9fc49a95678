#include "platform/ui/services/platform_choice.h"

#include <QByteArray>

// Last, because its macros have common names.
#include <X11/Xlib.h>

namespace {

constexpr const char* platform = "QT_QPA_PLATFORM";
constexpr const char* inputMethod = "QT_IM_MODULE";

// A desktop of Wayland can start it by itself, and names it at most to other programs of X.
bool IsInputMethodUnnamed() {
    return !qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") && qEnvironmentVariableIsEmpty(inputMethod);
}

// There its list of words would take the keyboard from a program of X.
bool IsIbusOfWayland(Display* server) {
    return IsInputMethodUnnamed() &&
           XGetSelectionOwner(server, XInternAtom(server, "@server=ibus", false)) != None;
}

bool NameInputMethod() {
    if (!IsInputMethodUnnamed()) return false;
    const QByteArray name = qgetenv("XMODIFIERS"); // "@im=fcitx"
    return qputenv(inputMethod, name.startsWith("@im=") ? name.sliced(4) : "fcitx");
}

} // namespace

plat::PlatformChoice::PlatformChoice()
    : server_(qEnvironmentVariableIsSet(platform) ? nullptr : XOpenDisplay(nullptr)),
      isOurs_(server_ && !IsIbusOfWayland(server_)),
      namesInputMethod_(isOurs_ && NameInputMethod()) {
    if (isOurs_) qputenv(platform, "xcb");
}

plat::PlatformChoice::~PlatformChoice() {
    if (isOurs_) qunsetenv(platform);
    if (namesInputMethod_) qunsetenv(inputMethod);
    if (server_) XCloseDisplay(server_);
}
