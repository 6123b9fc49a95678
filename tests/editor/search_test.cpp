#include "designer/editor/pane/markers.h"
#include "designer/editor/search/search_hit.h"
#include "tests/editor/editor_test.h"

#include <QAbstractButton>
#include <QComboBox>

namespace {

class SearchTest : public EditorTest {
protected:
    void Seek(const QString& text, SearchOptions options = {}, const QString& replacement = {}) {
        Context().search = {text, replacement, options};
    }

    static void Enter(QWidget& dialog, const char* field, const QString& text) {
        Find<QComboBox>(dialog, field).setEditText(text);
    }
    static void Push(QWidget& dialog, const char* button) { Find<QAbstractButton>(dialog, button).click(); }

    // The beginnings of what the key selects, one after the other.
    std::vector<int> Stops(const char* key, int count) {
        std::vector<int> stops;
        while (count-- > 0) {
            Press(key);
            stops.push_back(Pane().Selection().start);
        }
        return stops;
    }
};

TEST(SearchHit, IsWhereItsLineHasGone) {
    const QStringList hits = {"/a.txt(1): x = 0;", "/a.txt(3): x = 0;", "/a.txt(3): x = 0;",
                              "/b.txt(9): x = 0;", "/a.txt(4): last x"};
    const struct {
        const char* text;
        int chosen, line;
    } cases[] = {
        {"x = 0;\n\nx = 0;\nlast x", 1, 3},         // as it was
        {"\r\n\r\nx = 0;\r\n\r\nx = 0;\r\n", 1, 5}, // two lines came above
        {"\n\nx = 0;\n\nx = 0;\n", 0, 3},           // the first of two
        {"\n\nx = 0;\n", 1, 3},                     // one has gone
        {"\nlast x\nx = 0; // other\n", 4, 2},
        {"", 4, 4},
    };
    for (const auto& each : cases) EXPECT_EQ(LineOfHit(each.text, hits, each.chosen), each.line) << each.text;
}

TEST_F(SearchTest, GoesBothWaysAndWraps) {
    OpenLoose("txt", "aaa");
    Seek("A");
    EXPECT_EQ(Stops("F3", 4), (std::vector{0, 1, 2, 0}));
    EXPECT_EQ(Stops("Shift+F3", 4), (std::vector{2, 1, 0, 2}));
    Seek("a", {.wraps = false});
    ExpectBox("\"a\"");
    EXPECT_EQ(Stops("F3", 1), std::vector{2});

    OpenLoose("txt", "あ\r\nか\r\nい");
    Seek("^", {.isExpression = true});
    EXPECT_EQ(Stops("F3", 4), (std::vector{0, 5, 10, 0}));
    Seek("$", {.isExpression = true});
    EXPECT_EQ(Stops("Shift+F3", 4), (std::vector{13, 8, 3, 13}));
    Seek("[あい]", {.isExpression = true});
    EXPECT_EQ(Stops("Shift+F3", 2), (std::vector{10, 0}));
}

TEST_F(SearchTest, FindsUpwardsFarAway) {
    OpenLoose("txt", "x1\n" + std::string(5000, '\n') + "x");
    Press("Ctrl+End");
    Seek("x\\d", {.isExpression = true});
    EXPECT_EQ(Stops("Shift+F3", 1), std::vector{0});
}

TEST_F(SearchTest, ShowsTheWholeMatchAfterALongLine) {
    OpenLoose("txt", "one two\n" + std::string(5000, '-'));
    Press("Ctrl+End");
    EXPECT_GT(Pane().Send(Sci::SCI_GETXOFFSET), 0);
    Seek("two");
    Press("F3");
    EXPECT_EQ(Pane().Send(Sci::SCI_GETXOFFSET), 0);
}

TEST_F(SearchTest, ReplacesAllInOneStep) {
    constexpr SearchOptions expression{.isExpression = true};
    const struct {
        const char *text, *find, *replacement;
        SearchOptions options;
        const char* expected;
    } cases[] = {{"aAa", "a", "xa", {}, "xaxaxa"},
                 {"aAa", "a", "", {.matchCase = true}, "A"},
                 {"ab a ba", "a", "\\1", {.wholeWord = true}, "ab \\1 ba"},
                 {"a\tb\r\nc", "\\tb\\r\\n", "\\x41", {.hasEscapes = true}, "aAc"},
                 {"あかい aあb", "[あい]", "_", expression, "_か_ a_b"},
                 {"k=値;", "\\(\\w\\)=\\(.\\)", "\\2\\t\\1\\\\\\0\\9", expression, "値\tk\\k=値;"},
                 {"a\r\nb", "^", ">", expression, ">a\r\n>b"},
                 {"a\r\nb", "$", ";", expression, "a;\r\nb;"},
                 {"あxxい", "x*", "-", expression, "-あ--い"},
                 {"\xEF\xBB\xBF\xFF"
                  "a\xE3",
                  "a.*", "b", expression,
                  "\xFF"
                  "b\xE3"}};
    for (const auto& each : cases) {
        OpenLoose("txt", each.text);
        Seek(each.find, each.options, each.replacement);
        Pane().Search().ReplaceAll(false);
        EXPECT_EQ(Text(), each.expected);
        Press("Ctrl+Z");
        EXPECT_FALSE(doc_->IsModified()) << each.find;
    }
}

TEST_F(SearchTest, TellsWhyNothingHappens) {
    OpenLoose("txt", "あ");
    Seek("[a", {.isExpression = true});
    ExpectBox("has no matching ]");
    Pane().Search().FindNext(false);
    Seek("\\xE3", {.hasEscapes = true}, "x");
    ExpectBox("\\xE3");
    Pane().Search().ReplaceAll(false);
    Seek("あ", {.hasEscapes = true}, "\\xE3");
    Pane().Search().ReplaceAll(false);
    Seek("あ");
    ExpectBox("elect");
    Pane().Search().ReplaceAll(true);
    EXPECT_FALSE(doc_->IsModified());
}

TEST_F(SearchTest, TheReplaceDialogChangesWhatIsShown) {
    OpenLoose("txt", "a1 a2 a3 a4\na5\na6");
    Seek({}, {.upwards = true});
    Pane().Select(9, 9);
    OnNextDialog([&](QWidget& dialog) {
        Enter(dialog, "search.text", "a");
        Enter(dialog, "search.replacement", "bb");
        Push(dialog, "search.findNext");
        Push(dialog, "search.replace");
        EXPECT_EQ(Text(), "a1 a2 bb3 a4\na5\na6");
        EXPECT_EQ(Pane().Selection().start, 3);
        Push(dialog, "search.expression");
        Enter(dialog, "search.text", "^");
        Pane().Select(Pane().LineStart(1), Pane().LineStart(2));
        Push(dialog, "search.replaceInSelection");
        EXPECT_EQ(Selected(), "bba5\n");
        Push(dialog, "editor.cancel");
    });
    Press("Ctrl+H");
    EXPECT_EQ(Text(), "a1 a2 bb3 a4\nbba5\na6");
    EXPECT_EQ(Settings().findTexts.Texts(), QStringList({"^", "a"}));
}

TEST_F(SearchTest, TheFindDialogMarksLines) {
    OpenLoose("txt", "a\tb\n1\n2\nc");
    Seek({}, {.hasEscapes = true, .wholeWord = true});
    Press("Shift+End");
    OnNextDialog([&](QWidget& dialog) {
        EXPECT_EQ(dialog.findChild<QComboBox*>("search.text")->currentText(), "a\\tb");
        Push(dialog, "search.expression");
        Enter(dialog, "search.text", "");
        Push(dialog, "search.markLines");
        EXPECT_TRUE(dialog.isVisible());
        Enter(dialog, "search.text", "[0123456789]");
        Push(dialog, "search.markLines");
    });
    Press("Ctrl+F");
    EXPECT_FALSE(Context().search.options.wholeWord);
    EXPECT_EQ(MarkedLines(Pane(), Marker::Bookmark), (std::vector{1, 2}));

    OnNextDialog([&](QWidget&) { Type("99\n"); });
    Press("Ctrl+G");
    EXPECT_EQ(Pane().GetCurrentLine(), 3);
}

TEST_F(SearchTest, FindInFilesSeeksTheTextAsTyped) {
    OpenInProject("txt", "no\n-a \"\x82\xA0\" b\n");
    OnNextDialog([&](QWidget& dialog) {
        EXPECT_EQ(dialog.findChild<QComboBox*>("search.folder")->currentText(), node_.folder);
        Enter(dialog, "search.text", "-a \"あ\"");
        Enter(dialog, "search.fileTypes", "");
        Push(dialog, "search.find");
    });
    Press("Ctrl+Shift+F");
    const QString lines = OutputText(OutputPage::Search);
    EXPECT_TRUE(lines.contains(doc_->Path() + "(2): -a \"あ\" b")) << lines.toStdString();
}

} // namespace
