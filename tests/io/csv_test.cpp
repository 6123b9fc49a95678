// CSV text as a table and back; which rows, values and orders scripts may ask for.
#include "engine/io/formats/csv_table.h"

#include <gtest/gtest.h>

namespace {

// Cells between bars, or the error with its places.
std::string Show(const CsvReadResult& result, const CsvTable& table) {
    std::string shown;
    if (result.error != CsvError::None)
        shown = "error " + std::to_string(static_cast<int>(result.error)) + " at " +
                std::to_string(result.row) + "," + std::to_string(result.field) + " ";
    shown += std::to_string(table.columnCount) + ":";
    for (const CsvRow& row : table.rows) {
        for (size_t i = 0; i < row.cells.size(); i++) shown.append("|").append(row.cells[i]);
        shown += "|;";
    }
    return shown;
}

std::string Read(std::string_view text, std::vector<std::string_view> conditions = {}) {
    CsvConditions parsed;
    for (const std::string_view each : conditions) parsed.push_back(CsvCondition::Parse(each));
    CsvTable table;
    const CsvReadResult result = table.Read(CsvTokenizer(text), parsed);
    return Show(result, table);
}

std::string Write(const CsvTable& table) {
    std::string text;
    for (const CsvRow& row : table.rows) AppendCsvRow(text, row.cells);
    return text;
}

} // namespace

TEST(Csv, ReadsWhatOthersWrite) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "0:"},
        {"a,b\n1,2\n", "2:|a|b|;|1|2|;"},
        {"a,b\r\n1,2", "2:|a|b|;|1|2|;"},
        {"a,b,\n", "3:|a|b||;"},
        {"a,b,", "2:|a|b|;"},
        {"a\r\rb", "1:|a|;||;|b|;"},
        {"\"x,y\"\"z\",\"1\r\n2\"", "2:|x,y\"z|1\r\n2|;"},
        {"\"abc\" \t,d", "2:|abc|d|;"},
        {"\"open,\n", "1:|open,\n|;"},
        {"a\"b\"\"c\"\"\"\"d, e ", "2:|a\"b\"c\"\"d| e |;"},
        {"\t\ta,\tb\n c", "2:|a|\tb|;| c||;"},
        {"\x83\x5C,\x83\"", "2:|\x83\x5C|\x83\"|;"},
        {"a,b\n\"c\"d", "error 1 at 2,2 0:|a|b|;"},
        {"a\n1,2\n", "error 10 at 2,0 0:|a|;"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(Read(text), expected) << text;
}

TEST(Csv, WritesWhatItReadsBack) {
    CsvTable table;
    table.columnCount = 4;
    table.rows.push_back({.cells = {"a\"b", "c,d", "e f", ""}});
    table.rows.push_back({.cells = {"\tx", "\ty", "1\n2", "3\r4"}});
    table.rows.push_back({.cells = {"", "", "", "\"\""}});
    const std::string text = Write(table);
    EXPECT_EQ(text, "\"a\"\"b\",\"c,d\",e f,\n\"\tx\",\ty,\"1\n2\",\"3\r4\"\n,,,\"\"\"\"\"\"\n");
    EXPECT_EQ(Read(text), Show({}, table));
}

TEST(Csv, SelectsRows) {
    constexpr const char* text = "9,a,9\n10,b,9\nx,=a,x\n10,,8";
    const std::pair<std::vector<std::string_view>, const char*> cases[] = {
        {{"0n>=10"}, "3:|10|b|9|;|10||8|;"},
        {{"0>=10"}, "3:|9|a|9|;|10|b|9|;|x|=a|x|;|10||8|;"},
        {{"0==[2]"}, "3:|9|a|9|;|x|=a|x|;"},
        {{"1=a"}, "3:|x|=a|x|;"},
        {{"1a"}, "3:|9|a|9|;"},
        {{"0N!=10", "2n<[0]x"}, "3:"},
        {{"3=="}, "3:"},
        {{"99999999999"}, "3:"},
        {{"0==[7]"}, "3:"},
        {{"1"}, "3:|10||8|;"},
        {{"0n<10", "1<=a"}, "3:|9|a|9|;|x|=a|x|;"},
    };
    for (const auto& [conditions, expected] : cases)
        EXPECT_EQ(Read(text, conditions), expected) << conditions[0];
    EXPECT_EQ(Read("a\nb\n\"c\"d", {"0==b"}), "error 1 at 2,2 0:|b|;") << "counts stored rows only";
}

TEST(Csv, TakesValuesAndSortKeysFromTexts) {
    const auto value = [](std::string_view text) {
        const auto spec = CsvValueSpec::Parse(text);
        return spec ? std::to_string(spec->column) + spec->text : "wrong";
    };
    EXPECT_EQ(value("[12]"), "12");
    EXPECT_EQ(value("[1]x") + value("[]") + value("[a]") + value("["), "wrongwrongwrongwrong");
    EXPECT_EQ(value("\\[1]\\\\\x83\x5C\\"), "-1[1]\\\x83\x5C\\");

    CsvTable table;
    table.Read(CsvTokenizer("b,10\na,9\nb,9.5\nc,\nb"));
    const CsvSortKey keys[] = {CsvSortKey::Parse("0d"), CsvSortKey::Parse("1nx")};
    table.Sort(keys);
    EXPECT_EQ(Write(table), "c,\nb,\nb,9.5\nb,10\na,9\n");
    const CsvSortKey missing[] = {CsvSortKey::Parse("5"), CsvSortKey::Parse("1")};
    table.Sort(missing);
    EXPECT_EQ(Write(table), "c,\nb,\nb,10\na,9\nb,9.5\n");
}

TEST(Csv, KeepsItsShape) {
    CsvTable table;
    table.columnNames = {"x", "y"};
    table.Read(CsvTokenizer("1,2\n3,4"));
    table.InsertColumn(0);
    table.InsertColumn();
    table.InsertRow(1);
    table.InsertRow(9);
    EXPECT_EQ(Show({}, table), "4:||1|2||;|||||;||3|4||;|||||;");
    EXPECT_EQ(table.columnNames, (std::vector<std::string>{"", "x", "y"}));

    table.rows[2].cells.Resize(2);
    EXPECT_FALSE(table.DeleteColumn(2)) << "one row lacks that cell";
    EXPECT_FALSE(table.DeleteColumn(-1));
    EXPECT_EQ(Show({}, table), "4:||1|2||;|||||;||3|;|||||;");
    EXPECT_TRUE(table.DeleteColumn(0));
    EXPECT_EQ(table.columnNames, (std::vector<std::string>{"x", "y"}));
    EXPECT_FALSE(table.DeleteRow(-1));
    EXPECT_FALSE(table.DeleteRow(4));
    EXPECT_TRUE(table.DeleteRow(0));
    EXPECT_EQ(Show({}, table), "3:||||;|3|;||||;");
}
