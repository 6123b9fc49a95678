#include "platform/ui/window/host.h"

#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QDialog>

namespace plat {

HWND CreateHost(QWidget* parent) {
    static const std::string className = "Host";
    if (!GetClassProc(className)) RegisterClassEx({.lpszClassName = className});
    auto windowClass = std::make_shared<WindowClass>();
    windowClass->procedure = GetClassProc(className);
    windowClass->name = className;

    const WindowPtr window = AddWindow(std::move(windowClass), WS_VISIBLE, 0, nullptr);
    window->host = new WindowWidget(*window, parent, {}, true);
    window->place = {0, 0, window->host->width(), window->host->height()};
    UpdateClient(*window);
    InvalidateAll(*window);
    return window->handle;
}

WindowWidget* HostOf(HWND anyWindowInside) {
    const WindowPtr found = FindWindow(anyWindowInside);
    return found ? TopOf(*found).host : nullptr;
}

QWidget* HostWidget(HWND anyWindowInside) {
    return HostOf(anyWindowInside);
}

void SetPaintGate(HWND topLevel, PaintGate gate) {
    if (WindowWidget* host = HostOf(topLevel)) host->gate = std::move(gate);
}

void PaintNow(HWND topLevel) {
    RunOnUiThread([topLevel] {
        if (WindowWidget* host = HostOf(topLevel)) host->PaintNow();
    });
}

} // namespace plat
