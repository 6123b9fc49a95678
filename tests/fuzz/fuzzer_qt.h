// For fuzzing targets that need Qt.
#pragma once

#include "tests/fuzz/fuzzer.h"

#include <QApplication>
#include <QDialog>
#include <QTimer>

// On a screen that only Qt sees, until the process ends.
inline void StartQtForFuzzing() {
    static char name[] = "fuzz";
    static char* arguments[] = {name, nullptr};
    static int count = 1;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    new QApplication(count, arguments); // Qt keeps it; it must not go while other statics do
    QApplication::setQuitOnLastWindowClosed(false);
}

// While it lives, whatever asks or tells the user is turned away.
class DialogRejecter : public QObject {
public:
    DialogRejecter() { qApp->installEventFilter(this); }

private:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (auto* box = qobject_cast<QDialog*>(receiver); box && event->type() == QEvent::Show)
            QTimer::singleShot(0, box, &QDialog::reject);
        return false;
    }
};
