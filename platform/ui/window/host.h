// The Qt side of top-level windows: one widget for each, and the nested loops of dialogs and menus.
#pragma once

#include "platform/ui/window/window.h"

#include <functional>
#include <memory>

class QDialog;
class QWidget;

namespace plat {

// A top-level window whose widget sits inside other widgets: the device view, the design surface. It is as
// large as its widget.
HWND CreateHost(QWidget* parent);

QWidget* HostWidget(HWND anyWindowInside);

// What one unit of every window is. Device programs count pixels and scale by themselves; the designer counts
// Qt's units at 96 dots per inch, and its surfaces have more pixels than units.
enum class WindowUnit { Pixel, QtUnit };
void SetWindowUnit(WindowUnit unit); // before the first window

// Asked before the top-level window is painted and before it gets input; what it returns is held until the
// handler is done. Null: not now. Then the old picture stays, mouse moves are dropped, and all else waits in
// order.
using PaintGate = std::function<std::shared_ptr<void>()>;
void SetPaintGate(HWND topLevel, PaintGate gate);

// For a caller that holds what the gate would give.
void PaintNow(HWND topLevel);

// Runs the dialog in a nested loop, above its owner, and returns its result. No other window gets input
// meanwhile.
int RunModal(QDialog& dialog, HWND owner);

// Closes all open dialogs, the newest first, so that the program can end.
void CloseModals();

// The same, if any is open. False: no nested loop of any kind is left, so no handler waits further up.
bool LeaveNestedLoops();

// Stands around every other nested loop (a menu, a system box): lets go of the gates, keeps input from other
// windows, and tells a waiting test about the widget.
class ModalScope {
public:
    explicit ModalScope(QWidget* modal);
    ~ModalScope();
    ModalScope(const ModalScope&) = delete;
    ModalScope& operator=(const ModalScope&) = delete;

private:
    struct Held;
    std::unique_ptr<Held> held_;
};

} // namespace plat
