#include "platform/ui/services/clipboard.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/rhythm.h"
#include "tests/controls/control_fixture.h"

#include <QAction>
#include <QCalendarWidget>
#include <QCoreApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMenu>
#include <QPushButton>
#include <thread>

namespace {

class Fields : public ControlTest {
protected:
    void Paste(plat::TextView text) {
        plat::SetClipboardText(text);
        Key('V', false, true);
    }
    void Compose(plat::TextView text) {
        plat::Compose(View(), u"x", text);
        ASSERT_TRUE(plat::Settle());
    }
    // Keys that follow at once count as the rest of a scanned code, and are dropped.
    void WaitForTheNextCode() { std::this_thread::sleep_for(std::chrono::milliseconds(60)); }
    void OpenPopup(int key, bool shift = false) {
        WaitForTheNextCode();
        Key(key, shift);
        WaitForTheNextCode();
    }
    // As a desktop tells it, with the key's place on the keyboard.
    void Strike(int key, quint32 place, Qt::KeyboardModifiers held, const QString& text) {
        QWidget* host = plat::HostWidget(View());
        for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(type, key, held, place + 8, 0, 0, text);
            QCoreApplication::sendEvent(host, &event);
        }
        ASSERT_TRUE(plat::Settle());
    }
    void AnswerCalculator(const QString& keys) {
        onModal = [keys](QWidget* dialog) {
            for (const QChar key : keys) {
                QKeyEvent press(QEvent::KeyPress, key == '!' ? Qt::Key_Escape : 0, {}, key);
                QCoreApplication::sendEvent(dialog, &press);
            }
        };
    }
};

} // namespace

TEST_F(Fields, CommitOnceAndInOrder) {
    OpenControls(R"(TextBox:Number price { Height = 20; Value = 1200; Format = "9,990"; UseChange = true; }
                    TextBox other { Y = 30; Height = 20; }
                    Label echo { Y = 60; Value &= ^.price.Value * 2; })");
    EXPECT_EQ(Shown("price"), "1200");
    Type(u"3,400");
    Key(plat::VK_TAB);
    EXPECT_EQ(Events(), "Change:price Touch:price LostFocus:price GetFocus:other");
    EXPECT_EQ(Shown("price"), "3,400");
    EXPECT_EQ(Read("echo.Value"), "6800");
    Key(plat::VK_TAB);
    EXPECT_EQ(Events(), "LostFocus:other GetFocus:price");

    // The form hears of these keys; only the last is a character too.
    Focus("other");
    Type(u"a");
    Key(plat::VK_RETURN);
    Key(plat::VK_BACK, true);
    Type(u"_");
    EXPECT_EQ(Shown("other"), "a_");
    EXPECT_TRUE(Events().starts_with("Touch:other Key:RETURN Key:BACK"));
    Do("other.Clear();");
    EXPECT_EQ(Shown("other"), "");
}

TEST_F(Fields, LeaveAnEditBoxOnlyByKeysThatSaySo) {
    OpenControls(
        R"(EditBox free { Height = 40; } EditBox led { Y = 50; Height = 40; NextTabKey = $ENTER; })");
    Type(u"a\t");
    EXPECT_EQ(Shown("free"), "a\t");
    Focus("led");
    Type(u"b");
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("led.Value") + Shown("led") + Focused(), "bbfree");
}

TEST_F(Fields, FilterWhatAnInputMethodOrTheClipboardBrings) {
    OpenControls(R"(TextBox kana { Height = 20; InputMode = $DKANA; MaxLength = 3; AutoTab = 1; }
                    EditBox lines { Y = 30; Height = 40; InputMode = $NUMERIC + $DKANJI; MaxLength = 5; }
                    MaskEdit code { Y = 80; Height = 20; Mask = "&-00"; }
                    NumberEdit count { Y = 110; Height = 20; }
                    DateEdit day { Y = 140; Height = 20; }
                    TextBox secret { Y = 170; Height = 20; Password = true; Value = "word"; })");
    Compose(u"アあイウエオ");
    EXPECT_EQ(Events(), "Touch:kana LostFocus:kana GetFocus:lines");
    EXPECT_EQ(Read("kana.Value"), "アアイ");
    Compose(u"東きょう1");
    Paste(u"x\n2345");
    EXPECT_EQ(Shown("lines"), "東1\r\n2");
    Key('Z', false, true);
    EXPECT_NE(Shown("lines"), "東1\r\n2");
    for (const auto& [name, shown] : {std::pair{"code", "漢-12"}, {"count", "12"}, {"day", "12"}}) {
        Focus(name);
        Compose(u"漢１2");
        EXPECT_EQ(Shown(name), shown);
    }
    Focus("secret");
    Key('X', false, true);
    EXPECT_EQ(plat::GetClipboardText()->find(u"word"), plat::Text::npos);
    EXPECT_EQ(Shown("secret"), "word");
}

TEST_F(Fields, KeepWhatIsStillBeingComposed) {
    OpenControls(
        R"(TextBox name { Height = 20; MaxLength = 3; AutoTab = 1; } TextBox next { Y = 30; Height = 20; }
                    TextBox far { Y = 60; Height = 20; })");
    const auto begin = [this](const QString& text) {
        plat::HandleImeEvent(View(), QInputMethodEvent(text, {}));
    };
    begin("やまだ");
    ClickIn("far", 5, 5);
    EXPECT_EQ(Events(), "Touch:name LostFocus:name GetFocus:far Clicked:far");
    begin("たろう");
    Do("next.SetFocus();");
    plat::HandleImeEvent(View(), QInputMethodEvent()); // what the input method still has to say
    ASSERT_TRUE(plat::Settle());
    EXPECT_EQ(Read("name.Value, next.Value, far.Value"), "やまだ  たろう");
}

TEST_F(Fields, TakeAnInputMethodOnlyWhereItHasWork) {
    struct {
        std::string field;
        bool wants;
        plat::Text composed;
        std::string value;
    } const cases[] = {
        {"TextBox t { Height = 20; }", true, u"食べる１", "食べる１"},
        {"TextBox t { Height = 20; InputMode = $NUMERIC; IMEMode = $ALPHA; }", false, u"１２３", "123"},
        {"TextBox t { Height = 20; InputMode = $NUMERIC; IMEMode = $SIP_KEYBOARD; }", true, u"１２３", "123"},
        {"TextBox t { Height = 20; InputMode = $DKANA; IMEMode = $DKANA; }", true, u"やまだ", "ヤマダ"},
        {"TextBox t { Height = 20; InputMode = $KANA; IMEMode = $KANA; }", true, u"やまだ", "ﾔﾏﾀﾞ"},
        {"TextBox t { Height = 20; InputMode = $DHIRA; }", true, u"ﾔﾏﾀﾞ漢", "やまだ"},
        {"TextBox:Number t { Height = 20; }", false, u"１２", "12"},
        {"TextBox:Date t { Height = 20; }", false, u"２０２４／２／３", "2024/02/03"},
        {"TextBox t { Height = 20; InputMode = $DKANA; IMEMode = $DKANA; }", true, u"たなかけｎ",
         "タナカケン"},
        {"TextBox t { Height = 20; InputMode = $DHIRA + $DKANA; }", true, u"けn", "けん"},
        {"TextBox t { Height = 20; InputMode = $ALPHA + $DKANA; }", true, u"ケn", "ケn"},
        {"MaskEdit t { Height = 20; Mask = \"000-0000\"; }", false, u"１０００００１", "1000001"},
        {"MaskEdit t { Height = 20; Mask = \"0-&&\"; }", true, u"１東京", "1東京"},
        {"NumberEdit t { Height = 20; IMEMode = $SIP_OPEN; }", false, u"−１２", "-12"},
        {"DateEdit t { Height = 20; }", false, u"２０２４０２０３", "2024/02/03"},
    };
    for (const auto& [field, wants, composed, value] : cases) {
        SCOPED_TRACE(field);
        OpenControls(field + " Button other { Y = 30; }");
        EXPECT_EQ(plat::AnswerImeQuery(View(), Qt::ImEnabled).toBool(), wants);
        Compose(composed);
        Focus("other");
        EXPECT_EQ(Read("t.Value"), value);
    }
}

// An input method counts what it has sent, whatever the field has made of it.
TEST_F(Fields, LoseOnlyTheWordThatAnInputMethodTakesBack) {
    struct {
        std::string field;
        plat::Text before, word;
        std::string filled, left;
    } const cases[] = {
        {"TextBox t { Height = 20; IMEMode = $KANA; }", u"たなか", u"やまだ", "ﾀﾅｶﾔﾏﾀﾞ", "ﾀﾅｶ"},
        {"TextBox t { Height = 20; MaxLength = 5; }", u"あいう", u"とうきょう", "あいうとう", "あいう"},
        {"TextBox t { Height = 20; MaxLength = 2; }", u"", u"とうきょう", "とう", ""},
        {"TextBox t { Height = 20; MaxLength = 2; }", u"あい", u"とうきょう", "あい", "あい"},
        {"MaskEdit t { Height = 20; Mask = \"ccc-ccccc\"; }", u"やまだ", u"たなか", "やまだ-たなか__",
         "やまだ-_____"},
    };
    for (const auto& [field, before, word, filled, left] : cases) {
        SCOPED_TRACE(field);
        OpenControls(field);
        Compose(before);
        Compose(word);
        EXPECT_EQ(Shown("t"), filled);
        const int length = static_cast<int>(word.size());
        const int caret = plat::AnswerImeQuery(View(), Qt::ImCursorPosition).toInt();
        const QString line = plat::AnswerImeQuery(View(), Qt::ImSurroundingText).toString();
        EXPECT_EQ(line.first(caret).last(length).toStdU16String(), word);
        QInputMethodEvent takesBack;
        takesBack.setCommitString({}, -length, length);
        plat::HandleImeEvent(View(), takesBack);
        EXPECT_EQ(Shown("t"), left);
    }
}

TEST_F(Fields, StayWhereTheScriptWantsThem) {
    OpenControls(
        R"(TextBox code { Height = 20; function OnTouch() { SetFocus(); } } TextBox next { Y = 30; })");
    for (const int key : {plat::VK_TAB, plat::VK_RETURN}) {
        Type(u"x");
        Key(key);
        EXPECT_EQ(Focused(), "code");
    }
    Key(plat::VK_TAB); // nothing new, no Touch
    EXPECT_EQ(Focused(), "next");
}

TEST_F(Fields, GoOnWithAnEntryWhenATimerGivesThemTheFocusAgain) {
    OpenControls(R"(TextBox a { Height = 20; } MaskEdit b { Y = 30; Height = 20; Mask = "00-0"; }
                    NumberEdit c { Y = 60; Height = 20; Format = "990"; } DateEdit d { Y = 90; Height = 20; }
                    Label add { Y = 120; Height = 20; Width = 50;
                        function OnClicked() { //.DecideValue(); ^.a.SetFocus(); } })");
    for (const auto& [field, word] :
         {std::pair("a", u"123"), {"b", u"456"}, {"c", u"789"}, {"d", u"20240229"}}) {
        Do(field + std::string(".SetFocus();"));
        for (const char16_t letter : plat::Text(word)) {
            Type({&letter, 1});
            Do(field + std::string(".SetFocus(); b.Mask = b.Mask; c.isNull = $FALSE;"));
        }
    }
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("a.Value, b.Value, c.Value, d.Value"), "123 456 789 2024/02/29");

    for (const plat::TextView entry : {u"4", u"5"}) { // one that has ended is selected as a whole
        Do("a.SetFocus();");
        Type(entry);
        EXPECT_EQ(Shown("a"), plat::Utf8FromWide(entry));
        Key(plat::VK_RETURN);
    }

    for (const auto& [field, key, shown] :
         {std::tuple("a", plat::VK_HOME, "95"), {"b", plat::VK_HOME, "95-6"}, {"b", plat::VK_BACK, "95-9"}}) {
        Do(field + std::string(".SetFocus();"));
        if (key == plat::VK_BACK) Key(plat::VK_END);
        Key(key);
        Do(field + std::string(".SetFocus();")); // he has put the caret there to correct the text
        Type(u"9");
        EXPECT_EQ(Shown(field), shown);
    }

    onModal = [](QWidget* box) { box->close(); };
    Do("a.Value = \"\"; a.SetFocus();");
    Type(u"12");
    // The second one speaks of what it has read there, and asks for another.
    for (const auto& [script, shown] : {std::pair("", "123"), {"//.DecideValue(); ", "3"}}) {
        Do(script + std::string("//.MessageBox(\"Look\"); a.SetFocus();"));
        std::this_thread::sleep_for(std::chrono::milliseconds(450)); // nobody has asked for it
        Type(u"3");
        EXPECT_EQ(Shown("a"), shown);
    }
    plat::ClickAt(Find("//.main").GetWindowHandle(), 5, 125); // the user has, and begins the next one
    ASSERT_TRUE(plat::Settle());
    Type(u"4");
    EXPECT_EQ(Shown("a"), "4");

    Do("a.Value = 5; a.SetFocus();");
    Key(plat::VK_END);
    plat::HandleImeEvent(View(), QInputMethodEvent(QStringLiteral("ふそく"), {})); // still underlined
    Do("a.SetFocus();");
    Compose(u"不足");
    EXPECT_EQ(Shown("a"), "5不足");
}

TEST_F(Fields, BeginANewEntryWhenALateAnswerUnlocksThem) {
    OpenControls("TextBox code { Height = 20; InputMode = $NUMERIC; }");
    Type(u"12");
    Key(plat::VK_RETURN);
    Do("code.Editable = $FALSE;");
    Type(u"7");
    Key(plat::VK_LEFT);
    Do("code.Editable = $TRUE; code.SetFocus();");
    Type(u"34");
    Key(plat::VK_RETURN);
    Type(u"x"); // refused
    Do("code.SetFocus();");
    Type(u"5");
    EXPECT_EQ(Shown("code"), "5");
}

TEST_F(Fields, AreEmptiedByATimerThatClearsAnAbandonedEntry) {
    OpenControls(R"(MaskEdit code { Height = 20; Mask = "000"; } NumberEdit count { Y = 30; Height = 20; }
                    DateEdit day { Y = 60; Height = 20; })");
    for (const std::string field : {"code", "count", "day"}) {
        const std::string empty = Shown(field);
        Do(field + ".SetFocus();");
        Type(u"2");
        EXPECT_NE(Shown(field), empty);
        Do(field + ".Value = " + (field == "count" ? "0;" : "\"\";"));
        EXPECT_EQ(Shown(field), empty);
    }
}

TEST_F(Fields, PassACodeOnWhenTheyAreFull) {
    OpenControls(R"(TextBox a { Height = 20; MaxLength = 3; AutoTab = 1; }
                    MaskEdit b { Y = 30; Height = 20; Mask = "00-0"; AutoTab = 1; }
                    NumberEdit c { Y = 60; Height = 20; Format = "990"; AutoTab = 1; }
                    DateEdit d { Y = 90; Height = 20; AutoTab = 1; }
                    TextBox rest { Y = 120; Height = 20; })");
    Type(u"ABC12345620240229end");
    EXPECT_EQ(Read("a.Value, b.Value, c.Value, d.Value") + " " + Shown("rest"), "ABC 123 456 2024/02/29 end");
}

TEST_F(Fields, JudgeAMaskWhenItIsLeft) {
    OpenControls(
        R"(MaskEdit zip { Height = 20; Mask = "000-0000"; UndecidedColor = $BgColor; Value = "1234567"; }
                    Button other { Y = 30; } DateEdit due { Y = 60; })");
    EXPECT_EQ(Read("zip.InvalidText, due.InvalidDate"), "0 0");
    const auto isMarked = [this] { return Picture().pixel(90, 10) != qRgb(255, 255, 255); };
    Key('X', false, true);
    EXPECT_EQ(plat::GetClipboardText(), u"123-4567");
    Type(u"98");
    Key(plat::VK_TAB);
    EXPECT_EQ(Read("zip.Value, zip.EditText, zip.InvalidText"), " 98_-____ 1");
    EXPECT_TRUE(isMarked());
    Do("zip.Clear();");
    EXPECT_EQ(Shown("zip"), "___-____");
    EXPECT_FALSE(isMarked());
    Do("zip.Value = \"ab\"; zip.Mask = \"(LL)\";");
    EXPECT_EQ(Shown("zip"), "(ab)");
}

TEST_F(Fields, TakeAValueFromAScriptAsRight) {
    OpenControls(R"(MaskEdit zip { Height = 20; Width = 200; Mask = "000-0000"; } Button other { Y = 30; })");
    Type(u"98");
    Key(plat::VK_TAB);
    Do("zip.Value = \"1234567\";");
    EXPECT_EQ(Read("zip.Value, zip.EditText, zip.InvalidText"), "1234567 123-4567 0");
    ClickIn("zip", 190, 10); // behind the pattern: the last digit
    Type(u"0");
    EXPECT_EQ(Shown("zip"), "123-4560");
    Do("zip.Clear();");
    EXPECT_EQ(Read("zip.Value, zip.EditText, zip.InvalidText"), " ___-____ 0");
    ClickIn("zip", 190, 10);
    Type(u"98");
    EXPECT_EQ(Shown("zip"), "98_-____");
}

TEST_F(Fields, KeepPasswordsOutOfACoreDump) {
    OpenControls(
        R"(TextBox name { Value = "anna"; } TextBox secret { Value = "Sommer44"; Password = $TRUE; })");
    char* text = nullptr;
    size_t size = 0;
    std::FILE* file = open_memstream(&text, &size);
    for (const std::string field : {"name", "secret"}) Find("//.main." + field).Dump(file);
    std::fclose(file);
    const std::string dump = text;
    std::free(text);
    EXPECT_NE(dump.find("anna"), std::string::npos);
    EXPECT_EQ(dump.find("Sommer44"), std::string::npos) << dump;
}

TEST_F(Fields, KeepTheirTextUnderAFingerThatRestsOnThem) {
    OpenControls(R"(TextBox withMenu { Width = 200; Height = 20; Value = "valve 3"; }
                    TextBox without { Y = 30; Width = 200; Height = 20; Value = "valve 3"; UseTapAndHold = $TRUE; })");
    onModal = [](QWidget* menu) { menu->close(); };
    for (const std::string name : {"withMenu", "without"}) {
        plat::PressMouseAt(Window(name), 10, 10);
        plat::ReleaseMouseAt(Window(name), 10, 10);
        ASSERT_TRUE(plat::Settle());
        Type(u"now");
        EXPECT_EQ(Shown(name), "valve 3now") << name;
    }
}

TEST_F(Fields, TakeAWholeCodeWhereATapWasBetweenTheBlanks) {
    OpenControls(
        R"(MaskEdit code { Height = 20; Width = 200; Mask = "(LL) 0000"; } Button other { Y = 30; })");
    for (const bool isDouble : {false, true}) {
        Do("code.Clear(); other.SetFocus();");
        isDouble ? plat::DoubleClickAt(Window("code"), 40, 10) : plat::ClickAt(Window("code"), 40, 10);
        Type(u"AB1234");
        EXPECT_EQ(Shown("code"), "(AB) 1234") << isDouble;
    }
    ClickIn("code", 40, 10); // he corrects a digit; the first letter would refuse it
    Type(u"9");
    EXPECT_NE(Shown("code"), "(AB) 1234");
}

TEST_F(Fields, TakeAWholeDateWhereATapWasBehindTheText) {
    OpenControls(R"(DateEdit d { Height = 20; Width = 200; ShowFormat = $TRUE; Format = "YYYY/MM/DD;"; })");
    for (const std::string date : {"20240229", "20251231"}) {
        ClickIn("d", 190, 10);
        Type(plat::FromNarrow(date + "99")); // two digits too many
        EXPECT_EQ(Shown("d"), date.substr(0, 4) + "/" + date.substr(4, 2) + "/" + date.substr(6) + ";");
    }
    Do("d.Value = null;");
    for (const std::u16string part : {u"202", u"602", u"03"}) { // somebody is interrupted
        ClickIn("d", 190, 10);
        Type(part);
    }
    EXPECT_EQ(Shown("d"), "2026/02/03;");
    Key(plat::VK_RETURN);
    ClickIn("d", 190, 10);
    Type(u"15"); // is no date yet
    Do("//.DecideValue();");
    Key(plat::VK_RETURN);
    EXPECT_EQ(Shown("d") + Read("d.Value, d.InvalidDate"), "2026/02/03;2026/02/03 0");

    const struct {
        std::string format;
        std::u16string typed;
        std::string read;
        int place = -1; // of the caret; without one, all is selected
    } cases[] = {{"DD.MM.YYYY", u"010226", "2026/02/01 0"},
                 {"DD.MM.YYYY", u"310226", " 1"},
                 {"DD.MM.YY", u"5.1.2026", "2026/01/05 0"},
                 {"YY/MM/DD", u"2012/5/6", "2012/05/06 0"},
                 {"YY/MM/DD", u"2026", "2026/11/30 0"},
                 {"YYYY/MM/DD", u"20/12/2026", " 1"},
                 {"HH24:MI", u"2:30 PM", " 1"},
                 {"YYYY/MM/DD", u"2026-02-05T20:00:00Z", " 1"}, // another day in Japan
                 {"MM/DD/YYYY", u"Feb 5, 2026", " 1"},          // not the 20th of May
                 {"WSWYY.MM.DD", u"S350102", "1960/01/02 0", 5},
                 {"YYYY/MM/DD HH24:MI", u"2027/05/07 9:05", "2027/05/07 09:05 0", 10},
                 {"YYYY/MM/DD HH24:MI", u"2027/05/07", "2027/05/07 10:30 0", 5},
                 {"YYYY/MM/DD HH24:MI", u"2027/05/07 9", "2027/05/07 09:30 0", 10},
                 {"YYYY/MM/DD HH24:MI", u"12/24 9:05", "2025/12/24 09:05 0", 5}};
    for (const auto& [format, typed, read, place] : cases) {
        OpenControls("DateEdit d { Height = 20; Value = \"2025/11/30 10:30\"; Format = \"" + format +
                     "\"; }");
        if (place >= 0) plat::Edit_SetSel(Window("d"), place, place);
        Type(typed);
        Key(plat::VK_RETURN);
        EXPECT_EQ(Read("d.Value, d.InvalidDate"), read) << format;
    }
    OpenControls(R"(DateEdit d { Height = 20; Format = "DD.MM.YYYY"; })");
    Type(u"05022026");
    Key(plat::VK_RETURN);
    Type(u"6.2.2027"); // the next one
    Key(plat::VK_BACK);
    Type(u"6");
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("d.Value"), "2026/02/06");
    for (const int key : {plat::VK_END, plat::VK_LEFT, plat::VK_LEFT}) Key(key);
    Type(u"3"); // one digit of the year
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("d.Value"), "2036/02/06");
    Key(plat::VK_HOME);
    Type(u"4"); // the 46th
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("d.Value, d.InvalidDate"), " 1");

    OpenControls(R"(DateEdit d { Height = 20; Format = "HH24:MI"; Value = "2025/11/30 17:45"; })");
    plat::Edit_SetSel(Window("d"), 3, 3);
    Type(u"8"); // a slip, and no hour
    Key(plat::VK_BACK);
    Type(u"19");
    EXPECT_EQ(Shown("d"), "17:19");

    OpenControls(R"(DateEdit d { Height = 20; Format = "HH24:MI"; } Button other { Y = 30; })");
    Type(u"2:30 PM");
    Key(plat::VK_BACK);
    Key(plat::VK_RETURN);
    EXPECT_EQ(Shown("d"), "02:30");
    Type(u"4:30 PM"); // what shows would be another time
    Key(plat::VK_RETURN);
    EXPECT_EQ(Shown("d") + Read("d.Value, d.InvalidDate"), " 1");
    Type(u"145"); // what shows is a time
    Key(plat::VK_RETURN);
    EXPECT_EQ(Shown("d") + Read("d.InvalidDate"), "14:050");

    OpenControls(R"(DateEdit d { Height = 20; Value = "2026/01/10"; } Button other { Y = 30; })");
    Type(u"26 Feb 2026"); // of which the year shows that the field had
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("d.Value"), "2026/02/26");
    Type(u"15 Oct 2027");
    Key(plat::VK_BACK);
    Type(u"6");
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("d.Value"), "2026/10/15");

    OpenControls(R"(DateEdit d { Height = 20; Format = "YY/MM/DD"; AutoTab = 1; }
                    DateEdit e { Y = 30; Height = 20; Format = "DD.MM.YY"; AutoTab = 1; }
                    DateEdit f { Y = 60; Height = 20; Format = "DD.MM.YY"; })");
    Type(u"26/12/205.1.202606.01.26");
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("d.Value, e.Value, f.Value"), "2026/12/20 2026/01/05 2026/01/06");
}

TEST_F(Fields, RememberAWrongDateUntilTheyAreEnteredAgain) {
    OpenControls(R"(DateEdit d { Height = 20; UndecidedStyle = 4; } Button other { Y = 30; })");
    for (const bool staysFirst : {false, true}) {
        Type(u"20230230");
        if (staysFirst) Key(plat::VK_RETURN);
        Key(plat::VK_TAB);
        EXPECT_EQ(Shown("d") + Read("d.InvalidDate"), "1");
        Key(plat::VK_TAB);
        Key(plat::VK_TAB);
        EXPECT_EQ(Read("d.InvalidDate"), "0");
        Key(plat::VK_TAB);
    }
    OpenControls(R"(DateEdit d { Height = 20; Format = "MM/DD"; Value = "2020/12/31"; })");
    for (const plat::TextView typed : {u"1131", u"1130"}) {
        Type(typed);
        Key(plat::VK_RETURN);
    }
    EXPECT_EQ(Read("d.Value"), "2020/11/30");
    Key('A', false, true);
    for (const int key : {plat::VK_DELETE, plat::VK_RETURN}) Key(key);
    Type(u"0105"); // into an empty field
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("new Date(d.Value).getFullYear() - new Date().getFullYear()"), "0");
}

TEST_F(Fields, GoOnWithWhatAScriptHasTaken) {
    OpenControls(R"(NumberEdit n { Height = 20; Format = "990.00"; Value &= //.main.start; }
                    DateEdit d { Y = 30; Height = 20; UndecidedStyle = 4; }
                    Label twice { Y = 60; Value &= ^.n.Value * 2; } Number start = 7;)");
    Type(u"12.");
    Do("//.DecideValue(); print(n.Value, twice.Value);");
    EXPECT_EQ(std::exchange(printed, {}), "12 24");
    Type(u"5");
    Key(plat::VK_TAB);
    EXPECT_EQ(Read("n.Value, twice.Value"), "12.5 25");
    Type(u"2024");
    Do("//.DecideValue();");
    Type(u"0517");
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("d.Value"), "2024/05/17");
}

// What scripts do here comes unasked, as from a timer.
TEST_F(Fields, TellOnceWhenAnEntryHasEnded) {
    OpenControls(R"(TextBox a { Height = 20; } TextBox b { Y = 30; Height = 20; }
                    DateEdit d { Y = 60; Height = 20; UndecidedStyle = 4; })");
    onModal = [](QWidget* box) {
        plat::PumpMessages(100);
        box->close();
    };
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"//.DecideValue();", "", "Touch:a LostFocus:a GetFocus:b"},
        {"//.MessageBox(\"Look\");", "LostFocus:a GetFocus:a", "Touch:a LostFocus:a GetFocus:b"},
        {"//.DecideValue(); a.Value = \"mine\";", "", "LostFocus:a GetFocus:b"},
        {"//.DecideValue(); b.SetFocus();", "Touch:a LostFocus:a GetFocus:b", "LostFocus:b GetFocus:d"},
        {"//.DecideValue(); a.Visible = $FALSE;", "Touch:a LostFocus:a GetFocus:b", "LostFocus:b GetFocus:d"},
    };
    for (const auto& [meanwhile, told, toldByTab] : cases) {
        Do("a.Value = b.Value = \"\";");
        Focus("a");
        plat::HostWidget(View())->activateWindow();
        Type(u"82");
        Do(meanwhile);
        EXPECT_EQ(Events(), told) << meanwhile;
        Key(plat::VK_TAB);
        EXPECT_EQ(Events(), toldByTab) << meanwhile;
    }
}

TEST_F(Fields, TakeWhatIsTypedIntoAZero) {
    OpenControls(R"(TextBox:Number n { Width = 200; Height = 20; Format = "990.00"; MaxLength = 3; }
                    TextBox code { Y = 30; Width = 200; Height = 20; Value = "0"; }
                    EditBox:Number lines { Y = 60; Width = 200; Height = 40; })");
    const auto enter = [&](const char* start, int tapAt, plat::TextView typed) {
        Do("code.SetFocus(); n.Value = " + std::string(start) + ";");
        ClickIn("n", tapAt, 10);
        Type(typed);
        Key(plat::VK_RETURN);
        return Read("n.Value");
    };
    EXPECT_EQ(enter("0", 100, u"123"), "123");
    EXPECT_EQ(enter("0", 100, u"-5"), "-5");
    EXPECT_EQ(enter("0", 100, u"\b12"), "12");
    EXPECT_EQ(enter("7", 100, u"1"), "17"); // he corrects it
    EXPECT_EQ(enter("7", 195, u"1"), "71");

    ClickIn("n", 195, 10);
    Type(u"5");
    Do("n.Value = 0;"); // the script has booked it, and the next one follows
    Type(u"8");
    EXPECT_EQ(Shown("n"), "8");

    ClickIn("lines", 100, 10);
    for (const char* again :
         {"", "lines.Value = 0; lines.SetFocus();", "lines.SetFocus(); lines.Value = 0;"}) {
        if (*again) Do("code.SetFocus();"), Do(again);
        Type(u"12");
        EXPECT_EQ(Shown("lines"), "12");
    }

    ClickIn("code", 195, 10);
    Type(u"7");
    EXPECT_EQ(Shown("code"), "07");
}

// Such as a record to which they are bound both ways.
TEST_F(Fields, KeepTheTextThatTheirOwnTouchWritesBack) {
    OpenControls(R"(TextBox name { Height = 20; function OnTouch() { Value = Value; } }
        Form page { Y = 30; TextBox name { Height = 20; } function OnTouch() { name.Value = name.Value; } })");
    for (const std::string field : {"name", "page.name"}) {
        ClickIn(field, 2, 10);
        for (const std::u16string part : {u"ab", u"c"}) {
            Type(part);
            Key(plat::VK_RETURN);
            WaitForTheNextCode();
        }
        EXPECT_EQ(Read(field + ".Value"), "abc") << field;
    }
    Do("//.DecideValue(); page.name.Value = \"abc\";"); // it has been saved, and loaded anew
    Type(u"d");
    EXPECT_EQ(Shown("page.name"), "abcd");

    OpenControls("MaskEdit zip { Height = 20; Mask = \"999-9999\"; }");
    ClickIn("zip", 2, 10);
    Type(u"1600023");
    Do("//.DecideValue(); zip.Value = zip.Value;");
    Key(plat::VK_BACK);
    Type(u"4");
    EXPECT_EQ(Shown("zip"), "160-0024");
}

// A price that a lookup brings, before somebody types his own. The next record's can be the same as his.
TEST_F(Fields, ReplaceAValueThatHasJustCome) {
    OpenControls(
        R"(NumberEdit number { Height = 20; Format = "999,990"; } TextBox:Number text { Y = 30; Height = 20; })");
    onModal = [](QWidget* box) {
        plat::PumpMessages(100);
        box->close();
    };
    for (const std::string field : {"number", "text"}) {
        ClickIn(field, 50, 10);
        plat::HostWidget(View())->activateWindow();
        for (const std::string between : {"", "//.MessageBox(\"Stored\"); "})
            for (const std::string next : {"12000", "500"}) {
                Do(between + field + ".Value = " + next + ";");
                WaitForTheNextCode();
                Type(u"500");
                Key(plat::VK_RETURN);
                EXPECT_EQ(Read(field + ".Value"), "500") << between << next;
            }
    }
    ClickIn("text", 2, 10);
    Do("text.Value = text.Value;"); // which he corrects
    Type(u"1");
    EXPECT_EQ(Shown("text"), "1500");

    OpenControls(R"(Form page { TextBox:Number n { Height = 20; }
        function OnKeyDown(e) { if (e.Key == "RETURN") { n.Value = 340; //.MessageBox("Stored"); } } })");
    ClickIn("page.n", 2, 10);
    plat::HostWidget(View())->activateWindow();
    Type(u"7");
    Key(plat::VK_RETURN);
    WaitForTheNextCode();
    Type(u"8");
    EXPECT_EQ(Shown("page.n"), "8");
}

TEST_F(Fields, CorrectANumberThatTheyShowAnewBehindSaving) {
    OpenControls("TextBox:Number text { Height = 20; } NumberEdit number { Y = 30; Height = 20; }");
    for (const std::string field : {"text", "number"}) {
        ClickIn(field, 50, 10);
        Type(u"724");
        Key(plat::VK_RETURN);
        Do(field + ".Value = 724;");
        Key(plat::VK_BACK);
        Type(u"8");
        EXPECT_EQ(Shown(field), "728");
        Key(plat::VK_RETURN);
        Do(field + ".Value = 728;");
        Key(plat::VK_DELETE);
        Type(u"5");
        EXPECT_EQ(Shown(field), "5");
    }
}

TEST_F(Fields, GoOnWithAnIncompleteEntryAfterABox) {
    OpenControls(R"(TextBox:Number n { Height = 20; Format = "9,990.00"; }
                    TextBox:Date d { Y = 30; Height = 20; })");
    onModal = [](QWidget* box) {
        plat::PumpMessages(100);
        box->close();
    };
    const std::string box = "//.MessageBox(\"Look\"); ";
    const std::tuple<const char*, plat::TextView, std::string, plat::TextView, const char*> cases[] = {
        {"n", u"12.", box, u"5", "12.5"},
        {"n", u"-", box, u"5", "-5"},
        {"n", u"1,2", box, u"00", "1200"},
        {"d", u"2024/0", box, u"5/17", "2024/05/17"},
        {"n", u"12.", "n.Value = 7; " + box, u"5", "75"}, // the script's value is newer
        {"n", u"12.", box + "n.Value = 7;", u"5", "75"},
        {"n", u"12.", "n.Editable = false; " + box + "n.Editable = true;", u"5", "12.5"},
        {"n", u"12.", "//.DecideValue(); n.Editable = false; " + box + "n.Editable = true;", u"5", "12.5"},
        {"n", u"12.", box + "n.Editable = false;", u"5", "12"},
    };
    for (const auto& [field, begun, meanwhile, rest, value] : cases) {
        Do("n.Clear(); d.Clear();");
        Focus(field);
        plat::HostWidget(View())->activateWindow();
        Type(begun);
        Do(meanwhile);
        WaitForTheNextCode();
        Type(rest);
        Key(plat::VK_RETURN);
        EXPECT_EQ(Read(field + std::string(".Value")), value) << plat::Utf8FromWide(begun) << meanwhile;
    }
}

TEST_F(Fields, KeepTheLineEndsOfATextThatNobodyEdits) {
    OpenControls("EditBox text { Height = 60; } TextBox next { Y = 70; Height = 20; }", Edition::Run,
                 laterTarget);
    for (const char* value : {"\"a\nb\"", "\"a\rb\""}) {
        Do(std::string("text.Value = ") + value + ";");
        for (const char* name : {"text", "next"}) Do(std::string(name) + ".SetFocus();");
        EXPECT_EQ(Read(std::string("text.Value == ") + value), "1");
        EXPECT_EQ(Events().find("Touch"), std::string::npos);
    }
}

// As a timer does that saves.
TEST_F(Fields, KeepAWordWhoseValueAScriptAsksFor) {
    OpenControls("TextBox word { Height = 20; }");
    Focus("word");
    plat::HandleImeEvent(View(), QInputMethodEvent(QStringLiteral("やm"), {}));
    Do("//.DecideValue(); print(word.Value);");
    EXPECT_EQ(std::exchange(printed, {}), "");
    EXPECT_EQ(plat::GetComposition(Window("word")).text, u"やm");
    plat::Compose(View(), u"やま", u"山");
    Do("//.DecideValue();");
    EXPECT_EQ(Read("word.Value"), "山");
}

TEST_F(Fields, KeepWhatWasTypedBeforeTheyWereLocked) {
    OpenControls("TextBox text { Height = 20; } NumberEdit number { Y = 30; Height = 20; }");
    for (const std::string name : {"text", "number"}) {
        Focus(name);
        Type(u"12");
        Do(name + ".Editable = false;");
        Type(u"3");
        EXPECT_EQ(Read(name + ".Value") + Events(), "12Touch:" + name);
    }
    Do("text.Editable = true;");
    Focus("text");
    plat::HandleImeEvent(View(), QInputMethodEvent(QStringLiteral("やま"), {}));
    Do("text.Editable = false;");
    EXPECT_EQ(Read("text.Value") + Events(), "やまTouch:text");
    Do("text.Editable = true;");
    Focus("text");
    plat::HandleImeEvent(View(), QInputMethodEvent(QStringLiteral("かわ"), {}));
    Do("text.Value = \"A12\"; text.Editable = false;"); // which is the script's last word
    EXPECT_EQ(Read("text.Value") + Events(), "A12");
}

TEST_F(Fields, KeepTheIncompleteValueOfAScriptThatLocksThem) {
    OpenControls(R"(MaskEdit code { Height = 20; Mask = "00000"; } TextBox other { Y = 30; })");
    for (const std::string lock : {"Editable", "Active"}) {
        Do("code.Editable = code.Active = true; code.Value = \"12\"; code.SetFocus();");
        Do("code." + lock + " = false;");
        EXPECT_EQ(Read("code.Value"), "12") << lock;
    }
}

TEST_F(Fields, ShowTheUnderscoresThatAreSelected) {
    OpenControls(R"(MaskEdit zip { Height = 24; Mask = "000"; })");
    const QImage picture = plat::Grab(Window("zip"));
    const QRgb highlight = picture.pixel(8, 8);
    int lowest = picture.height() - 4;
    while (picture.pixel(8, lowest) == qRgb(255, 255, 255)) lowest--;
    EXPECT_EQ(picture.pixel(8, lowest), highlight); // not the stroke, blurred into the white below it
    EXPECT_NE(picture.pixel(8, lowest - 2), highlight);
}

TEST_F(Fields, KeepANumberApartFromNull) {
    OpenControls(R"(NumberEdit n { Height = 20; Format = "N9,990.0"; Value = 12; }
                    Label echo { Y = 30; Value &= ^.n.isNull; })");
    Key(plat::VK_DELETE);
    Key(plat::VK_RETURN);
    EXPECT_EQ(Shown("n") + Read("n.Value, n.isNull, echo.Value"), "0 1 1");
    Events();
    Type(u"0");
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("n.Value, n.isNull, echo.Value"), "0 0 0");
    EXPECT_EQ(Events(), "Touch:n Key:RETURN");
    Do("n.Value = 5;");
    Type(u"1");
    EXPECT_EQ(Shown("n"), "1.0");
    Do("n.isNull = true;");
    EXPECT_EQ(Shown("n") + Read("n.Value"), "0");
}

TEST_F(Fields, KeepTheDecimalsThatTheyCannotShow) {
    OpenControls(R"(NumberEdit n { Height = 20; Format = "990.00"; Value = 12.345; } Button b { Y = 30; })");
    Key(plat::VK_TAB);
    EXPECT_EQ(Events() + Read("n.Value"), "LostFocus:n GetFocus:b12.345");
    Focus("n");
    Type(u"7.5");
    Key(plat::VK_TAB);
    EXPECT_EQ(Events() + Read("n.Value"), "Touch:n LostFocus:n GetFocus:b7.5");
}

TEST_F(Fields, TakeDigitsAndPointsFromEveryKeyboard) {
    OpenControls(R"(NumberEdit n { Height = 20; Format = "990.00"; } TextBox:Number t { Y = 30; Height = 20; }
                    TextBox s { Y = 60; Height = 20; }
                    DateEdit d { Y = 90; Height = 20; Format = "YYYY/MM/DD"; Value = "2026/02/05"; }
                    MaskEdit m { Y = 120; Height = 20; Mask = "00:00"; })");
    // On a French keyboard digits and the point need Shift, on a German one the number pad has a comma.
    const auto type7Point5 = [&] {
        Strike(Qt::Key_7, 8, Qt::ShiftModifier, "7");
        Strike(Qt::Key_Comma, 83, Qt::KeypadModifier, ",");
        Strike(Qt::Key_5, 6, Qt::ShiftModifier, "5");
    };
    for (const auto& [name, shown] : {std::pair{"n", "7.50"}, {"t", "7.5"}, {"s", "7,5"}}) {
        Focus(name);
        type7Point5();
        EXPECT_EQ(Shown(name), shown);
        EXPECT_EQ(Events(), "") << name;
    }
    for (const char* name : {"t", "s", "m"}) {
        Focus(name);
        Strike(Qt::Key_Colon, 39, Qt::ShiftModifier, ":"); // of a code or a time
        EXPECT_EQ(Events(), "") << name;
    }
    EXPECT_EQ(Read("s.Value"), ":");
    Focus("n");
    Strike(Qt::Key_Period, 51, Qt::ShiftModifier, ".");
    Strike(Qt::Key_Exclam, 2, Qt::ShiftModifier, "!");
    EXPECT_EQ(Shown("n"), "0.00");
    EXPECT_EQ(Events(), "Key:1"); // only what types nothing there is the form's
    Focus("d");
    for (const char* digit : {"1", "9", "9", "9"})
        Strike(Qt::Key_0 + *digit - '0', 2, Qt::ShiftModifier, digit);
    Strike(Qt::Key_Slash, 53, Qt::NoModifier, "/");
    EXPECT_EQ(Shown("d") + Events(), "1999/02/05");
}

TEST_F(Fields, TakeTheCalculatorsResult) {
    OpenControls(R"(NumberEdit n { Height = 20; Format = "990"; Value = 12; } Button b { Y = 30; })");
    for (const auto& [keys, shift, shown] :
         {std::tuple{"*2==", true, "24"}, {"5/2==", false, "2"}, {"7!", false, "2"}, {"1-5==", false, "2"}}) {
        AnswerCalculator(keys);
        OpenPopup(plat::VK_SPACE, shift);
        EXPECT_EQ(Shown("n"), shown) << keys;
    }
    EXPECT_EQ(Events() + Focused(), "n");

    Focus("b");
    AnswerCalculator("+1==");
    EXPECT_EQ(Read("n.Value = 40, n.ShowHelper(), n.Value").substr(0, 2), "41");
    EXPECT_NE(Events().find("Touch:n"), std::string::npos);
    EXPECT_EQ(Focused(), "b");
}

TEST_F(Fields, MayGoWhileTheirPopupIsOpen) {
    OpenControls("TextBox first { Height = 20; } NumberEdit n { Y = 90; Height = 20; } "
                 "DateEdit d { Y = 30; Height = 20; } TextBox t { Y = 60; Height = 20; }");
    for (const auto& [name, key] :
         {std::pair{"n", plat::VK_SPACE}, {"d", plat::VK_SPACE}, {"t", plat::VK_APPS}}) {
        Focus(name);
        const plat::HWND window = Window(name);
        onModal = [&, deleted = std::string(name)](QWidget* popup) {
            device->Context().RunSource("//.main." + deleted + ".Delete();", {});
            while (plat::IsWindow(window)) plat::PumpMessages(1);
            qobject_cast<QDialog*>(popup) ? static_cast<QDialog*>(popup)->accept() : void(popup->close());
        };
        OpenPopup(key);
        EXPECT_FALSE(plat::IsWindow(window)) << name;
        // What follows at once was meant for the field that has gone.
        std::this_thread::sleep_for(std::chrono::milliseconds(plat::gapInTyping + 50));
    }
}

TEST_F(Fields, OfferWhatCanBeDoneInTheirMenu) {
    OpenControls(R"(TextBox t { Height = 20; Value = "text"; })");
    plat::SetClipboardText(u"other");
    std::string offered;
    onModal = [&](QWidget* popup) {
        auto* menu = static_cast<QMenu*>(popup);
        for (const QAction* action : menu->actions())
            if (action->isEnabled()) offered += action->text().toStdString();
        menu->setActiveAction(menu->actions()[4]);
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, {});
        QCoreApplication::sendEvent(menu, &enter);
    };
    ClickIn("t", 5, 5, 2);
    EXPECT_EQ(offered, "CutCopyPasteClear");
    EXPECT_EQ(Shown("t") + Events(), "other");
}

TEST_F(Fields, HoldOnlyDatesThatTheirFormatCanShow) {
    OpenControls(
        R"(DateEdit d { Height = 20; Format = "YY/MM/DD"; Value = "1930/05/06 10:30"; UndecidedStyle = 4; }
                    Label echo { Y = 30; Value &= ^.d.Value; })");
    EXPECT_EQ(Read("d.Value, echo.Value"), "2030/05/06 2030/05/06");
    Type(u"24");
    Key('Z', false, true);
    EXPECT_EQ(Shown("d"), "30/05/06");
    Key('Z', false, true);
    EXPECT_EQ(Shown("d"), "24/05/06");
    Type(u"230230");
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("d.Value, d.InvalidDate") + Shown("d"), " 1");
    EXPECT_EQ(Events(), "Touch:d Key:RETURN");
    Paste(u"2001/02/03");
    EXPECT_EQ(Shown("d"), "01/02/03");
    Paste(u"Coffee beans");
    EXPECT_EQ(Shown("d"), "");
    Paste(u"2001/02/03");

    onModal = [](QWidget* popup) {
        auto* calendar = popup->findChild<QCalendarWidget*>();
        EXPECT_EQ(calendar->selectedDate(), QDate(2001, 2, 3));
        EXPECT_EQ(calendar->maximumDate(), QDate(2049, 12, 31));
        EXPECT_FALSE(calendar->isDateEditEnabled()); // the digits of a code are no date
        calendar->setSelectedDate({1999, 12, 24});
        Q_EMIT calendar->clicked({1999, 12, 24});
    };
    OpenPopup(plat::VK_SPACE);
    EXPECT_EQ(Shown("d") + Events(), "99/12/24");
    Key(plat::VK_RETURN);
    EXPECT_EQ(Read("d.Value, d.InvalidDate"), "1999/12/24 0");
}

TEST_F(Fields, KeepOfADateWhatTheyDoNotShow) {
    OpenControls(R"(DateEdit d { Height = 20; Format = "HH24:MI"; Value = "2026/03/31 09:15"; }
                    TextBox:Date t { Y = 30; Height = 20; Format = "HH24:MI"; Value = "2026/03/31 09:15"; }
                    TextBox:Date waited { Y = 60; Height = 20; Value = DATEVAL("2026/03/31 09:15") - DATEVAL("2026/03/31 08:55"); }
                    DateEdit lasts { Y = 90; Height = 20; Value = ^.waited.Value; }
                    DateEdit day { Y = 120; Height = 20; Format = "DD.MM.YYYY"; })");
    const std::string before = Read("d.Value, t.Value, waited.Value, lasts.Value");
    EXPECT_EQ(before, "2026/03/31 09:15 2026/03/31 09:15 0000/00/00 00:20 0000/00/00 00:20");
    for (int field = 0; field < 5; field++) Key(plat::VK_TAB);
    EXPECT_EQ(Read("d.Value, t.Value, waited.Value, lasts.Value"), before);
    EXPECT_EQ(Events().find("Touch"), std::string::npos);

    Type(u"1430");
    Key(plat::VK_TAB);
    Type(u"14:3");
    Read("t.Value"); // in the middle of the word
    Type(u"0");
    Key(plat::VK_TAB);
    EXPECT_EQ(Read("d.Value, t.Value"), "2026/03/31 14:30 2026/03/31 14:30");
    Focus("t");
    Type(u"2540"); // is refused
    Key(plat::VK_TAB);
    EXPECT_EQ(Read("t.Value"), "");
    Focus("t");
    Type(u"15:40");
    Key(plat::VK_TAB);
    EXPECT_EQ(Read("t.Value"), "2026/03/31 15:40");

    Focus("day");
    for (const auto& [pasted, shown] : std::initializer_list<std::pair<plat::TextView, const char*>>{
             {u"5.2.26", "05.02.2026"},
             {u"05.02.26 14:30\t7\r\n", "05.02.2026"},
             {u"2026/02/05", "05.02.2026"},
             {u"05-02-2026", "05.02.2026"},
             {u"2026-02-05T14:30:00", "05.02.2026"},
             {u"2026-02-05 20:00:00Z", ""}, // another day in Japan
             {u"\n\t2026/02/05", "05.02.2026"},
             {u"05.__.", "05."},
             {u"31.02.2026", "31.02.2026"},
             {u"5-3-2026", "05.03.2026"}}) {
        Paste(pasted);
        EXPECT_EQ(Shown("day"), shown);
    }
}

TEST_F(Fields, TakeTheDayThatTheCalendarHasTurnedTo) {
    OpenControls(R"(DateEdit d { Height = 20; Value = "2024/01/31"; })");
    const std::pair<std::function<void(QCalendarWidget&)>, const char*> turns[] = {
        {[](QCalendarWidget& calendar) { calendar.showNextMonth(); }, "2024/02/29"},
        {[](QCalendarWidget& calendar) { calendar.showNextYear(); }, "2025/02/28"},
        {[](QCalendarWidget& calendar) { calendar.parentWidget()->findChild<QPushButton*>()->click(); },
         nullptr},
    };
    for (const auto& [turn, expected] : turns) {
        onModal = [&](QWidget* popup) {
            turn(*popup->findChild<QCalendarWidget*>());
            static_cast<QDialog*>(popup)->accept();
        };
        OpenPopup(plat::VK_SPACE);
        EXPECT_EQ(Shown("d"),
                  expected ? expected : QDate::currentDate().toString("yyyy/MM/dd").toStdString());
    }
}

TEST_F(Fields, RefuseWhatIsWrong) {
    OpenControls(
        "TextBox t { Height = 30; VerticalAlign = $BOTTOM; Title = \"Name\"; } DateEdit d { Y = 40; }",
        Edition::Run, laterTarget);
    EXPECT_EQ(Refusal("t.SetMargins(20, 0)"), "");
    EXPECT_EQ(Refusal("t.SetMargins(-1, 0)"), "FUNC 4");
    EXPECT_EQ(Refusal("t.SetMargins(0, 32768)"), "FUNC 4");
    const plat::RECT text = plat::Edit_GetRect(Window("t"));
    EXPECT_EQ(text.left, 25);
    EXPECT_EQ(text.Height(), 13);
    EXPECT_EQ(Refusal("t.GetSelection()"), "OZR 337");
    EXPECT_EQ(Refusal("d.ShowHelper()"), "OZR 337");
    EXPECT_EQ(ErrorOf("//.main.Eval(\"DateEdit e { Format = \\\"Y/MM\\\"; }\")"), "PKG 37");
}
