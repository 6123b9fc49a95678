#include "engine/io/formats/csv_arguments.h"

#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"

#include <algorithm>
#include <compare>

namespace {

// Takes the digits off the text; a number beyond 32 bits names no column either.
int TakeNumber(std::string_view& text) {
    int64_t number = 0;
    for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1))
        number = std::min<int64_t>(number * 10 + (text[0] - '0'), INT32_MAX);
    return static_cast<int>(number);
}

bool Take(std::string_view& text, std::string_view wanted) {
    if (!text.starts_with(wanted)) return false;
    text.remove_prefix(wanted.size());
    return true;
}

struct OperatorRow {
    std::string_view text;
    CsvCondition::Operator comparison;
};
constexpr OperatorRow operators[] = {
    {"==", CsvCondition::Operator::Equal},          {"!=", CsvCondition::Operator::NotEqual},
    {">=", CsvCondition::Operator::GreaterOrEqual}, {">", CsvCondition::Operator::Greater},
    {"<=", CsvCondition::Operator::LessOrEqual},    {"<", CsvCondition::Operator::Less},
};

template <class Value>
bool Compare(const Value& left, CsvCondition::Operator comparison, const Value& right) {
    switch (comparison) {
    case CsvCondition::Operator::Equal: return left == right;
    case CsvCondition::Operator::NotEqual: return left != right;
    case CsvCondition::Operator::Greater: return left > right;
    case CsvCondition::Operator::GreaterOrEqual: return left >= right;
    case CsvCondition::Operator::Less: return left < right;
    default: return left <= right;
    }
}

} // namespace

CsvCondition CsvCondition::Parse(std::string_view text) {
    CsvCondition condition;
    condition.column = TakeNumber(text);
    condition.isNumeric = Take(text, "N") || Take(text, "n");
    for (const OperatorRow& row : operators) {
        if (!Take(text, row.text)) continue;
        condition.comparison = row.comparison;
        break;
    }
    if (Take(text, "["))
        condition.operandColumn = TakeNumber(text);
    else
        condition.operand = text;
    condition.number = plat::ParseDouble(condition.operand);
    return condition;
}

bool CsvCondition::Holds(const CsvCells& row) const {
    const auto has = [&](int index) { return static_cast<size_t>(index) < row.size(); };
    if (!has(column) || (operandColumn >= 0 && !has(operandColumn))) return false;
    const std::string_view left = row[column];
    const std::string_view right = operandColumn < 0 ? std::string_view(operand) : row[operandColumn];
    if (!isNumeric) return Compare(left, comparison, right);
    return Compare(plat::ParseDouble(left), comparison,
                   operandColumn < 0 ? number : plat::ParseDouble(right));
}

bool CsvRowMatches(std::span<const CsvCondition> conditions, const CsvCells& row) {
    return std::ranges::all_of(conditions, [&](const CsvCondition& each) { return each.Holds(row); });
}

std::optional<CsvValueSpec> CsvValueSpec::Parse(std::string_view text) {
    CsvValueSpec spec;
    if (Take(text, "[")) {
        const size_t before = text.size();
        spec.column = TakeNumber(text);
        if (text.size() == before || text != "]") return {};
        return spec;
    }
    for (size_t at = 0; at < text.size();) {
        if (text[at] == '\\' && at + 1 < text.size()) at++;
        const size_t length = plat::CharLength(text, at);
        spec.text += text.substr(at, length);
        at += length;
    }
    return spec;
}

CsvSortKey CsvSortKey::Parse(std::string_view text) {
    CsvSortKey key;
    key.column = TakeNumber(text);
    key.isNumeric = Take(text, "n");
    key.isDescending = Take(text, "d");
    return key;
}
