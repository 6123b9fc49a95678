#include "engine/classes/documents/json_arrays.h"
#include "engine/classes/packages.h"
#include "engine/io/formats/csv_table.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"
#include "tests/fuzz/fuzzer.h"

#include <algorithm>
#include <array>

namespace {

const FuzzCase::Texts tables = {"a,b,c\r\n1,\"x \"\"y\"\"\r\nz\",3\r\n", "\x83\x5C,, 2.5 \n-1,\t\"\",x\n\n9",
                                "\"a\""};
const FuzzCase::Texts tablePieces = {",",  "\"", "\"\"", "\r",    "\n", "\r\n",
                                     "\t", " ",  "\x81", "1e999", "nan"};
const FuzzCase::Texts arguments = {"2n>=10", "0==a", "1!=[2]", "[3]", "1nd"};
const FuzzCase::Texts argumentPieces = {"[", "]", "n", "d", "<", "=", "-", " ", "99999999999"};
const FuzzCase::Texts documents = {R"({"a": [1, -2.5e3, true, null], "b": {"c": "x\n\u3042\"", "": []}})",
                                   R"([[], {}, "\ud83d\ude00", 0.1, {"1": false, "A": 1, "a": 2}])"};
const FuzzCase::Texts documentPieces = {"{",    "}",        "[",       "]",     ",",
                                        ":",    "\"",       "\\",      "\\u",   "\\u0000",
                                        "-",    ".",        "e",       "1e999", "99999999999999999999",
                                        "null", "\x83\x5C", "\"k\":1,"};

std::string Written(const CsvTable& table) {
    std::string text;
    for (const CsvRow& row : table.rows) AppendCsvRow(text, row.cells);
    return text;
}

// What we write of a table, we read again as that table.
bool TableComesBack(const std::string& text) {
    CsvTable table, again;
    if (table.Read(CsvTokenizer(text)).error != CsvError::None) return true;
    table.Sort(std::array{CsvSortKey::Parse("1nd"), CsvSortKey::Parse("0")});
    const std::string written = Written(table);
    return again.Read(CsvTokenizer(written)).error == CsvError::None && Written(again) == written;
}

// Sorting by any key keeps the rows that a condition has chosen.
bool SelectsAndSorts(const std::string& argument) {
    CsvValueSpec::Parse(argument);
    const std::array conditions{CsvCondition::Parse(argument)};
    CsvTable table;
    table.Read(CsvTokenizer("a,1,10\nb,x,9\na,2,2\nc\n"), conditions);
    table.Sort(std::array{CsvSortKey::Parse(argument)});
    return std::ranges::all_of(table.rows,
                               [&](const CsvRow& row) { return CsvRowMatches(conditions, row.cells); });
}

class Json : OzrShell {
public:
    // What we write of a document, we can read.
    bool ComesBack(const std::string& text) {
        context_.Objects().CollectGarbage(0, true); // no machine runs that would do it
        const auto array = NewArray();
        const std::u16string wide = plat::FromNarrow(text);
        const JsonReadResult read = ReadJsonInto(*array, wide);
        if (read.error != JsonError::None) return read.position <= wide.size();
        const std::optional<std::string> written = WriteJson(*array);
        return written && ReadJsonInto(*NewArray(), plat::FromNarrow(*written)).error == JsonError::None;
    }

private:
    bool PostShellMessage(std::unique_ptr<ShellMessage>) override { return true; }
    NodeRef<OzrArrayObject> NewArray() {
        OzrObject* made = context_.Objects().CreateObjectByClassName("Array", {});
        return NodeRef<OzrArrayObject>::Adopt(static_cast<OzrArrayObject*>(made));
    }

    OzrClassManager classes_{OzrClassCatalog::Get(Edition::Run, 0, AllPackages())};
    OzrContext context_{*this, classes_};
};

} // namespace

std::vector<FuzzCase> FuzzCases() {
    const auto comesBack = [json = std::make_shared<Json>()](const std::string& text) {
        return json->ComesBack(text);
    };
    return {{"CSV", tables, tablePieces, TableComesBack, 10'000},
            {"CSV argument", arguments, argumentPieces, SelectsAndSorts},
            {"JSON", documents, documentPieces, comesBack, 10'000}};
}
