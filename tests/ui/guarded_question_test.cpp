#include "platform/ui/services/boxes.h"
#include "platform/ui/services/guarded_question.h"

#include "tests/ui/recorder.h"

#include <QCompleter>
#include <QCoreApplication>
#include <QDialog>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <string>

using namespace plat;

namespace {

struct Event {
    int time;  // since the question has opened
    char what; // T(ap), K(ey), L(etter in a field); s: a stray one, g: the keyboard is given
};

struct Case {
    const char* name;
    std::vector<Event> events;
    const char* counts; // y or n, for T, K and L
    bool isInWord = false;
};

const Case cases[] = {
    {"at once", {{100, 'K'}}, "n"},
    {"at a normal pace", {{600, 'K'}}, "y"},
    {"a tap at a normal pace", {{600, 'T'}, {610, 'T'}}, "yy"},
    {"in the rhythm of the form", {{100, 'K'}, {400, 'K'}, {700, 'K'}, {1000, 'K'}}, "nnnn"},
    {"after a pause in it", {{100, 'K'}, {400, 'K'}, {801, 'K'}, {820, 'K'}}, "nnyy"},
    {"the second tap of two", {{150, 'T'}, {700, 'T'}}, "ny"},
    {"a key after taps", {{300, 'T'}, {600, 'K'}}, "nn"},
    {"a letter that answers nothing", {{600, 's'}, {610, 'K'}, {1100, 'K'}}, "ny"},
    {"a password at once, and its Enter", {{200, 'L'}, {350, 'L'}, {500, 'K'}, {950, 'K'}}, "yyny"},
    {"a password at a normal pace", {{600, 'L'}, {700, 'L'}, {800, 'K'}}, "yyy"},
    {"the rest of a word", {{100, 'L'}, {250, 'L'}, {700, 'L'}, {800, 'L'}}, "nnyy", true},
    {"a window that comes late", {{600, 'g'}, {650, 'K'}, {1100, 'K'}}, "ny"},
    {"a key that was on its way then", {{600, 'g'}, {590, 'K'}, {995, 'K'}, {1400, 'K'}}, "nny"},
    {"a tap that brings the window forward", {{600, 'g'}, {610, 'T'}, {700, 'K'}}, "yy"},
};

InputTime At(int time) {
    return {0, 1000 + time};
}

// Presses it like a person at the keyboard: the time is the desktop's.
void Press(QWidget& widget, int key, const QString& text, int64_t time) {
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
    event.setTimestamp(static_cast<uint64_t>(time));
    QCoreApplication::sendEvent(&widget, &event);
}

class GuardedQuestionTest : public WindowTest {};

} // namespace

TEST(AnswerPause, CountsWhatFollowsAPause) {
    for (const Case& each : cases) {
        AnswerPause pause(At(0), each.isInWord);
        std::string counts;
        for (const auto& [time, what] : each.events) {
            if (what == 's') pause.OnStray(At(time));
            if (what == 'g') pause.OnKeyboardGiven(At(time));
            const size_t kind = std::string_view("TKL").find(what);
            if (kind != std::string_view::npos)
                counts += pause.Counts(static_cast<AnswerPause::Kind>(kind), At(time)) ? 'y' : 'n';
        }
        EXPECT_EQ(counts, each.counts) << each.name;
    }
}

// Without a guard each of them would answer.
TEST_F(GuardedQuestionTest, LetsNothingAnswerThatCameTooSoonOrIsALetter) {
    bool wasOpen = false;
    OnNextModal([&](QWidget* box) {
        QWidget& button = *static_cast<QMessageBox*>(box)->buttons().first();
        const int64_t now = InputTime::Now().heard;
        Press(button, Qt::Key_Return, "\r", now);
        Press(button, Qt::Key_Y, "y", now + 1);
        Press(button, Qt::Key_Space, " ", now + 2);
        Press(button, Qt::Key_Escape, "\x1B", now + 3);
        wasOpen = box->isVisible();
        static_cast<QMessageBox*>(box)->done(0);
    });
    MessageBox({}, u"Really?", u"", MB_YESNO | MB_GUARDED);
    EXPECT_TRUE(wasOpen);
}

TEST_F(GuardedQuestionTest, ReachesToTheCompletionsOfItsFields) {
    QDialog box;
    QLineEdit field(&box);
    QCompleter names(QStringList{"Report.txt"});
    field.setCompleter(&names);
    const GuardedQuestion guard(box);
    EXPECT_TRUE(IsGuarded(*names.popup()));
}

TEST(WithSigns, ShowsWhatWouldHide) {
    const std::pair<TextView, TextView> texts[] = {
        {u"notes.txt  a b", u"notes.txt ␣a b"},
        {u"a\n\r\tb", u"a↵<000D><0009>b"},
        {u"\u202Egpj.exe\u200B", u"<202E>gpj.exe<200B>"},
        {u"受注\u3000表\u3164", u"受注\u3000表<3164>"},
    };
    for (const auto& [text, shown] : texts) EXPECT_EQ(WithSigns(text), shown);
}
