// The same text is the same date, or none, wherever somebody types or pastes it.
#include "platform/base/text/codepage.h"
#include "platform/ui/services/clipboard.h"
#include "tests/flexview/grid_fixture.h"

using namespace plat;

class EnteredDates : public FormTest {
protected:
    // What becomes of the text in an empty field or cell.
    std::string Enter(const std::string& place, const std::string& text, bool pastes) {
        Run("//.main." + place + ".SetFocus();");
        if (pastes) {
            SetClipboardText(WideFromUtf8(text));
            PressKey(View(), 'V', false, true);
        } else {
            Type(WideFromUtf8(text));
        }
        PressKey(View(), VK_RETURN);
        EXPECT_TRUE(Settle());
        Run("print(//.main." + (place == "grid" ? "grid.GetRow(0).c" : place) + ".Value);");
        return std::exchange(printed, {});
    }
};

TEST_F(EnteredDates, AreTheSameInFieldsAndCells) {
    const struct {
        const char *format, *text, *date;
    } cases[] = {
        {"DD.MM.YY", "5.1.2026", "2026/01/05"},
        {"YY/MM/DD", "2012/5/6", "2012/05/06"},
        {"YY/MM/DD", "20120506", "2012/05/06"},
        {"YYMMDD", "20120506", "2012/05/06"},
        {"DD.MM.YYYY", "5/2/26", "2026/02/05"},
        {"DD.MM.YYYY", "5-2-26", "2026/02/05"},
        {"DD.MM.YYYY", "050226", "2026/02/05"},
        {"DD.MM.YYYY", "2005.2026", "2026/05/20"},
        {"DD.MM.YYYY", "5.122026", "2026/12/05"}, // a DateEdit shows the second dot by itself
        {"DD.MM.YYYY", "5 Feb 2026", "2026/02/05"},
        {"DD.MM.YYYY", "2026/02/05", "2026/02/05"},
        {"DD.MM.YYYY", "2026-2-5", "2026/02/05"},
        {"DD.MM.YYYY", "20260205", "2026/02/05"},
        {"DD.MM.YYYY", "31.02.2026", ""},
        {"DD.MM.YYYY", "5.2.2", ""},
        {"DD.MM.YYYY", "5.2.2026 7", ""},
        {"MM/DD/YYYY", "2-5-26", "2026/02/05"},
        {"MM/DD/YYYY", "02/2026", ""},
        {"MM/DD/YYYY", "26/02/05", ""},
        {"", "2026/0205", "2026/02/05"},
        {"", "260205", "2026/02/05"},
        {"", "26.2.5", "2026/02/05"},
        {"", "20/12/2026", ""},
        {"", "2023/02/29", ""},
        {"HH24:MI", "2:30 PM", ""},
        {"HH24:MI", "2530", ""},
        {"WSWYY.MM.DD", "H31.5.1", "2019/05/01"},
    };
    for (const auto& [format, text, date] : cases) {
        std::string source = "Form main {";
        for (const char* begun :
             {"DateEdit edit { Height = 20;", "TextBox:Date box { Y = 30; Height = 20;",
              "FlexView grid { Y = 60; Width = 200; Height = 90; FlexRecord r { FlexTextBox:Date c {"})
            source.append(begun).append(" Format = \"").append(format).append("\"; }");
        OpenSource(source + " } } }");
        for (const bool pastes : {false, true})
            for (const char* place : {"edit", "box", "grid"}) {
                Run("//.main.edit.Clear(); //.main.box.Clear(); //.main.grid.ClearRows(); "
                    "//.main.grid.InsertRow();");
                EXPECT_EQ(Enter(place, text, pastes), date)
                    << place << pastes << ' ' << format << ' ' << text;
            }
    }
}

TEST_F(EnteredDates, AndNumbersOfAFileAreReadAsAWholeOrNotAtAll) {
    OpenSource(
        "Form main { FlexView g { FlexRecord r { FlexTextBox:Number n { Value = 7; } FlexTextBox:Date d {"
        " Format = \"DD.MM.YYYY\"; } } } }");
    Run("var d = csv {\n\"1,234.50\",5.2.26\n\"1.234,50\",5/2/2026\n12.5 kg,2026/02/05\n}; //.main.g << d;"
        "for (var r = //.main.g.GetRow(); !r.End; r.MoveNext()) print(Str(r.n) + \"|\" + Str(r.d) + \" \");");
    EXPECT_EQ(printed, "1234.5|2026/02/05 0| 12.5|2026/02/05 ");
}
