// For fuzzing targets that need Qt.
#pragma once

#include "tests/fuzz/fuzzer.h"

#include <QApplication>

// On a screen that only Qt sees, until the process ends.
inline void StartQtForFuzzing() {
    static char name[] = "fuzz";
    static char* arguments[] = {name, nullptr};
    static int count = 1;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    new QApplication(count, arguments); // Qt keeps it; it must not go while other statics do
    QApplication::setQuitOnLastWindowClosed(false);
}
