#include "designer/editor/pane/markers.h"
#include "designer/editor/pane/sci_edit.h"
#include "designer/editor/styles/script_lexer.h"
#include "tests/editor/editor_test.h"
#include "tests/places.h"

#include <QApplication>
#include <QClipboard>
#include <QRegularExpression>
#include <QTest>

namespace {

using PaneTest = EditorTest;

struct TestRun final : IEditorRuns, IBreakpointLink {
    bool IsRunActive() const override { return true; }
    bool CountsUtf16() const override { return countsUtf16; }
    QString PausedTip(const QString&) override { return {}; }
    bool CanRunFromFile() const override { return true; }
    void RunFromFile(IFileNode&, const QString& path) override { heard += path.toStdString(); }
    bool IsRunning() const override { return true; }
    void AddBreakpoint(const std::string& key, MarkedRange range) override {
        heard += '+' + key + BreakpointText({range});
    }
    void RemoveBreakpoint(const std::string& key, MarkedRange range) override {
        heard += '-' + key + BreakpointText({range});
    }

    bool countsUtf16 = false;
    std::string heard;
};

TEST_F(PaneTest, IndentationFollowsTheTyping) {
    OpenScript("");
    Type("Form A {\nif (x)\n{\ny = \"{\";\n}\nif (y)\nz;\nw;\n}");
    EXPECT_EQ(Text(),
              "Form A {\r\n\tif (x)\r\n\t{\r\n\t\ty = \"{\";\r\n\t}\r\n\tif (y)\r\n\t\tz;\r\n\tw;\r\n}");
}

TEST_F(PaneTest, WhatIsTypedWithoutItsLeadingBlanksStandsAsItShould) {
    const auto withTabs = [](std::string text) { // but for what is blank anyway
        for (const auto& [from, to] : std::initializer_list<std::pair<const char*, const char*>>{
                 {"\r", ""}, {"    ", "\t"}, {"(?<=\n)\t+(?=\n|$)", ""}})
            text = QString::fromStdString(text).replace(QRegularExpression(from), to).toStdString();
        return text;
    };
    std::vector<std::string> texts = {
        "Form A {\n\tfunction OnTimer() {}\n\tfunction OnSize() {}\n\tButton b {}\n}\nForm B {\n}\n",
        "Form A {\n\tLabel a { A = 1; B = 2; C = 3; D = 4; E = 5; F = 6; G = 7; H = 8; I = 9; J = 10; "
        "}\n\tb;\n}\n",
        "if (x) return; /* now */\nif (a) b(); else\n\tc;\nwhile (d)\n\te;\n",
        "if (a) {\n\tb({ c }, {\n\t\td\n\t});\n} else {\n\te;\n}\n",
    };
    for (const char* name : {"confirm", "signin"})
        texts.push_back(
            *ReadFileToString(QString::fromStdString(SourcePath("examples/shop/")) + name + ".ozr"));
    for (const std::string& text : texts) {
        OpenScript("");
        for (const QString& line : QString::fromStdString(text).chopped(1).split('\n'))
            Type(line.trimmed() + '\n');
        EXPECT_EQ(withTabs(Text()), withTabs(text));
    }
}

TEST_F(PaneTest, EnterLeavesABraceBelowItsBlockAndTheCaretBeforeIt) {
    const std::pair<const char*, const char*> cases[] = {
        {"Down, End, Left, Left, Left, Return, C", "\tLabel b {\r\n\tc}"},
        {"Down, End, Left, Left, Return, C", "\tLabel b { \r\n\tc}"},
        {"Down, Return, C", "\r\nc\tLabel b {  }"}, // makes room above
    };
    for (const auto& [keys, text] : cases) {
        OpenScript("Form A {\r\n\tLabel b {  }\r\n}");
        Press(keys);
        EXPECT_EQ(Text(), std::string("Form A {\r\n") + text + "\r\n}");
    }
}

TEST_F(PaneTest, NewLinesEndAsTheFirstDoes) {
    OpenScript("a\nb\r\n");
    QGuiApplication::clipboard()->setText("c\r\nd");
    Press("Ctrl+End, Ctrl+V, Return, Alt+J");
    EXPECT_EQ(Text(), "a\nb\r\nc\nd\n");
}

TEST_F(PaneTest, AnOpenCommentRecoloursAndRefoldsWhatFollows) {
    OpenScript("\nForm A {\n x = 1;\n}\n");
    const auto looks = [this] {
        Pane().StyleUpTo(Pane().GetLength());
        return std::pair(Pane().StyleAt(Pane().LineStart(1)),
                         (Pane().Send(Sci::SCI_GETFOLDLEVEL, 1) & FoldLevel::header) != 0);
    };
    EXPECT_EQ(looks(), std::pair(int{OzrStyle::className}, true));
    Run("edit.foldAll");
    EXPECT_FALSE(Pane().Send(Sci::SCI_GETLINEVISIBLE, 2));
    Type("/*");
    EXPECT_EQ(looks(), std::pair(int{OzrStyle::comment}, false));
    EXPECT_TRUE(Pane().Send(Sci::SCI_GETLINEVISIBLE, 2));
    Type("*/");
    EXPECT_EQ(looks(), std::pair(int{OzrStyle::className}, true));
}

TEST_F(PaneTest, BracesLeadToTheirPartners) {
    OpenScript("a {b \"}\" c} d");
    Press("Right, Right, Right, Ctrl+Shift+E");
    EXPECT_EQ(Selected(), "b \"}\" c");
    Press("Right, Right, Ctrl+E");
    EXPECT_EQ(Pane().Caret(), 2);
}

TEST_F(PaneTest, CommentsComeAndGoInOneStep) {
    OpenScript("    a = 1\r\n");
    Press("F2");
    EXPECT_EQ(Text(), "    /* a = 1 */\r\n");
    EXPECT_EQ(Selected(), "a = 1");
    Press("Ctrl+Z, Ctrl+End, F2");
    EXPECT_FALSE(doc_->IsModified());

    doc_->SetText("/* a */ b /*あ*/ /* */ /*/");
    Press("Home, Shift+F2");
    EXPECT_EQ(Selected(), "a b あ  /*/");
    Press("Ctrl+Z");
    EXPECT_EQ(Text(), "/* a */ b /*あ*/ /* */ /*/");
}

TEST_F(PaneTest, CommandsAreEnabledByTheirRows) {
    const auto enabled = [this] {
        std::string list;
        for (const char* name :
             {"edit.cut", "edit.undo", "edit.replace", "edit.upperCase", "edit.comment", "edit.nextBookmark",
              "edit.completeMember", "edit.completeWord", "run.toggleBreakpoint", "run.checkSyntax",
              "edit.docComment", "encoding.euc"})
            list += IsEnabled(name) ? '1' : '0';
        return list;
    };
    OpenScript("a");
    EXPECT_EQ(enabled(), "101010111101");
    Type("b");
    Press("Ctrl+A");
    Run("edit.toggleBookmark");
    EXPECT_EQ(enabled(), "111111111100");
    doc_->SetReadOnly(true);
    EXPECT_EQ(enabled(), "000001001100");
    OpenLoose("txt", "a");
    EXPECT_EQ(enabled(), "101000010001");
}

TEST_F(PaneTest, BookmarksWrapAndSurviveANewText) {
    OpenScript("a\nb\nc\nd\n");
    for (const int line : {1, 3}) {
        Pane().GotoLine(line);
        Run("edit.toggleBookmark");
    }
    Run("edit.nextBookmark");
    EXPECT_EQ(Pane().GetCurrentLine(), 1);
    Run("edit.previousBookmark");
    EXPECT_EQ(Pane().GetCurrentLine(), 3);
    const auto marksOnFirst = [this] { return Pane().Send(Sci::SCI_MARKERGET, 0); };
    doc_->MarkLine({.position = 1});
    EXPECT_EQ(marksOnFirst(), 0b1100); // the arrow and its line's ground, which go together
    doc_->SetText("e\nf\ng\nh\n");
    EXPECT_EQ(MarkedLines(Pane(), Marker::Bookmark), (std::vector{1, 3}));
    EXPECT_EQ(marksOnFirst(), 0);
}

TEST_F(PaneTest, KeysGoOnFromWhereAJumpHasLed) {
    const auto jumps = {std::function([this] { Pane().GotoLine(1); }),
                        std::function([this] { MarkLine(Pane(), {.position = 2}); }),
                        std::function([this] { Pane().Select(4, 4); })};
    for (const auto& jump : jumps) {
        OpenScript("abc\ndef\nghi\njkl");
        Press("Right, Right, Down"); // in whose column it would go on
        jump();
        Press("Shift+Down, Delete");
        EXPECT_EQ(Text(), "abc\nghi\njkl");
    }
}

TEST_F(PaneTest, PositionsCountAsTheRunDoes) {
    OpenScript("\x82\xA0\x82\xA2\r\nb;\r\nc");
    for (const int position : {4, -2}) {
        doc_->MarkLine({.position = position, .byCharacter = true, .skipsLineEnds = true});
        EXPECT_EQ(MarkedLines(Pane(), Marker::Position), std::vector{1});
    }
    TestRun run;
    IEditorRuns* const runs = std::exchange(Context().runs, &run);
    Press("F9");
    EXPECT_EQ(BreakpointText(doc_->GetMarkerRanges(Marker::Breakpoint)), "6,8");
    node_.SetServed("k", run);
    run.countsUtf16 = true;
    Press("Down, F9, Shift+F9, F9, Ctrl+F5");
    EXPECT_EQ(run.heard, "+k8,9-k4,6-k8,9+k8,9file.ozr");
    EXPECT_FALSE(IsEnabled("run.checkSyntax"));
    Pane().MarkerDeleteAll(Marker::Breakpoint);
    node_.ShowBreakpointMarks(*doc_);
    EXPECT_EQ(MarkedLines(Pane(), Marker::Breakpoint), std::vector{2});
    Context().runs = runs;
}

TEST_F(PaneTest, AllCopiesOfAScriptStopAlike) {
    OpenScript("a;\nb;");
    TestRun run;
    node_.SetServed("x", run);
    Press("F9, Down, F9");
    node_.SetServed("y", run, doc_->GetMarkerRanges(Marker::Breakpoint));
    EXPECT_EQ(std::exchange(run.heard, {}), "+x0,2+x3,5");
    Press("F9, F9");
    EXPECT_EQ(std::exchange(run.heard, {}), "-x3,5-y3,5+x3,5+y3,5");
    node_.SetServed("z", run, {{3, 5}}); // the other one has gone with a closed window
    EXPECT_EQ(std::exchange(run.heard, {}), "-x0,2-y0,2");
    node_.Unserve();
    node_.SetServed("next run", run);
    EXPECT_EQ(run.heard, "");
}

TEST_F(PaneTest, AGuardedTextAsksOnceBeforeItChanges) {
    OpenScript("ab");
    node_.isGuarded = true;
    Press("Right, Ctrl+A, Ctrl+C");
    EXPECT_EQ(node_.questions, 0);
    Press("Return, Ctrl+V, F2, Del");
    EXPECT_EQ(node_.questions, 4);
    EXPECT_EQ(Text(), "ab");
    EXPECT_TRUE(doc_->SetText("ab"));
    node_.stopsRun = true;
    Press("Ctrl+A");
    Type("xy");
    EXPECT_EQ(node_.questions, 5);
    EXPECT_EQ(Text(), "xy");
}

// The question would take the keyboard from the input method in the middle of a word.
TEST_F(PaneTest, AGuardedTextAsksBetweenJapaneseWords) {
    OpenScript("ab");
    node_.isGuarded = true;
    Compose({}, "にほん");
    Compose("日本", {});
    Compose({}, "ご");
    QTest::qWait(plat::gapInTyping + 50);
    EXPECT_EQ(node_.questions, 0);
    Compose("語", {});
    Compose({}, {}); // the input method ends
    EXPECT_TRUE(QTest::qWaitFor([&] { return node_.questions == 1; }));
    EXPECT_EQ(Text(), "ab");
    EXPECT_FALSE(doc_->IsModified());

    node_.stopsRun = true;
    Compose("日本", {});
    Compose({}, "ご");
    Press("Ctrl+S");
    EXPECT_EQ(node_.questions, 2);
    EXPECT_EQ(Text(), "日本ごab");
    EXPECT_FALSE(doc_->IsModified());
}

TEST_F(PaneTest, SavingFinishesJapanese) {
    OpenScript("ab");
    Compose({}, "に");
    Press("Ctrl+S");
    Compose({}, {}); // the input method ends
    EXPECT_EQ(Text(), "にab");
    EXPECT_FALSE(doc_->IsModified());
}

TEST_F(PaneTest, UnfinishedJapaneseIsAChangeUntilItIsGivenUp) {
    OpenScript("ab");
    Compose({}, "に.");
    EXPECT_TRUE(doc_->IsModified());
    EXPECT_FALSE(Pane().Send(Sci::SCI_AUTOCACTIVE));
    Compose({}, {});
    EXPECT_EQ(Text(), "ab");
    EXPECT_FALSE(doc_->IsModified());

    Compose({}, "にほん");
    Compose("日本", "ご");
    Compose("語", {});
    Press("Ctrl+A");
    Compose({}, {});
    EXPECT_EQ(Text(), "日本語ab");
    EXPECT_TRUE(doc_->IsModified());
    while (IsEnabled("edit.undo")) Run("edit.undo");
    EXPECT_EQ(Text(), "ab");
    EXPECT_FALSE(doc_->IsModified());
}

TEST_F(PaneTest, AClickLeavesUnfinishedJapaneseWhereItStands) {
    OpenScript("ab\n\ncd");
    Press("Ctrl+End");
    Compose({}, "や");
    QTest::mouseClick(Pane().viewport(), Qt::LeftButton, {}, {200, 5});
    EXPECT_EQ(Pane().GetCurrentLine(), 0);
    Type("x");
    EXPECT_EQ(Text(), "abx\n\ncdや");
}

// Only some input methods do that, and people may want a word twice.
TEST_F(PaneTest, AWordThatTheInputMethodTypesAgainBehindAClickStandsOnce) {
    OpenScript("ab\n\ncd");
    Press("Ctrl+End");
    Compose({}, "や");
    QTest::mouseClick(Pane().viewport(), Qt::LeftButton, {}, {200, 5});
    QTest::keyRelease(&Pane(), Qt::Key_A); // which wrote it
    Compose({}, {});
    Compose("や", {});
    EXPECT_EQ(Text(), "ab\n\ncdや");
    Compose("や", {}); // chosen from a palette
    EXPECT_EQ(Text(), "abや\n\ncdや");

    Compose({}, "ま");
    QTest::mouseClick(Pane().viewport(), Qt::LeftButton, {}, {200, 5});
    Compose({}, "ま");
    QTest::keyRelease(&Pane(), Qt::Key_A);
    Compose("ま", {});
    Press("Right");
    Compose("ま", {});
    EXPECT_EQ(Text(), "abやまま\nま\ncdや");
}

TEST_F(PaneTest, AnInputMethodReadsTheLineAndTakesItsWordBack) {
    OpenScript("ab\n\ncd");
    Press("Down");
    Compose("日本", {});
    Compose({}, "きか");
    Compose("企画", "か");
    const auto ask = [this](Qt::InputMethodQuery query) {
        QInputMethodQueryEvent event(query);
        QApplication::sendEvent(&Pane(), &event);
        return event.value(query);
    };
    EXPECT_EQ(ask(Qt::ImSurroundingText), QVariant("日本企画"));
    EXPECT_EQ(ask(Qt::ImCursorPosition), QVariant(4));
    Compose({}, {});
    QInputMethodEvent takesBack;
    takesBack.setCommitString({}, -2, 2);
    QApplication::sendEvent(&Pane(), &takesBack);
    EXPECT_EQ(Text(), "ab\n日本\ncd");
    Press("Shift+Left");
    EXPECT_EQ(ask(Qt::ImCurrentSelection), QVariant("本"));
    EXPECT_EQ(ask(Qt::ImAnchorPosition), QVariant(2));
}

// Another program takes the input method a moment before the keyboard.
TEST_F(PaneTest, GoingToAnotherProgramLeavesUnfinishedJapaneseWhereItStands) {
    OpenScript("ab");
    QFocusEvent leave(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
    Compose({}, "に");
    Compose({}, {});
    QApplication::sendEvent(&Pane(), &leave);
    EXPECT_EQ(Text(), "にab");
    Compose({}, "ほん");
    Compose({}, {}); // by Escape
    Press("Right");
    QApplication::sendEvent(&Pane(), &leave);
    EXPECT_EQ(Text(), "にab");
}

TEST_F(PaneTest, APointOffersMembersAndAParenthesisTheCall) {
    OpenScript("");
    Type("Form A { Label b_1, ba; function f(x) { this.b_");
    ASSERT_TRUE(Pane().Send(Sci::SCI_AUTOCACTIVE));
    Type("\t.valu");
    Press("Escape, Ctrl+Space, Backspace, Backspace, Backspace, Backspace"); // the list widens
    Type("wid\t; Math.pow(f(1");
    EXPECT_TRUE(Text().ends_with("this.b_1.Width; Math.pow(f(1")) << Text();
    Type(")");
    EXPECT_TRUE(Pane().Send(Sci::SCI_CALLTIPACTIVE));
    Type(")");
    EXPECT_FALSE(Pane().Send(Sci::SCI_CALLTIPACTIVE));
    Type("; /* this.");
    EXPECT_FALSE(Pane().Send(Sci::SCI_AUTOCACTIVE));
    Type(" fun");
    Press("Ctrl+Return, Return");
    EXPECT_TRUE(Text().ends_with(" function"));
}

TEST_F(PaneTest, AListBringsBackTheCaretThatWasScrolledAway) {
    OpenScript("Form A { Label abc; this." + std::string(500, '\n'));
    Pane().Select(25, 25);
    Pane().Send(Sci::SCI_LINESCROLL, 0, 400);
    Press("Ctrl+Space");
    EXPECT_TRUE(Pane().Send(Sci::SCI_AUTOCACTIVE));
    EXPECT_EQ(Pane().Send(Sci::SCI_GETFIRSTVISIBLELINE), 0);
}

TEST_F(PaneTest, TheListComesBackAfterJapaneseInput) {
    OpenScript("");
    doc_->SetText("Form A { Label abc, 日本語; ");
    Press("Ctrl+End");
    Type("this.");
    Compose({}, "にほん");
    Compose("日本", {});
    Press("Return");
    EXPECT_TRUE(Text().ends_with("this.日本語")) << Text();
}

TEST_F(PaneTest, AVeryLongListFollowsTheWord) {
    std::string text = "Form A { Label zebra";
    for (int i = 0; i < 1500; i++) text += ", b" + std::to_string(i) + ", y" + std::to_string(i);
    OpenScript(text + ";");
    Press("Ctrl+End");
    Type(" this.z\t; this.b");
    Press("Backspace");
    Type("y999\t");
    EXPECT_TRUE(Text().ends_with(" this.zebra; this.y999")) << Text().substr(text.size());
}

TEST_F(PaneTest, TheSyntaxCheckChangesNothing) {
    OpenScript("a");
    Type("b");
    Press("F7");
    EXPECT_EQ(node_.applied, "ba");
    EXPECT_TRUE(doc_->SetText("ba"));
    Press("Ctrl+Z");
    EXPECT_EQ(Text(), "a");
}

TEST_F(PaneTest, TheProjectsPaletteAndEditsAreOneStepEach) {
    OpenScript("a\n");
    node_.palette = {0, 0xFFFFFF, 0x0000FF};
    Run("edit.projectPalette");
    EXPECT_EQ(Text(), "SetPalette(2, 255, 0, 0);\na\n");
    static_cast<COzrDoc*>(doc_)->ApplyEdits({{{0, 10}, "f"}, {{1, 1}, " "}});
    EXPECT_EQ(Text(), "f (2, 255, 0, 0);\na\n");
    Press("Ctrl+Z, Ctrl+Z");
    EXPECT_EQ(Text(), "a\n");
}

TEST_F(PaneTest, BothPanesEditOneText) {
    OpenScript("ab cd");
    Pane("upperPane").Select(3, 5);
    EXPECT_EQ(doc_->GetSelectionText(), "ab");
    QTest::keyClicks(&Pane("upperPane"), "x");
    EXPECT_EQ(Text(), "ab x");
    EXPECT_TRUE(doc_->IsModified());
}

TEST_F(PaneTest, AColumnOfCaretsEndsWhenTheTextIsReplaced) {
    OpenScript("ab\ncd\nef");
    Pane().Send(Sci::SCI_SETRECTANGULARSELECTIONANCHOR, 4);
    Pane().Send(Sci::SCI_SETRECTANGULARSELECTIONCARET, 8);
    Pane().Execute("edit.delete");
    EXPECT_EQ(Text(), "ab\nc\ne");
    static_cast<COzrDoc*>(doc_)->ApplyEdits({{{0, 3}, "longer\n"}});
    EXPECT_EQ(Pane().Caret(), 10);
    doc_->SetText("x");
    Type("y");
    EXPECT_EQ(Text(), "yx");
}

TEST_F(PaneTest, ColoursForWhitePaperFollowADarkDesktop) {
    OpenScript("var a;");
    QPalette dark;
    dark.setColor(QPalette::Base, Qt::black);
    dark.setColor(QPalette::Text, Qt::white);
    const auto ground = [&] { return Pane().Send(Sci::SCI_STYLEGETBACK, OzrStyle::keyword); };
    EXPECT_EQ(ground(), 0xFFFFFF);
    Pane().setPalette(dark);
    EXPECT_EQ(ground(), 0);
    const auto choose = [&](EditorColor which, int color) {
        Settings().editor.colors[static_cast<size_t>(which)] = color;
        Q_EMIT Settings().Changed();
    };
    choose(EditorColor::Comment, 0x400000); // nearly black
    EXPECT_EQ(ground(), 0);
    const QColor comment = ColorFromReference(Pane().Send(Sci::SCI_STYLEGETFORE, OzrStyle::comment));
    EXPECT_GT(comment.lightness(), 160);
    choose(EditorColor::Background, 0xF0F0F0);
    EXPECT_EQ(ground(), 0xF0F0F0);
}

TEST_F(PaneTest, AnOutputPaneTakesTextAlthoughItIsReadOnly) {
    CSciEdit pane(Context().services.commands);
    pane.SetReadOnly(true);
    pane.AppendText("one\n");
    pane.AppendText("二", 13);
    EXPECT_EQ(pane.GetLine(1), "二");
    EXPECT_EQ(pane.GetLine(2), "");
    EXPECT_EQ(std::pair(pane.StyleAt(3), pane.StyleAt(6)), std::pair(0, 13));
    EXPECT_FALSE(pane.StateOf("edit.cut")->isEnabled);
    pane.AppendText("\nthree\nfour");
    pane.DropOldLines(17, "...");
    EXPECT_EQ(pane.GetText(), "...\nthree\nfour");
    pane.Execute("edit.clear");
    EXPECT_EQ(pane.GetText(), "");
    EXPECT_TRUE(pane.IsReadOnly());
}

TEST_F(PaneTest, AnOutputPaneKeepsItsEndInSightWhenItShrinks) {
    CSciEdit pane(Context().services.commands);
    pane.resize(300, 400);
    pane.show();
    pane.AppendText(QString(100, '\n'));
    pane.resize(300, 100);
    Settle();
    EXPECT_GE(pane.Send(Sci::SCI_GETFIRSTVISIBLELINE) + pane.Send(Sci::SCI_LINESONSCREEN), 100);
}

} // namespace
