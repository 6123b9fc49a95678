#include "designer/editor/documents/printing.h"
#include "designer/editor/documents/rescued_text.h"
#include "designer/editor/pane/text_changes.h"
#include "designer/editor/viewers/binary_edit.h"
#include "designer/editor/viewers/image_editor.h"
#include "designer/editor/viewers/unicode_viewer.h"
#include "tests/editor/editor_test.h"

#include <QBuffer>
#include <QDir>
#include <QLabel>
#include <QPrinter>
#include <QPushButton>
#include <QScrollBar>
#include <QTest>
#include <csignal>
#include <filesystem>
#include <sys/resource.h>

namespace {

using namespace std::string_literals;

const std::string mark = "\xEF\xBB\xBF";

class DocumentTest : public EditorTest {
protected:
    int PrintedPages(int from = 0, int to = 0) {
        QPrinter printer;
        printer.setOutputFileName(node_.folder + "/printed.pdf");
        printer.setFromTo(from, to);
        PrintPages(doc_->Editor(), printer, "name", true);
        return static_cast<int>(
            QByteArray::fromStdString(*ReadFileToString(printer.outputFileName())).count("/Type /Page\n"));
    }

    bool StatusShows(const QString& text) {
        return std::ranges::any_of(Frame().findChildren<QLabel*>(),
                                   [&](const QLabel* label) { return label->text().contains(text); });
    }
};

TEST_F(DocumentTest, ASavedFileDiffersByTheEditAlone) {
    const std::string texts[] = {"これは表示するソースの\r\n内容と機能です",
                                 "日本語の文章を\n編集して\r\n保存する\n",
                                 std::string(2000, 'a') + "これは日本語です"};
    for (const TextEncoding encoding : {encodingSjis, encodingJis, encodingEuc, encodingUtf8, encodingUtf16})
        for (const std::string& text : texts)
            for (const bool hasMark : {true, encoding == encodingUtf16}) {
                OpenInProject("txt", ConvertUtf8ToEncoding(text, encoding, hasMark).bytes);
                ASSERT_EQ(Text(), text) << encoding;
                Type("x");
                Press("Ctrl+S");
                EXPECT_EQ(Saved(), ConvertUtf8ToEncoding('x' + text, encoding, hasMark).bytes) << encoding;
            }
    for (const std::string& bytes : {""s, "a"s, mark, "\xFF\xFE"s}) {
        OpenInProject("txt", bytes);
        Press("X, Backspace, Ctrl+S");
        EXPECT_EQ(Saved(), bytes);
    }
    OpenLoose("txt", "あ");
    Press("Ctrl+S");
    EXPECT_EQ(Saved(), mark + "あ");
    for (const auto& [kind, text] : {std::pair("sh", "#!/bin/sh\n# 店\n"s), std::pair("json", "[]\n"s)}) {
        OpenLoose(kind, text);
        Press("X, Backspace, Ctrl+S");
        EXPECT_EQ(Saved(), text);
    }
}

TEST_F(DocumentTest, TitlesTellWhatIsModifiedOrProtected) {
    OpenScript("a");
    node_.stored->OpenReadOnly();
    Type("b");
    EXPECT_EQ(doc_->Title(), "P:Main(file.ozr) [modified][read-only]");
    OpenLoose("txt", "a");
    EXPECT_EQ(doc_->Title(), "file.txt ");
}

TEST_F(DocumentTest, AsksBeforeACharacterIsLost) {
    OpenScript("a\r\n");
    Press("Ctrl+End");
    Compose("〜é", {});
    ExpectBox("\"é\" in line 2, column 2", "Cancel");
    Press("Ctrl+S");
    EXPECT_EQ(Saved(), "a\r\n");
    EXPECT_TRUE(doc_->IsModified());
    ExpectBox("ShiftJIS", "Save as UTF-8");
    Press("Ctrl+S, X, Ctrl+S");
    EXPECT_EQ(Saved(), mark + "a\r\n〜éx");
    EXPECT_EQ(node_.applied, "a\r\n〜éx");

    OpenScript("#encoding \"SJIS\"\n"); // which counts only without a mark
    Compose("한", {});
    ExpectBox("ShiftJIS", "Save as UTF-8");
    Press("Ctrl+S");
    EXPECT_EQ(Saved(), mark + "한#encoding \"SJIS\"\n");
}

TEST_F(DocumentTest, ANewEncodingLineCountsInAScriptOfNoProject) {
    const std::string line = "#encoding \"EUC-JP\"\n";
    const std::pair<std::string, std::string> cases[] = {{"/* \x93\xFA\x96\x7B */", "/* \xC6\xFC\xCB\xDC */"},
                                                         {mark + "/* 日本 */", "/* 日本 */"}};
    for (const auto& [before, after] : cases) {
        OpenLoose("ozr", before);
        doc_->SetText(line + "/* 日本 */");
        Press("Ctrl+S");
        EXPECT_EQ(Saved(), (before.starts_with(mark) ? mark : "") + line + after);
    }
}

TEST_F(DocumentTest, AnEncodingCommandReadsWhatWasSaved) {
    OpenScript("a");
    Compose("ｱｲ", {});
    Press("Ctrl+S");
    Run("encoding.euc");
    EXPECT_EQ(Text(), "渦a");
    EXPECT_FALSE(doc_->IsModified() || doc_->Editor().CanUndo());
    Run("encoding.shiftJis");
    EXPECT_EQ(Text(), "ｱｲa");

    for (const std::string text : {"a", "日本語のテキスト"}) {
        OpenScript(text);
        Run("encoding.utf8");
        EXPECT_TRUE(doc_->IsModified());
        Press("X, Ctrl+Z, Ctrl+S");
        EXPECT_EQ(Saved(), mark + text);
        EXPECT_FALSE(doc_->IsModified());
    }
}

TEST_F(DocumentTest, WhatCannotBeWrittenStaysAsItIs) {
    OpenInProject("txt", "a");
    const QString first = doc_->Path();
    Type("b");
    QDir().rename(Path("work"), Path("away"));
    ExpectBox("file.txt");
    EXPECT_FALSE(doc_->Save());
    EXPECT_TRUE(doc_->IsModified());
    const std::vector<FoundRescue> kept = FindRescued(GetServices().places, {});
    ASSERT_EQ(kept.size(), 1); // the program may end here
    EXPECT_TRUE(kept[0].text.content.ends_with("ba"));

    QDir().rename(Path("away"), Path("work"));
    node_.stored->OpenReadOnly();
    ChooseFile(Path("work/file.xml"));
    ExpectBox("file.xml");
    EXPECT_FALSE(doc_->Save());
    ChooseFile(Path("work/other.txt"));
    EXPECT_TRUE(doc_->Save());
    EXPECT_EQ(doc_->Title(), "P:other.txt ");
    EXPECT_EQ(Saved(), "ba");
    EXPECT_EQ(ReadFileToString(first), "a");
}

TEST_F(DocumentTest, AnotherVersionIsNeverWrittenOverUnasked) {
    const struct {
        const char *button, *saved, *text;
        bool isModified;
    } cases[] = {{"Cancel", "theirs", "mine: a", true},
                 {"Reload", "theirs", "theirs", false},
                 {"Write Over It", "mine: a", "mine: a", false}};
    for (const auto& each : cases) {
        OpenInProject("txt", "a");
        Type("mine: ");
        Write("work/file.txt", "theirs");
        ExpectBox("changed elsewhere", each.button);
        Press("Ctrl+S");
        EXPECT_EQ(Saved(), each.saved);
        EXPECT_EQ(Text(), each.text);
        EXPECT_EQ(doc_->IsModified(), each.isModified);
    }
    Press("X, Ctrl+S");
    EXPECT_EQ(Saved().size(), 8u);
}

TEST_F(DocumentTest, AYesHoldsForTheVersionThatWasAskedAbout) {
    OpenInProject("txt", "a");
    Type("mine: ");
    Write("work/file.txt", "theirs");
    OnNextDialog([&](QWidget& box) {
        Write("work/file.txt", "theirs, and more");
        PressButton(box, "Write Over It");
    });
    ExpectBox("changed elsewhere", "Cancel");
    Press("Ctrl+S");
    EXPECT_EQ(Saved(), "theirs, and more");

    OpenInProject("txt", "a");
    Write("work/file.txt", "theirs");
    Press("Ctrl+S"); // with no change of one's own there is nothing to ask
    EXPECT_EQ(Saved(), "theirs");
}

TEST_F(DocumentTest, AnUnmodifiedTextFollowsItsFileWithItsMarks) {
    OpenInProject("txt", "one\ntwo\nthree\nfour\n");
    Pane().MarkerAdd(2, Marker::Bookmark);
    Pane().Select(8, 13);
    Write("work/file.txt", "zero\none\nTWO\nthree\nfour!\n");
    Documents().FollowFiles();
    EXPECT_EQ(Text(), "zero\none\nTWO\nthree\nfour!\n");
    EXPECT_EQ(Selected(), "three");
    EXPECT_EQ(doc_->GetMarkerRanges(Marker::Bookmark).size(), 1u);
    EXPECT_EQ(Pane().Send(Sci::SCI_MARKERNEXT, 0, 1 << static_cast<int>(Marker::Bookmark)), 3);
    EXPECT_FALSE(doc_->IsModified());
    Press("Ctrl+Z");
    EXPECT_EQ(Text(), "one\ntwo\nthree\nfour\n");
    EXPECT_TRUE(doc_->IsModified());

    node_.isGuarded = true; // by a test run
    OpenInProject("txt", "a");
    Write("work/file.txt", "b");
    Documents().FollowFiles();
    EXPECT_EQ(Text(), "a");
}

TEST_F(DocumentTest, ATextWhoseFileHasGoneDoesNotCloseUnasked) {
    OpenInProject("txt", "a");
    std::filesystem::remove(doc_->Path().toStdString());
    const auto startFolder = std::filesystem::current_path();
    std::filesystem::current_path("/proc"); // nobody may write there, which says nothing about the file
    EXPECT_FALSE(doc_->IsWriteProtected());
    std::filesystem::current_path(startFolder);
    ExpectBox("deleted elsewhere", "Yes");
    EXPECT_TRUE(doc_->SaveModified());
    EXPECT_EQ(Saved(), "a");
    EXPECT_TRUE(doc_->SaveModified());
}

TEST(TextChanges, LeadFromOneTextToTheOther) {
    const char* const texts[] = {"",         "a",     "a\n", "b\na\n", "a\nb\nc\n", "x\na\nc\nb\r\n",
                                 "あ\nい\n", "う\nい"};
    for (const std::string before : texts)
        for (const std::string after : texts) {
            std::string text = before;
            ApplyEdits(text, ChangesBetween(before, after));
            EXPECT_EQ(text, after) << before;
        }
}

const std::string binary = "\0\1\2\xFF\xFE\x80"s;

TEST_F(DocumentTest, BytesAreOverwrittenInsertedAndUndone) {
    OpenLoose("bin", binary);
    Type("4");
    EXPECT_EQ(Text().front(), 4);
    Type("1x");
    Press("Ins, Tab");
    Compose("あ", {});
    Press("Del, Ctrl+End, Backspace, Shift+Left, Shift+Left, Ctrl+X, Ctrl+Home, Ctrl+V, Ctrl+S");
    EXPECT_EQ(Saved(), "\xFF\xFE"
                       "A\x82\xA0\2");
    EXPECT_EQ(doc_->Title(), "file.bin ");
    while (IsEnabled("edit.undo")) Run("edit.undo");
    EXPECT_EQ(Text(), binary);
    EXPECT_TRUE(doc_->IsModified());
    while (IsEnabled("edit.redo")) Run("edit.redo");
    EXPECT_FALSE(doc_->IsModified());
}

TEST_F(DocumentTest, BytesAreFoundAndJumpedTo) {
    OpenLoose("bin", binary + "AB" + std::string(4000, '\0') + "AB");
    auto& editor = *doc_->Frame()->findChild<CBinaryEdit*>();
    OnNextDialog([&](QWidget&) { Type("41 42\n"); });
    Press("F3");
    EXPECT_EQ(editor.SelectionBegin(), 6);
    Press("F3");
    EXPECT_EQ(std::pair(editor.SelectionBegin(), editor.SelectionLength()), std::pair(4008L, 2L));
    EXPECT_GT(editor.verticalScrollBar()->value(), 0);
    ExpectBox("41 42");
    Press("F3, Shift+F3, Right");
    OnNextDialog([&](QWidget&) { Type("+10\n"); });
    Press("Ctrl+G");
    EXPECT_EQ(editor.GetCaret(), 25);
    EXPECT_GT(PrintedPages(), 2);
}

TEST_F(DocumentTest, APictureZoomsAndIsNeverWritten) {
    QImage image(100, 50, QImage::Format_RGB32);
    image.fill(Qt::red);
    QBuffer png;
    image.save(&png, "png");
    OpenLoose("PNG", png.data().toStdString());
    QWidget& area = *doc_->Frame()->findChild<CImageEditor*>()->viewport();
    Run("image.zoomOut");
    QTest::mouseClick(&area, Qt::LeftButton, {}, {10, 10});
    Run("image.zoomIn");
    Run("image.zoomOut");
    EXPECT_TRUE(StatusShows("(20, 20)") && StatusShows("50%"));
    EXPECT_EQ(area.grab().toImage().pixelColor(49, 24), Qt::red);
    EXPECT_EQ(area.grab().toImage().pixelColor(50, 24), Qt::darkGray);
    EXPECT_FALSE(IsEnabled("file.save"));
    EXPECT_TRUE(doc_->Save());
    EXPECT_EQ(Saved(), png.data().toStdString());
    EXPECT_EQ(PrintedPages(), 1);

    OpenLoose("png", png.data().left(30).toStdString());
    EXPECT_EQ(doc_->Frame()->findChild<CImageEditor*>()->viewport()->grab().toImage().pixelColor(5, 5),
              Qt::darkGray);
}

TEST_F(DocumentTest, TheUnicodeViewerFindsButDoesNotChange) {
    OpenLoose("txt", mark + "é one\r\nÉ two", true);
    const auto& pane = *doc_->Frame()->findChild<CUnicodeWnd*>("mainPane");
    Press("Shift+Right, Ctrl+F3, X, Del");
    EXPECT_EQ(pane.textCursor().selectionStart(), 6);
    EXPECT_TRUE(StatusShows("00c9"));
    Press("F3");
    EXPECT_EQ(pane.textCursor().selectionStart(), 0);
    Press("Ctrl+End, Ctrl+A");
    EXPECT_TRUE(StatusShows("00e9"));
    EXPECT_EQ(doc_->GetContent(), mark + "é one\r\nÉ two");
}

TEST_F(DocumentTest, PrintsOnlyTheWantedPages) {
    OpenScript(std::string(200, '\n') + "end");
    const int pages = PrintedPages();
    EXPECT_GT(pages, 2);
    EXPECT_EQ(PrintedPages(2, 99), pages - 1);
}

TEST_F(DocumentTest, PrintsALineOfSeveralPagesWhole) {
    size_t page = 0; // letters that fill one
    for (size_t step = 1 << 13; step > 0; step /= 2) {
        OpenScript(std::string(page + step, 'x'));
        if (PrintedPages() == 1) page += step;
    }
    OpenScript(std::string(3 * page, 'x'));
    EXPECT_EQ(PrintedPages(), 3);
}

TEST_F(DocumentTest, APdfThatTheDiskHasCutIsToldAndRemoved) {
    OpenScript(std::string(200, '\n') + "end");
    QPrinter printer;
    printer.setOutputFileName(node_.folder + "/printed.pdf");
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full{1000, usual.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    ExpectBox("printed.pdf");
    setrlimit(RLIMIT_FSIZE, &full);
    PrintPages(doc_->Editor(), printer, "name", true);
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_FALSE(QFile::exists(printer.outputFileName()));
}

} // namespace
