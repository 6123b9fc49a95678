// The program's window around the view in which forms live.
#pragma once

#include "platform/ui/window/window.h"

#include <QMainWindow>

class MainFrame : public QMainWindow {
public:
    MainFrame(); // as large as the device's screen
    plat::HWND View() const { return view_; }

private:
    plat::HWND view_;
};
