#include "designer/frame/window/lock_keys.h"

#include <QGuiApplication>

// Last, because its macros have common names.
#include <X11/XKBlib.h>

LockKeys ReadLockKeys() {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    Display* display = x11 ? x11->display() : nullptr;
    const auto isOn = [display](const char* name) {
        const Atom indicator = display ? XInternAtom(display, name, True) : None;
        Bool state = False;
        return indicator != None &&
               XkbGetNamedIndicator(display, indicator, nullptr, &state, nullptr, nullptr) && state;
    };
    return {isOn("Kana"), isOn("Caps Lock"), isOn("Num Lock")};
}
