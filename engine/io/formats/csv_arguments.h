// The short texts in which scripts say what they want of a CSV table: "2n>=10" selects rows, "[3]" takes a
// value from another column, "1nd" sorts.
#pragma once

#include "engine/io/formats/csv_text.h"

#include <optional>
#include <span>

struct CsvCondition {
    enum class Operator { Equal, NotEqual, Greater, GreaterOrEqual, Less, LessOrEqual };

    static CsvCondition Parse(std::string_view text);
    bool Holds(const CsvCells& row) const; // never where the row lacks a cell

    int column = 0;
    bool isNumeric = false;
    Operator comparison = Operator::Equal;
    int operandColumn = -1; // none: the operand is the text
    std::string operand;
    double number = 0; // of that text
};
using CsvConditions = std::vector<CsvCondition>;

bool CsvRowMatches(std::span<const CsvCondition> conditions, const CsvCells& row); // all of them

struct CsvValueSpec {
    static std::optional<CsvValueSpec> Parse(std::string_view text);

    int column = -1; // none: the text
    std::string text;
};

struct CsvSortKey {
    static CsvSortKey Parse(std::string_view text);

    int column = 0;
    bool isNumeric = false, isDescending = false;
};
