// The keys and taps of boxes and menus. These are Qt's own, and get them past the queue.
#pragma once

#include "device/shell/key_places.h"
#include "platform/ui/window/input_queue.h"

#include <QKeyEvent>
#include <QObject>
#include <QPointer>
#include <QTimer>
#include <QWidget>

class QInputMethodEvent;
class QMouseEvent;

class BoxKeys : public QObject {
public:
    explicit BoxKeys(KeyPlaces& places);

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
    struct Letter {
        QPointer<QWidget> receiver;
        std::unique_ptr<QKeyEvent> event; // null: none waits
        int looks = 0;                    // for the next one, when it was due
    };

    struct Tap {
        uint64_t stamp = 0;
        QPoint place;
    };

    bool eventFilter(QObject* watched, QEvent* event) override;
    void FollowBox(const QWidget& widget, QEvent::Type what);
    bool MissesItsBox(const QWidget& widget, const QMouseEvent& event);
    bool TakesKey(QWidget& widget, const QKeyEvent& event);
    bool Keeps(QWidget& widget, const QKeyEvent& event, const plat::Input& input);
    void Keep(QWidget& widget, const QKeyEvent& event, int gap); // until nothing has followed for so long
    bool PressesByAlt(QWidget& widget);
    void AwaitNextLetter();
    void Answer();
    void LeaveMenus();
    void LeaveMenuFor(const QWidget& form, const QInputMethodEvent& event);
    bool PassesOn(const QWidget& widget, const QKeyEvent& event);

    KeyPlaces& places_;
    int questions_ = 0;
    QPointer<const QWidget> unseen_; // has been shown, but not painted
    // To which Qt passes on the key that it has just told of. The next box may lie where that one did.
    QPointer<const QWidget> next_;
    Tap tap_;                        // the last one
    Letter letter_;                  // that answers, unless it begins a code
    const QEvent* answer_ = nullptr; // the letter on its way
    QTimer letterWatch_;
};
