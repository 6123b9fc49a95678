// The keys and taps of boxes and menus. These are Qt's own, and get them past the queue.
#pragma once

#include "device/shell/interruption.h"

#include <QKeyEvent>
#include <QObject>
#include <QPointer>
#include <QTimer>
#include <QWidget>

class QMouseEvent;

class BoxKeys : public QObject {
public:
    explicit BoxKeys(Interruption& interruption);

    // While it lives, what opens is a question of a script. Text closes other menus, and goes to the form.
    class Question {
    public:
        explicit Question(BoxKeys& keys) : keys_(keys) { keys_.questions_++; }
        ~Question() { keys_.questions_--; }
        Question(const Question&) = delete;
        Question& operator=(const Question&) = delete;

    private:
        BoxKeys& keys_;
    };

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool DropsTap(const QWidget& widget, const QMouseEvent& event);
    bool DropsKey(QWidget& widget, const QKeyEvent& event);
    void Answer();
    void LeaveMenus();
    void LeaveMenuFor(const QKeyEvent& event);

    Interruption& interruption_;
    int questions_ = 0;
    struct {
        uint64_t stamp = 0;
        plat::InputTime made;
        QPoint place;
        WId window = 0; // that has got the last one
    } tap_;
    // A letter presses the button that it names when it comes alone.
    QPointer<QWidget> receiver_;
    std::unique_ptr<QKeyEvent> letter_;
    QTimer alone_;
};
