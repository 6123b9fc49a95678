// The rules of entry, without windows. In a row of keys "<" and ">" are Left and Right, "^" and "v" Up and
// Down, "~" Backspace, "!" Delete, and "*" selects all.
#include "engine/controls/entry/calculator.h"
#include "engine/controls/entry/date_field_editor.h"
#include "engine/controls/entry/input_mask.h"
#include "engine/controls/entry/input_text.h"
#include "engine/controls/entry/number_entry.h"
#include "engine/controls/entry/typed_value.h"
#include "engine/lang/ozr_lang_context.h"
#include "platform/base/text/codepage.h"

#include <gtest/gtest.h>

#include <random>

namespace {

plat::Text Wide(std::string_view text) {
    return plat::WideFromUtf8(text);
}

// "[" and "]" stand around a selection, "|" for the caret.
std::string Marked(const EditState& state) {
    plat::Text text = state.text;
    text.insert(state.end, state.HasSelection() ? u"]" : u"|");
    if (state.HasSelection()) text.insert(state.start, u"[");
    return plat::Utf8FromWide(text);
}

const OzrLocale& Locale() {
    static const OzrLocale locale = [] {
        OzrLocale made = OzrLangContext::BuiltIn().Locale();
        std::array<std::string, 7> names{"月", "火", "水", "木", "金", "土", "日"};
        for (std::string& name : names) name = plat::NarrowFromUtf8(name);
        made.SetDayNames(names);
        return made;
    }();
    return locale;
}

double Serial(const char* date) {
    return ParseDateText(nullptr, date);
}

} // namespace

TEST(InputText, AdmitsByClassAndBudget) {
    const struct {
        const char* text;
        int budget, classes, flags;
        const char* result;
    } cases[] = {
        {"a\r\nb", 0, 0, InputFlag::LineBreaks, "a b"},
        {"a\r\n\tb", 0, 0, InputFlag::SingleLine, "a  b"},
        {"a b\n", 0, 0, InputFlag::DropBlanks, "ab\n"},
        {"a1b2", 0, CharClass::Digit, 0, "12"},
        {"あ　ア亜ｱ・ー", 0, CharClass::Hiragana, 0, "あ　"},
        {"あ　ア亜ｱ・ー", 0, CharClass::WideKatakana | CharClass::Katakana, 0, "　アｱー"},
        {"1　Ａ１｡", 0, CharClass::Digit | CharClass::Symbol, 0, "1｡"},
        {"日本語です", 3, 0, 0, "日本語"},
        {"ab\r\nc", 3, 0, 0, "ab"},
        {"a𠮷", 2, 0, 0, "a"},
    };
    for (const auto& [text, budget, classes, flags, result] : cases)
        EXPECT_EQ(plat::Utf8FromWide(NormalizeInputText(Wide(text), budget, classes, flags)), result) << text;
}

TEST(TypedValue, IsOneCellOfASpreadsheetOrAllOfThemAsText) {
    const struct {
        const char16_t *pasted, *number, *text;
    } cases[] = {
        {u"12.5\t3\r\n", u"12.5", u"12.5 3"},
        {u"12.5\n3", u"12.5", u"12.5 3"},
        {u"a\r\nb", u"a", u"a b"},
        {u"\t3", u"", u" 3"},
    };
    for (const auto& [pasted, number, text] : cases) {
        EXPECT_EQ(PastedLine(pasted, OzrDataType::Number), number);
        EXPECT_EQ(PastedLine(pasted, OzrDataType::String), text);
    }
}

TEST(TypedValue, IsANumberAsAWholeOrNone) {
    const struct {
        const char *text, *number; // no number: refused
    } cases[] = {
        {"1 250", "1250"},     {" 1 250 000.5", "1250000.5"},
        {"1 250-", "-1250"},   {"1,234,567.89", "1234567.89"},
        {"12.5 kg", "12.5"},   {"", "0"},
        {"0 kg", "0"},         {"5 1250", nullptr},
        {"1250 500", nullptr}, {"12 5", nullptr},
        {"13,5", nullptr},     {"1.234,50", nullptr},
        {"1'250", nullptr},    {"1.234.567", nullptr},
        {"AB12", nullptr},     {"none", nullptr},
        {"12.5 m2", "12.5"},   {"12AB34", nullptr},
    };
    const TypedValueReader reader(Locale(), "999990.00");
    for (const auto& [text, number] : cases) {
        const std::optional<OzrData> read = reader.Read(text, OzrDataType::Number);
        EXPECT_EQ(read ? read->GetText() : "refused", number ? number : "refused") << text;
    }
}

TEST(TypedValue, IsADateAsItsPictureShowsDates) {
    const struct {
        const char *picture, *text, *date; // no date: refused
    } cases[] = {
        {"DD.MM.YYYY", "05.02.2026", "2026/02/05"},
        {"DD.MM.YYYY", " 5.2.26", "2026/02/05"},
        {"DD.MM.YYYY", "05.02.26 14:30", "2026/02/05 14:30"},
        {"DD.MM.YYYY", "2026-02-05", "2026/02/05"},
        {"DD.MM.YYYY", "20260205", "2026/02/05"},
        {"DD.MM.YYYY", "5-2-26", "2026/02/05"},
        {"DD.MM.YYYY", "5.2.2", nullptr},
        {"DD.MM.YYYY", "05022026", "2026/02/05"},
        {"DD.MM.YYYY", "5 2 26 ", "2026/02/05"},
        {"DD.MM.YYYY", "0502202614", nullptr},
        {"DD.MM.YYYY", "15", nullptr},
        {"DD.MM.YYYY", "31.02.26", nullptr},
        {"DD.MM.YYYY", "29.02.2023", nullptr},
        {"DD.MM.YYYY", "05.02.2026 x", nullptr},
        {"DD.MM.", "5.2.", "2020/02/05"},
        {"DD.MM.", "24.12.07", nullptr},
        {"DDMMYYYY", "05022026", "2026/02/05"},
        {"DDMMYYYY", "20101206", "2010/12/06"},
        {"MM/DD/YY", "02/05/26", "2026/02/05"},
        {"MM/DD/YY", "26/02/05", nullptr},
        {"MM/DD/YYYY", "26/02/05", nullptr},
        {"MM/DD/YY", "02/05/1940", "1940/02/05"},
        {"YYYY/DD/MM", "2026/02/05", "2026/02/05"},
        {"YYYY/MM/DD", "2023/02/29", nullptr},
        {"YYYY/MM/DD", "20230229", nullptr},
        {"YYYY/MM/DD", "2026年2月5日(木)", "2026/02/05"},
        {"YYYY/MM/DD", "令和元年5月1日", "2019/05/01"},
        {"YYYY/MM/DD", "2026/2/5(木) 14:30", "2026/02/05 14:30"},
        {"DD.MM.YYYY", "2026年2月5日 14:30", "2026/02/05 14:30"},
        {"DD.MM.YYYY", "令和8年2月5日（木）", "2026/02/05"},
        {"YYYY\"年\"MM\"月\"DD\"日\"", "令和8年2月5日", "2026/02/05"},
        {"YYYY/MM/DD", "8年2月5日", nullptr},
        {"DD.MM.YYYY", "元年5月1日", nullptr},
        {"DD.MM.YYYY", "2023/02/29", nullptr},
        {"YYYY/MM/DD", "260205", "2026/02/05"},
        {"YYYY/MM/DD", "24/12/2026", nullptr},
        {"YYYY/MM/DD", "5 Feb 2026", "2026/02/05"},
        {"DD.MM.YYYY", "5 Feb 2026", "2026/02/05"},
        {"", "05-Feb-26", "2026/02/05"},
        {"", "2026-Feb-05", "2026/02/05"},
        {"", "2026-02-05T14:30:00", "2026/02/05 14:30"},
        {"YYYY/DD/MM", "2026/21/05", "2026/05/21"},
        {"YYYY@d", "2026/02/05", "2026/02/05"},
        {"YYYY/MM/DD", "05.02.2026", nullptr},
        {"YYYY/MM", "2026/2", "2026/02/28"},
        {"DY, DD MON YYYY", "5 feb 2026", "2026/02/05"},
        {"DY, DD MON YYYY", "THU, 05 February 2026 14:30", "2026/02/05 14:30"},
        {"\"on \"DD.MM.YY\" at \"HH24:MI", "5.2.26 at 14:30", "2026/02/05 14:30"},
        {"\"on \"DD.MM.YY\" at \"HH24:MI", "on 5.2.26", "2026/02/05"},
        {"HH24:MI", "14:30", "2020/01/31 14:30"},
        {"HH24:MI", "9:05:10", "2020/01/31 09:05:10"},
        {"HH24:MI", "14", "2020/01/31 14:00"},
        {"MM/DD/YYYY", "02/2026", nullptr},
        {"HH24:MI", "2:30 PM", nullptr},
        {"HH24:MI", "1430", "2020/01/31 14:30"},
        {"HH24:MI", "130", nullptr}, // 13:0 or 1:30
        {"HH24:MI", "24:10", nullptr},
        {"YYYY\"年\"MM\"月\"DD\"日(\"DJ\")\"", "2026年2月5日", "2026/02/05"},
        {"YYYY\"年\"MM\"月\"DD\"日(\"DJ\")\"", "2026年02月05日(木)", "2026/02/05"},
        {"WSWYY.MM.DD", "H31.05.01", "2019/05/01"},
        {"WSWYY.MM.DD", "31.05.01", nullptr},
        {"", "R8/2/5", "2026/02/05"},
        {"WRWYY\"年\"MM\"月\"DD\"日\"", "平成31年5月1日", "2019/05/01"},
        {"WRWYY\"年\"MM\"月\"DD\"日\"", "H31/05/01", "2019/05/01"},
        {"WRWYY\"年\"MM\"月\"DD\"日\"", "令和8年2月5日", "2026/02/05"},
        {"WYY.MM.DD", "02.05.01", "2020/05/01"},
        {"Y/MM", "05.02.03", "2005/02/03"}, // nobody can type by it
        {"", "05.02.2026", nullptr},
    };
    const double before = Serial("2020/01/31 14:30");
    for (const auto& [picture, text, date] : cases) {
        const TypedValueReader reader(Locale(), plat::NarrowFromUtf8(picture), before);
        const std::optional<OzrData> read = reader.Read(plat::NarrowFromUtf8(text), OzrDataType::Date);
        EXPECT_EQ(read ? read->GetText() : "refused", date ? date : "refused") << picture << " " << text;
    }
    const TypedValueReader file(Locale(), "DD.MM.YYYY", 0, true);
    for (const char* text :
         {"5.2.26", "26-02-05", "260205", "05022026", "5 2 2026", "2026-02-05 00:00:00.000"})
        EXPECT_EQ(file.ReadDate(text), Serial("2026/02/05")) << text;
    for (const char* text : {"2026年2月5日(木) 14:30", "2026年 2月 5日 14:30"})
        EXPECT_EQ(file.ReadDate(plat::NarrowFromUtf8(text)), Serial("2026/02/05 14:30")) << text;
    EXPECT_EQ(file.ReadDate(plat::NarrowFromUtf8("元年5月1日")), 0);
    const TypedValueReader withTime(
        Locale(), plat::NarrowFromUtf8("YYYY\"年\"MM\"月\"DD\"日\"HH24\"時\"MI\"分\""), 0, true);
    EXPECT_EQ(withTime.ReadDate(plat::NarrowFromUtf8("2026年2月5日14時30分")), Serial("2026/02/05 14:30"));
    for (const char* text : {"02/05/2026", "31.02.26", "20270229", "9:05:10", "2026-02-05T20:00:00.000Z"})
        EXPECT_EQ(file.ReadDate(text), 0) << text;
    const TypedValueReader minutes(Locale(), "HH24:MI", Serial("0000/00/00 00:20"));
    for (const char* text : {"00:25", "0025"}) EXPECT_EQ(minutes.ReadDate(text), Serial("0000/00/00 00:25"));
    EXPECT_EQ(minutes.ReadDate("2026-02-05"), Serial("2026/02/05"));
}

// Every order, separator and way to write a part that makes a whole date.
TEST(TypedValue, ReadsWhatItsPictureWritesAsADateEditDoes) {
    const char* const years[] = {"YYYY", "YY", "WSWYY", "WRWYY"};
    const char* const months[] = {"MM", "MON", "month"};
    const char* const separators[] = {"/", ".", "-", " ", "\"年\"", ", "};
    const char* const ends[] = {"", " HH24:MI", " HH24:MI:SS", " DY", "\"日(\"DJ\")\""};
    std::mt19937 random(5);
    const auto oneOf = [&](const auto& choices) {
        return std::string(choices[random() % std::size(choices)]);
    };
    for (int i = 0; i < 20000; i++) {
        std::string parts[] = {oneOf(years), oneOf(months), "DD"};
        std::ranges::shuffle(parts, random);
        const std::string separator = oneOf(separators), end = oneOf(ends);
        const std::string shape = parts[0] + separator + parts[1] + separator + parts[2] + end;
        if (shape.starts_with("YYYY/DD/MM")) continue; // "2026/02/05" is 5 February everywhere
        const std::string picture = plat::NarrowFromUtf8(shape);
        const int time = end.starts_with(" HH") ? random() % 1440 : 0;
        const double date =
            MakeDateSerial(1950 + random() % 100, 1 + random() % 12, 1 + random() % 28, time / 60, time % 60);
        const std::string text = FormatDateSerial(&Locale(), date, picture);
        const double read = TypedValueReader(Locale(), picture).ReadDate(text);
        ASSERT_EQ(read, date) << shape << " " << plat::Utf8FromNarrow(text);

        const DateMask mask = DateMask::Of(Locale(), picture).value();
        DateFieldEditor editor(Locale(), mask, false, 0);
        editor.Load(read);
        ASSERT_EQ(editor.Read(), date) << shape << " " << plat::Utf8FromNarrow(text);
    }
}

TEST(InputMask, TakesKeys) {
    const struct {
        const char *mask, *keys, *shown, *value; // no value: incomplete
    } cases[] = {
        {"000-0000", "123x4567", "123-4567|", "1234567"},
        {"000-0000", "１２３4", "123-4[_]__", nullptr},
        {"000-0000", "1234~~", "12[_]-____", nullptr},
        {"000-0000", "1234<<<!>>", "1_3-[4]___", nullptr},
        {"000-0000", "1<~", "[_]__-____", nullptr},
        {"(999) 000;*", ">>>123", "(***) 123|", "***123"},
        {"99;**", "1", "1[_]", "1_"},
        {">LL<L<>L", "aｂCd", "ABcd|", "ABcd"},
        {"#0", "＋＋1", "+1|", "+1"},
        {"\\00\\", "5", "05\\|", "5"},
        {"〒&&c", "漢１", "〒漢１[_]", "漢１_"},
    };
    for (const auto& [pattern, keys, shown, value] : cases) {
        const InputMask mask(Wide(pattern));
        EditState state{mask.ApplyMask({})};
        mask.Home(state);
        for (const char16_t key : Wide(keys)) switch (key) {
            case '<': mask.Left(state); break;
            case '>': mask.Right(state); break;
            case '~': mask.Backspace(state); break;
            case '!': mask.ClearSelection(state); break;
            default: mask.Type(state, key);
            }
        EXPECT_EQ(Marked(state), shown) << keys;
        EXPECT_EQ(mask.IsComplete(state.text), value != nullptr) << keys;
        EXPECT_TRUE(!value || mask.StripMask(state.text) == Wide(value)) << keys;
    }
}

TEST(InputMask, PastesWithAndWithoutLiterals) {
    const InputMask mask(u"A1AA-AA");
    for (const auto& [text, classes, shown] : {std::tuple{u"a1bc-de", 0, "a1bc-de|"},
                                               {u"abc?d", 0, "a1bc-d[_]"},
                                               {u"a2b3", int(CharClass::Digit), "213[_]-__"}}) {
        EditState state{u"x1xx-xx", 0, 7};
        mask.Paste(state, text, classes);
        EXPECT_EQ(Marked(state), shown);
    }
}

TEST(NumberEntry, TakesKeys) {
    const struct {
        const char* picture;
        int maxDigits;
        double start;
        const char *keys, *shown;
        double value;
    } cases[] = {
        {"", 0, 0, "0-5.20", "-5.20|", -5.2},
        {"@", 3, 0, "12345", "123|", 123},
        {"", 0, 12.5, "~~~", "1|", 1},
        {"", 0, -1, "~", "0|", 0},
        {"999,990", 0, 0, "-1234.5678", "123,456|", 123456},
        {"MI990.00", 0, 0, "1234.5-", "-123.5[0]", -123.5},
        {"MI990.00", 0, 1.5, "67-+", " 1.56|", 1.56},
        {"990.00", 0, 0, ".", "0.[0]0", 0},
        {"\"約1.\"9,990\"円\"", 0, 12, "34", "約1.1,234|円", 1234},
        {"990.0", 0, 9.96, "", "10|.0", 10},
        {"990", 0, -12345, "", "345 ! |", -12345},
    };
    for (const auto& [picture, maxDigits, start, keys, shown, value] : cases) {
        NumberEntry entry(Locale(), {plat::NarrowFromUtf8(picture), maxDigits});
        entry.Load(start, false);
        for (const char16_t key : Wide(keys))
            key == '~' ? entry.Backspace(false) : void(entry.Type(key, false));
        EXPECT_EQ(Marked(entry.WithCaret()), shown) << picture << keys;
        EXPECT_EQ(entry.Value(), value) << picture << keys;
    }
}

TEST(NumberEntry, PastesOnlyWhatFits) {
    const struct {
        const char *picture, *text;
        double value;
    } cases[] = {{"990", "12.5", 12},  {"990", "-5", 7},
                 {"990", "12345", 7},  {"S990.0", "-12.78", -12.7},
                 {"", "none", 7},      {"9,990", "\\1,200", 1200},
                 {"", "1.5E+06", 7},   {"", "100-", -100},
                 {"", "1.234,50", 7},  {"", "13,5", 7},
                 {"", "1.234.567", 7}, {"", "1,234.50", 1234.5},
                 {"", "△1,250", 7},    {"", "(1,250)", 7},
                 {"", "−1,250", 7},    {"", "Total (EUR) 1250", 1250},
                 {"", "12:30", 7},     {"", "2026年2月5日", 7},
                 {"", "1 250円", 1250}};
    for (const auto& [picture, text, value] : cases) {
        NumberEntry entry(Locale(), {picture, 0});
        entry.Load(7, false);
        entry.Paste(Wide(text), true);
        EXPECT_EQ(entry.Value(), value) << text;
    }
}

TEST(Calculator, ComputesFromLeftToRight) {
    constexpr std::string_view layout = "PNRL_q789/%456*r123-C0.=+"; // the keys in their order
    const std::pair<std::string, const char*> cases[] = {
        {"2+3*4=", "20"},   {"7/0=", "0"},       {"5+-3=", "8"},
        {"200+10%", "220"}, {"200-10%", "180"},  {"50*10%", "5"},
        {"50/10%", "500"},  {"5/0%", "0"},       {"007", "7"},
        {"..5", "0.5"},     {"100+7C5=", "105"}, {"9+7CC5=", "5"},
        {"4_q", "-4"},      {"4r", "0.25"},      {"3P5+R*2=", "16"},
        {"2+3N1P9R", "-4"}, {"12~~", "0"},       {"1234567890123456", "123456789012345"},
    };
    for (const auto& [keys, shown] : cases) {
        Calculator calculator(0);
        for (const char key : keys)
            key == '~' ? calculator.Backspace()
                       : void(calculator.ExecuteKey(Calculator::Key(layout.find(key))));
        EXPECT_EQ(calculator.DisplayText(), shown) << keys;
        EXPECT_TRUE(calculator.ExecuteKey(Calculator::Key::Equals)) << keys;
    }
}

TEST(DateFieldEditor, TakesKeys) {
    const struct {
        const char *picture, *start, *keys, *shown, *date; // no date: invalid
    } cases[] = {
        {"", "", "2024", "2024/|", nullptr},
        {"", "", "20240229", "2024/02/29|", "2024/02/29"},
        {"", "", "20230229", "2023/02/29|", nullptr},
        {"", "", "202413~~~", "202|", nullptr},
        {"", "2024/05/06", ">>>>!", "2024/|_5/06", "2024/05/06"},
        {"", "2024/01/31", ">>>>^", "2024/[02]/31", nullptr},
        {"", "2024/01/31", ">>>>^^", "2024/[03]/31", "2024/03/31"},
        {"", "2024/03/01", ">>>>>>v", "2024/02/[29]", "2024/02/29"},
        {"YY/MM/DD", "", "500101", "50/01/01|", "1950/01/01"},
        {"YY/MM/DD", "2049/12/31", "^", "|49/12/31", "2049/12/31"},
        {"@t", "2023/12/31 23:59:00", ">>>>>>>>>>^", "2024/01/01 00:[00]", "2024/01/01"},
        {"MI:SS", "2020/01/31 00:59:10", "^", "|59:10", "2020/01/31 00:59:10"},
        {"HH24:MI", "", "0930", "09:30|", "2020/01/31 09:30:00"},
        {"HH24:MI", "", "2530", "25:30|", nullptr},
        {"YYYY/MM", "", "202302", "2023/02|", "2023/02/28"},
        {"DD mon YYYY", "", "04ju", "04 ju|", nullptr},
        {"DD mon YYYY", "", "04jul1976", "04 Jul 1976|", "1976/07/04"},
        {"month YYYY", "", "092001", "September 2001|", "2001/09/30"},
        {"DY YYYY/MM/DD", "", "20240101", "MON 2024/01/01|", "2024/01/01"},
        {"WRWYY\"年\"MM\"月\"DD\"日(\"DJ\")\"", "", "h310430", "平成31年04月30日(|火)", "2019/04/30"},
        {"WRWYY\"年\"MM\"月\"DD", "", "h310501", "平成31年05月01|", nullptr},
        {"WRWYY\"年\"MM\"月\"DD", "2019/04/30", ">>>>>^", "令和01年05月[01]", "2019/05/01"},
        {"WRWYY/MM/DD", "2019/01/15", ">^", "令和[02]/01/15", "2020/01/15"},
        {"WRWYY/MM/DD", "2020/01/15", "v", "[平成]02/01/15", "1990/01/15"},
        {"WRWYY/MM/DD", "2020/01/15", ">~", "|__02/01/15", nullptr},
        {"WSWYY", "2019/01/15", ">^", "R[01]", "2019/05/01"},
        {"WSWYY/MM", "", "S6401", "S64/01|", "1989/01/07"},
        {"YYYY WSWYY/MM/DD", "2020/01/15", ">>>>>05", "2020 R05/|01/15", "2023/01/15"},
        {"DD.MM.YYYY", "", "1.2.2026", "01.02.2026|", "2026/02/01"},
        {"DD.MM.YYYY", "2025/12/24", "*24. 1/", "24.01.|2025", "2025/01/24"},
        {"DD.MM.YYYY HH24:MI", "", "1.2.26 8:5", "01.02.2026 08:5|", "2026/02/01 08:05:00"},
        {"HH24\"時\"MI\"分\"", "", "1時3分", "01時03|分", "2020/01/31 01:03:00"},
        {"", "2025/11/30", "*20/12/2026", "2020/12/20|", nullptr},
        {"DD.MM.YYYY", "2025/11/30", "1", "1|0.11.2025", "2025/11/10"},
        {"DD.MM.YYYY", "2025/11/30", "1.2 ", "01.02.|2025", "2025/02/01"},
        {"DD.MM.YYYY", "2025/11/30", ">>>>>>3", "30.11.203|5", "2035/11/30"},
        {"DD.MM.YYYY", "2025/11/30", ">>>>26", "30.11.26|", "2026/11/30"},
        {"DD.MM.YYYY", "", "2012-02-05", "20.12.|", nullptr},
        {"DD.MM.YY", "", "5.1.2026", "05.01.26|", "2026/01/05"},
        {"YY/MM/DD", "", "2012/5/6", "12/05/6|", "2012/05/06"},
    };
    for (const auto& [picture, start, keys, shown, date] : cases) {
        const DateMask mask = DateMask::Of(Locale(), plat::NarrowFromUtf8(picture)).value();
        const auto editorOf = [&](const EditState& state) {
            DateFieldEditor editor(Locale(), mask, false, Serial("2020/01/31"));
            editor.ParseText(state.text);
            editor.SelectFieldAt(state.start, state.end);
            return editor;
        };
        DateFieldEditor first = editorOf({});
        first.Load(Serial(start));
        EditState state = first.State(), before;
        plat::Text typed; // since `before`
        char edited = 0;
        for (const char16_t key : Wide(keys)) {
            const bool isCommand = plat::TextView(u"<>^v~!*").find(key) != plat::TextView::npos;
            if (isCommand) typed.clear();
            if (typed.empty()) before = state;
            DateFieldEditor editor = editorOf(before);
            edited = editorOf(state).CurrentLetter();
            if (!isCommand) typed += key;
            if (!isCommand && !editor.Enter(typed)) continue;
            switch (key) {
            case '>': editor.MoveRight(false); break;
            case '^': editor.Spin(1); break;
            case 'v': editor.Spin(-1); break;
            case '~': editor.MoveLeft(false); [[fallthrough]];
            case '!': editor.ClearSelectedFields(); break;
            case '*': editor.SelectFieldAt(0, state.Length()); break;
            default: break;
            }
            state = editor.State();
        }
        EXPECT_EQ(Marked(state), shown) << picture << " " << keys;
        DateFieldEditor last = editorOf(typed.empty() ? state : before);
        const bool fits = typed.empty() || last.Enter(typed);
        EXPECT_EQ(fits ? last.Read(edited) : std::nullopt, date ? std::optional(Serial(date)) : std::nullopt)
            << shown;
    }
}
