#include "designer/editor/documents/file_text.h"
#include "designer/editor/viewers/edited_bytes.h"

#include <gtest/gtest.h>
#include <random>

namespace {

using namespace std::string_literals;

// Reads the bytes, types an "x" behind the first "a", and encodes the text again.
EncodedText Edited(const std::string& bytes, TextEncoding encoding) {
    FileText file;
    std::string text = file.Read(bytes, encoding);
    text.insert(text.find('a') + 1, "x");
    return file.Encode(text, file.Encoding(), file.HasMark());
}

TEST(FileText, KeepsEveryByteThatWasNotEdited) {
    const struct {
        TextEncoding encoding;
        std::string before, after;
    } cases[] = {
        {encodingSjis, "a\x87\x90\n\x81\xE0\n\xEE\xE0", "ax\x87\x90\n\x81\xE0\n\xEE\xE0"}, // second codes
        {encodingSjis, "\xEE\xE0\na\xFB\xFC", "\xEE\xE0\nax\xFB\xFC"},                     // and usual ones
        {encodingSjis, "\xFB\xFC\na\xEE\xE0", "\xFB\xFC\nax\xEE\xE0"},
        {encodingSjis, "a\n\x85\x40\n\0z"s, "ax\n\x85\x40\n\0z"s},
        {encodingUtf8,
         "\xEF\xBB\xBF"
         "a\r\n\xFF\n",
         "\xEF\xBB\xBF"
         "ax\r\n\xFF\n"},
        {encodingUtf16,
         "\xFF\xFE"
         "a\0\n\0\0\xD8"s,
         "\xFF\xFE"
         "a\0x\0\n\0\0\xD8"s},
        {encodingJis, "a\n\x1B$@$\"\x1B(J\n", "ax\n\x1B$@$\"\x1B(J\n"},
        {encodingJis, "\x1B$(D0#0$\x1B(B\na\x1B$(Dl?\x1B(B\n",
         "\x1B$(D0#0$\x1B(B\nax\x1B$(Dl?\x1B(B\n"}, // kanji that narrow text lacks
        {encodingPlain, "a\x1B$B$\"\x1B$(D0#\n12\n", "ax\x1B$B$\"\x1B$(D0#\n12\n"}, // torn
        {encodingLatin1, "a\xDF\x80\x81", "ax\xDF\x80\x81"}};
    for (const auto& each : cases) {
        const EncodedText saved = Edited(each.before, each.encoding);
        EXPECT_EQ(saved.bytes, each.after);
        EXPECT_FALSE(saved.firstLoss);
    }
}

TEST(FileText, HoldsWhatMarkupDeclares) {
    const std::string sjis = "<?xml version=\"1.0\" encoding=\"Shift_JIS\"?><a>";
    const std::string utf8 = "<?xml version='1.0' encoding='UTF-8'?><a>";
    const std::string page =
        "<!DOCTYPE html><html><meta http-equiv=\"x\" content=\"text/html; charset=x-sjis\">";
    const std::string sheet = "<?xml version=\"1.0\"?><xsl:stylesheet>表";
    const struct {
        std::string stored, before, typed, after;
    } cases[] = {
        {sjis, sjis, sjis + "表", sjis + "\x95\x5C"},
        {sjis + "\xCF\xB2", sjis + "ﾏｲ", sjis + "ﾏｲ表", sjis + "\xCF\xB2\x95\x5C"}, // looks like UTF-8
        {page, page, page + "表", page + "\x95\x5C"},
        {"<?xml version=\"1.0\" encoding=\"EUC-JP\"?>", "<?xml version=\"1.0\" encoding=\"EUC-JP\"?>",
         "<?xml version=\"1.0\" encoding=\"EUC-JP\"?>表",
         "<?xml version=\"1.0\" encoding=\"EUC-JP\"?>\xC9\xBD"},
        {utf8, utf8, utf8 + "表", utf8 + "表"},
        {sjis, sjis, utf8 + "表", utf8 + "表"}, // the line itself is edited
        {utf8 + "表", utf8 + "表", sjis + "表", sjis + "\x95\x5C"},
        {sjis + "表", sjis + "表", sjis + "表x", sjis + "表x"}, // somebody has written it wrong
        {"<html><!-- " + page + " -->表", "<html><!-- " + page + " -->表", "<html><!-- " + page + " -->表x",
         "<html><!-- " + page + " -->表x"},
        {sheet, sheet, sheet + page, sheet + page}, // makes such pages
        {utf8 + "\x95\x5C\x8F\xF4", utf8 + "表畳", utf8 + "表畳x", utf8 + "\x95\x5C\x8F\xF4x"},
        {"\xEF\xBB\xBF" + sjis, sjis, sjis + "表", "\xEF\xBB\xBF" + sjis + "表"}, // the mark wins
        {"<a charset=\"sjis\">", "<a charset=\"sjis\">", "<a charset=\"sjis\">表", "<a charset=\"sjis\">表"},
    };
    for (const auto& each : cases) {
        FileText file;
        EXPECT_EQ(file.Read(each.stored, encodingPlain), each.before);
        EXPECT_EQ(file.Encode(each.typed, file.EncodingForMarkup(each.typed), file.HasMark()).bytes,
                  each.after);
    }
}

TEST(FileText, TellsOfDamageInAnEditedLine) {
    EXPECT_EQ(Edited("a\0\0\xD8"s, encodingUtf16).firstLoss, 2u);
    EXPECT_EQ(Edited("b\na\x85\x40\n", encodingSjis).firstLoss, 4u);
}

TEST(FileText, LosesNoDamagedByteUnseenToAnotherEncoding) {
    FileText file;
    const std::string text = file.Read("M\xFCller\na\n", encodingSjis);
    EXPECT_EQ(file.Encode(text, encodingUtf8, false).firstLoss, 1u);
    const EncodedText latin = file.Encode(text + "ü", encodingLatin1, false);
    EXPECT_EQ(latin.bytes, "M\xFCller\na\n\xFC");
    EXPECT_FALSE(latin.firstLoss);
}

TEST(EditedBytes, UndoesAnySeriesOfEdits) {
    std::mt19937 random(1);
    EditedBytes bytes;
    bytes.SetData("0123456789");
    for (int i = 0; i < 300; ++i) {
        const int64_t position = random() % (bytes.Size() + 1);
        bytes.Replace(position, random() % (bytes.Size() - position + 1), std::string(random() % 4, char(i)));
        if (random() % 4 == 0 && bytes.CanUndo()) bytes.Undo();
        if (random() % 8 == 0 && bytes.CanRedo()) bytes.Redo();
    }
    while (bytes.CanUndo()) bytes.Undo();
    EXPECT_EQ(bytes.Data(), "0123456789");
    EXPECT_FALSE(bytes.IsModified());
}

TEST(EditedBytes, LosesASavePointThatIsPassed) {
    EditedBytes bytes;
    bytes.Replace(0, 0, "a");
    bytes.SetSavePoint();
    bytes.Undo();
    bytes.Replace(0, 0, "b");
    EXPECT_TRUE(bytes.IsModified());
}

TEST(EditedBytes, ReadsPatternsAndOffsets) {
    EXPECT_EQ(BytePattern("41  4a"), "AJ");
    for (const char* text : {"41 42 ", " 41", "414", "41 4", "xy"}) EXPECT_EQ(BytePattern(text), text);
    EXPECT_EQ(OffsetOf(u" 1F", 5), 31);
    EXPECT_EQ(OffsetOf(u"-2", 5), 3);
    EXPECT_EQ(OffsetOf(u"+1x", 5), 20);
    EXPECT_GT(OffsetOf(u"FFFFFFFFFFFFFFFFFFFFFF", 0), 0);
}

} // namespace
