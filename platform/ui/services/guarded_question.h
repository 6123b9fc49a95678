// For questions that stand between a stranger and the user's files, programs or passwords. They are answered
// on purpose, and not by what was meant for something else:
//     const plat::GuardedQuestion guard(dialog); // before it shows
#pragma once

#include "platform/base/types.h"
#include "platform/ui/window/rhythm.h"

#include <QObject>

class QKeyEvent;
class QWidget;

namespace plat {

// What counts for a question that has just opened: only what follows a pause in which nothing came.
class AnswerPause {
public:
    enum Kind { Tap, Key, Letter }; // a letter goes into a field of the question, and answers nothing

    // Fields take what begins in them, but not the rest of a word that was begun elsewhere.
    AnswerPause(InputTime opened, bool isInWord);

    bool Counts(Kind kind, InputTime now);
    void OnStray(InputTime now);         // something came that answers nothing
    void OnKeyboardGiven(InputTime now); // by the desktop: keys may have got lost just before

private:
    AwaitedPause pauses_[3]; // by kind
};

// Only Enter, Escape, a letter with Alt or a tap answer it. So it is for the boxes that it opens itself.
class GuardedQuestion : private QObject {
public:
    explicit GuardedQuestion(QWidget& box);
    ~GuardedQuestion() override;

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void FollowWindow(const QWidget& widget, const QEvent& event);
    bool DropsKey(const QWidget& receiver, const QKeyEvent& event);

    const QWidget& box_;
    AnswerPause pause_;
    bool isPainted_ = false;
};

bool IsGuarded(const QWidget& widget); // what has come to it needs no other judge

// What a stranger has written, with a sign for each letter that shows nothing or moves others: line breaks,
// rows of blanks, marks for the direction.
Text WithSigns(TextView text);
Text NameWithSigns(TextView fileName); // which may hold blanks

} // namespace plat
