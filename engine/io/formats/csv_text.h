// CSV text, row by row.
#pragma once

#include "engine/io/formats/csv_cells.h"
#include "platform/base/system/memory_load.h"

// No delimiter can be the second byte of a two-byte character, so the text is read byte by byte.
class CsvTokenizer {
public:
    enum Token { End, Field, Separator, LineEnd };

    explicit CsvTokenizer(std::string_view text) : text_(text.substr(0, text.find('\0'))) {}

    Token NextToken();
    Token NextTokenAfterTabs();
    void SkipLine();
    std::string_view Text() const { return field_; } // of the last field

private:
    void ReadQuoted();
    void ReadUnquoted();
    void SkipAny(std::string_view characters);
    void SkipLineEnd();

    std::string_view text_;
    size_t at_ = 0;
    std::string field_;
    plat::MemoryWatch memory_;
};

// Adds the cells of the next row. Wrong: the field behind those cells follows another one without a
// separator.
enum class CsvLine { Row, End, Wrong };
CsvLine ReadCsvRow(CsvTokenizer& tokens, CsvCells& cells);

void AppendCsvRow(std::string& text, const CsvCells& cells);
