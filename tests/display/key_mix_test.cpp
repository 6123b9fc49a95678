// A day at the counter in some seconds: codes, words, taps, touches of the page and held keys, with boxes,
// menus, dialogs and pages that open at any moment, also in the middle of a code, and timers that are at
// work, for up to a second while words are typed by hand. Another day:
//     KEY_MIX_STROKES=2000 test_display --gtest_filter=KeyMix* --gtest_random_seed=7
#include "tests/display/form_fixture.h"

#include "platform/base/text/codepage.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/window_widget.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QDialog>
#include <QKeyEvent>
#include <QTimer>
#include <QWindow>
#include <algorithm>
#include <deque>
#include <map>
#include <random>
#include <set>
#include <sstream>

namespace {

// The last digit of a code says what it leads to.
constexpr char forms[] = R"(Form main { Width = 400; Height = 300;
    Form one { Width = 400; Height = 140;
        TextBox a { Width = 380; Height = 24; NextTabKey = $ENTER; AutoTabFocus = $FALSE; function OnTouch() { //.main.Take(this); } }
        Button b { Y = 30; Width = 30; Height = 24; function OnTouch() { print("+"); } }
        Button q { X = 30; Y = 30; Width = 30; Height = 24; function OnTouch() { //.main.Ask(); } }
        PulldownList d { X = 100; Y = 30; Width = 100; Height = 80; PulldownItem x { Title = "x"; } PulldownItem y { Title = "y"; } }
    }
    Form two { Width = 400; Height = 140; Visible = $FALSE;
        TextBox c { Width = 380; Height = 24; NextTabKey = $ENTER; AutoTabFocus = $FALSE; function OnTouch() { //.main.Take(this); } }
    }
    function Take(field) {
        var value = field.Value;
        field.Value = "";
        print(field.Name + " " + value + "\n");
        switch (Right(value, 1)) {
        case "6": Turn(); break;
        case "7": MessageBox("Sure?", "", $YESNO); break;
        case "8": popupMenu("one", "two"); break;
        case "9": Ask(); break;
        }
    }
    function Turn() {
        var first = one.Visible;
        one.Visible = !first;
        two.Visible = first;
        if (first) two.c.SetFocus(); else one.a.SetFocus();
    }
    function Ask() {
        try { //.ask.Delete(); return; } catch (e) { }
        ^ { Dialog ask { Form f { Width = 390; Height = 50;
            TextBox e { Width = 380; Height = 24; NextTabKey = $ENTER; AutoTabFocus = $FALSE; function OnTouch() { //.main.Take(this); } }
        } } }
    }
    function OnTimer() { Work(); }
    function Work() {
        var start = _GetTickCount();
        var time = 20 + start % 61;
        while (_GetTickCount() - start < time) { }
    }
    function WorkLong(time) {
        var start = _GetTickCount();
        while (_GetTickCount() - start < time) { }
    }
    SetTimer(0.2);
})";

// What timers and the answers of servers do.
constexpr const char* disturbances[] = {"//.main.MessageBox(\"Time for a break\");",
                                        "//.main.popupMenu(\"one\", \"two\");",
                                        "//.main.Turn();",
                                        "//.main.Ask();",
                                        "//.main.Work();",
                                        "//.main.Work(); //.main.Ask();"};

// A real screen gives menus and lists no keyboard. This one does, and lets nobody have it when they close.
class Desktop : public QObject {
public:
    explicit Desktop(std::function<QWidget*()> form) {
        qApp->installEventFilter(this);
        connect(qApp, &QGuiApplication::focusWindowChanged, this, [form](const QWindow* window) {
            const bool isMenu = !window || window->type() == Qt::Popup; // that may have closed already
            if (isMenu && !QApplication::activeModalWidget()) QApplication::setActiveWindow(form());
        });
    }

private:
    bool eventFilter(QObject*, QEvent* event) override {
        const QWindow* window = QGuiApplication::focusWindow();
        const bool isMenu = !window || window->type() == Qt::Popup;
        return isMenu && (event->type() == QEvent::FocusOut || event->type() == QEvent::WindowDeactivate);
    }
};

bool IsInputWaiting() {
    return std::ranges::any_of(QApplication::allWidgets(), [](QWidget* widget) {
        auto* window = dynamic_cast<plat::WindowWidget*>(widget);
        return window && !window->Queue().IsEmpty();
    });
}

class KeyMixTest : public FormTest {
protected:
    void Play(unsigned seed, int strokes);
    void Check();

private:
    struct Key {
        int key;
        char16_t character;
        int before; // milliseconds
        bool isRepeat = false;
    };

    int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    void Step();
    void Begin();
    void Answer(QWidget& question);
    void Press(const Key& key);
    void Tap();
    void TapAgain();
    bool IsSureToArrive(int pause);
    void Pass(int milliseconds) { plat::SetTestTime(now_ += milliseconds); }
    void Disturb();
    void TypeBesideLongWork(const std::string& word, char16_t letter);
    QWidget* TopForm() const { return plat::HostWidget(device->Shell().PlaceForDialogs().owner); }
    bool IsAtRest() const { return device->Shell().IsIdle() && !IsInputWaiting(); }

    QObject steps_; // with it ends the one that is due when the day is over
    std::mt19937 random_;
    int stroke_ = 0, strokes_ = 0, words_ = 0;
    int taps_ = 0, tapped_ = 0; // on one button, in a row: left, and made
    int presses_ = 0;           // whose work is done
    QDeadlineTimer patience_;
    bool isOver_ = false;
    int64_t now_ = 1'000'000;
    std::deque<Key> keys_; // of the stroke
    std::shared_ptr<OzrRun> disturbance_;
    std::vector<plat::HWND> targets_;
    plat::HWND page_;
    std::map<std::string, std::string>
        places_;                   // of the strokes that began at rest: the field that had the focus
    std::set<std::string> sure_;   // the codes of which none may be lost
    std::set<std::string> byHand_; // words of three letters of which none may be lost
    std::string lastByHand_;
    bool awaitsLongWork_ = false;

    // Since the last stroke began.
    QWidget* top_ = nullptr;
    unsigned pages_ = 0;
    bool isListening_ = true, isByHand_ = false;
    std::string code_; // empty: it was none
};

// Words and held keys are one letter again and again, which no other one has.
std::string KanjiNumber(int number) {
    constexpr int inRow = 0xFC - 0x80;
    return {static_cast<char>(0x89 + number / inRow), static_cast<char>(0x80 + number % inRow)};
}

QWidget* Question() {
    QWidget* popup = QApplication::activePopupWidget();
    return popup ? popup : QApplication::activeModalWidget();
}

std::string FocusedField() {
    const OzrDisplayObjectBase* object = OzrDisplayObjectBase::OfWindow(plat::GetFocus());
    return object && object->IsTextInput() ? object->Name() : "";
}

void KeyMixTest::Play(unsigned seed, int strokes) {
    random_.seed(seed);
    strokes_ = strokes;
    onModal = [](QWidget*) {};
    for (const char* name : {"one.a", "one.q", "one.d", "two.c"})
        targets_.push_back(Find(std::string("//.main.") + name).GetWindowHandle());
    page_ = Find("//.main").GetWindowHandle();
    device->Context().printOutput = [this](std::string_view line) {
        if (line != "+") return void(printed += line);
        // When the handler has ended, and this thread has heard of it.
        device->Context().Events().PushMark([this] { device->Shell().Post([this] { presses_++; }); });
    };
    const Desktop desktop([this] { return TopForm(); });
    Pass(0);
    Step();
    while (!isOver_) plat::PumpMessages(5);
    plat::SetTestTime(0);
}

// Goes on in the loops of boxes and menus.
void KeyMixTest::Step() {
    if (isOver_) return;
    const bool waits = keys_.empty() && !Question() && !IsAtRest() && (stroke_ == strokes_ || Pick(4));
    QTimer::singleShot(waits, &steps_, [this] { Step(); });
    if (!QGuiApplication::focusWindow()) TopForm()->activateWindow();
    if (taps_ > 0 || presses_ < tapped_) return TapAgain();
    if (waits) return Pass(2);
    const QWidget* holder = plat::HostWidget(plat::GetFocus());
    if (!Question() && (!holder || !holder->hasFocus()))
        return; // a desktop sends keys behind the news of that
    if (keys_.empty()) return Begin();
    if (awaitsLongWork_ && !disturbance_->IsOver() && !device->Shell().Forms().IsBusy()) return;
    awaitsLongWork_ = false;
    do {
        const Key key = keys_.front();
        keys_.pop_front();
        Press(key);
    } while (!keys_.empty() && Pick(3));
}

void KeyMixTest::Begin() {
    QWidget* question = Question();
    if (question && (stroke_ == strokes_ || Pick(2))) return Answer(*question);
    if (stroke_ == strokes_) {
        isOver_ = IsAtRest();
        return;
    }
    const bool isAtRest = !question && IsAtRest();
    const int pause = isAtRest ? (Pick(2) ? 1000 : 200) : 100;
    Pass(pause);
    const bool isSure = IsSureToArrive(pause);
    const int kind = Pick(10), number = ++stroke_;
    code_.clear();
    if (kind == 0) return Tap();
    isByHand_ |= kind < 3;
    std::string text = KanjiNumber(words_++);
    const char16_t letter = plat::FromNarrow(text)[0];
    if (kind == 1) {
        for (int i = 0; i < 3; i++) keys_.push_back({0, letter, 120});
    } else if (kind == 2) {
        keys_.push_back({0, letter, 0});
        for (int i = 0; i < 5; i++) keys_.push_back({0, letter, i ? 30 : 500, true});
    } else {
        text = std::to_string((1000 + number) * 10 + Pick(10));
        for (const char digit : text) keys_.push_back({digit, static_cast<char16_t>(digit), 3});
        keys_.push_back({Qt::Key_Return, u'\r', 3});
    }
    const bool isSafe =
        kind > 2 || TopForm() == plat::HostWidget(View()); // else a word may outlive its dialog
    const bool isQuiet = !disturbance_ || disturbance_->IsOver();
    const bool isKnown =
        isAtRest && isQuiet && isSafe && device->Shell().Forms().PlaceOfKeys() == plat::GetFocus();
    places_[text] = isKnown ? FocusedField() : "";
    const bool isForWord = kind == 1 && isKnown && isSure && !places_[text].empty();
    if (isForWord && Pick(2)) TypeBesideLongWork(text, letter);
    if (kind > 2) code_ = text;
    if (kind > 2 && isKnown && isSure && !places_[text].empty()) sure_.insert(text);
}

void KeyMixTest::TypeBesideLongWork(const std::string& word, char16_t letter) {
    constexpr int shortest = 150, longest = 1000;
    if (disturbance_ && !disturbance_->IsOver()) return;
    keys_.clear();
    for (int i = 0; i < 3; i++) keys_.push_back({0, letter, 80 + Pick(101)});
    keys_.push_back({Qt::Key_Return, u'\r', 80 + Pick(101)});
    byHand_.insert(lastByHand_ = word);
    const std::string time = std::to_string(shortest + Pick(Pick(4) ? shortest : longest - shortest));
    disturbance_ = device->Context().RunSource("//.main.WorkLong(" + time + ");", {});
    awaitsLongWork_ = true;
}

// When the window has the keyboard and all is done, unless something unasked has come and the user has not
// paused since. A dialog of his own comes unasked, too, when he has gone on. A code needs no pause once an
// unasked dialog has closed.
bool KeyMixTest::IsSureToArrive(int pause) {
    const unsigned pages = device->Shell().Forms().shownPages;
    QWidget* top = TopForm();
    const bool isTurned = std::exchange(pages_, pages) != pages;
    if (std::exchange(top_, top) != top)
        isListening_ = !isByHand_ && top == plat::HostWidget(View());
    else if (isTurned)
        isListening_ = false;
    if (QApplication::activeWindow() != top) return isListening_ = false;
    if (pause == 1000) isListening_ = true, isByHand_ = false;
    return isListening_;
}

void KeyMixTest::Answer(QWidget& question) {
    const bool isBox = qobject_cast<QDialog*>(&question);
    Pass(1000);
    isByHand_ = true;
    Press(isBox ? Key{Qt::Key_Return, u'\r', 0} : Key{Qt::Key_Escape, 0x1B, 0});
}

void KeyMixTest::Press(const Key& key) {
    Pass(key.before);
    if (Pick(30) == 0) Disturb();
    if (Pick(20) == 0) plat::QueueClickAt(page_, 200, 200);   // with a thumb
    if (device->Shell().Forms().IsBusy()) sure_.erase(code_); // this machine is too slow
    QWidget* receiver = Question();
    if (!receiver) receiver = plat::HostWidget(plat::GetFocus() ? plat::GetFocus() : View());
    if (receiver->focusWidget()) receiver = receiver->focusWidget();
    for (const QEvent::Type type : {QEvent::KeyRelease, QEvent::KeyPress}) {
        if (type == QEvent::KeyRelease && !key.isRepeat) continue; // a held key goes up only to go down again
        constexpr int scanCode = 36;
        QKeyEvent event(type, key.key, Qt::NoModifier, scanCode, 0, 0, QString(QChar(key.character)),
                        key.isRepeat);
        event.setTimestamp(static_cast<uint64_t>(now_));
        QApplication::sendEvent(receiver, &event);
    }
}

// Each tap comes when the work of the one before is done, whatever else is at work then.
void KeyMixTest::TapAgain() {
    constexpr int longestWork = 3000;
    Pass(2);
    if (presses_ < tapped_ && patience_.hasExpired()) {
        ADD_FAILURE() << "tap " << tapped_ << " is lost";
        presses_ = tapped_;
    }
    if (taps_ == 0 || presses_ < tapped_ || device->Shell().Forms().IsBusy()) return;
    Pass(150);
    taps_--, tapped_++;
    patience_.setRemainingTime(longestWork);
    plat::QueueClickAt(Find("//.main.one.b").GetWindowHandle(), 5, 5, 1, taps_ % 2 == 0);
}

void KeyMixTest::Tap() {
    const bool isCounted = !Question() && IsAtRest() && TopForm() == plat::HostWidget(View()) &&
                           plat::IsWindowVisible(Find("//.main.one.b").GetWindowHandle());
    if (isCounted && Pick(2)) {
        taps_ = 2 + 2 * Pick(3); // single and double clicks in turn
        return;
    }
    plat::QueueClickAt(targets_[static_cast<size_t>(Pick(static_cast<int>(targets_.size())))], 5, 5,
                       Pick(5) ? 1 : 2);
}

void KeyMixTest::Disturb() {
    if (disturbance_ && !disturbance_->IsOver()) return;
    if (IsInputWaiting()) byHand_.erase(lastByHand_); // what opens unasked drops that
    // What opens drops codes that have not begun, and a dialog that closes what waits.
    if (IsInputWaiting()) sure_.clear();
    const bool hasBegun = keys_.size() < code_.size();
    if (!hasBegun || TopForm() != plat::HostWidget(View())) sure_.erase(code_);
    disturbance_ = device->Context().RunSource(disturbances[Pick(std::size(disturbances))], {});
}

void KeyMixTest::Check() {
    std::istringstream lines(printed);
    std::map<std::string, std::string> fields;
    std::map<std::string, int> letters;
    int codes = 0;
    for (std::string field, text; lines >> field && std::getline(lines, text);) {
        for (size_t at = 1, length = 0; at < text.size(); at += length) {
            length = plat::IsLeadByte(static_cast<unsigned char>(text[at])) ? 2 : 5; // a letter, or a code
            const std::string stroke = text.substr(at, length);
            const auto place = places_.find(stroke);
            if (place == places_.end()) {
                ADD_FAILURE() << plat::Utf8FromNarrow(text) << " is not whole in " << field;
                break;
            }
            if (!place->second.empty()) {
                EXPECT_EQ(place->second, field) << plat::Utf8FromNarrow(stroke);
            }
            const bool isNew = fields.emplace(stroke, field).second;
            EXPECT_TRUE(length == 5 ? isNew : fields[stroke] == field)
                << plat::Utf8FromNarrow(stroke) << " in " << field;
            codes += length == 5;
            letters[stroke]++;
        }
    }
    EXPECT_GT(codes, strokes_ / 20);
    for (const std::string& code : sure_) EXPECT_TRUE(fields.contains(code)) << code << " is lost";
    for (const std::string& word : byHand_) EXPECT_EQ(letters[word], 3) << plat::Utf8FromNarrow(word);
}

} // namespace

TEST_F(KeyMixTest, LeavesEveryStrokeWholeOrDropsItWhole) {
    const auto seed = static_cast<unsigned>(GTEST_FLAG_GET(random_seed));
    SCOPED_TRACE("seed " + std::to_string(seed));
    OpenSource(forms);
    const char* strokes = std::getenv("KEY_MIX_STROKES");
    Play(seed, strokes ? std::atoi(strokes) : 200);
    ASSERT_TRUE(plat::Settle());
    Check();
}
