// Several fingers on the screen. Qt makes a mouse of the first one alone, as long as it is down: nobody would
// hear the others of somebody who types fast, or who holds the device with his thumb on the glass.
#pragma once

#include <QObject>
#include <QPointF>
#include <QPointer>
#include <QWindow>

class QTouchEvent;

// Makes a mouse of the newest finger, whose press ends that of the one before. But who draws or scrolls goes
// on until he rests, whatever else comes down on the glass.
class Fingers : public QObject {
public:
    Fingers();

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void ForgetPress();
    void Tell(QEvent::Type type, const QTouchEvent& touch);

    QPointer<QWindow> window_; // none: no finger leads
    int finger_ = 0;
    QPointF place_;     // on the screen
    QPointF rest_;      // where it may tremble
    quint64 moved_ = 0; // when it came there
};
