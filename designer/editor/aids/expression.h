// Reads the part of a script's line that lies before the caret.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The object path with which the text ends: "Form1.list[i].Val".
std::string_view ExpressionAtEnd(std::string_view before);

struct SplitExpression {
    std::vector<std::string> objects; // without their indexes
    std::string prefix;               // the word behind the last point
};

std::optional<SplitExpression> Split(std::string_view expression); // no value for a number

// The innermost call whose arguments are still open.
struct OpenCall {
    size_t start; // of the function's expression
    std::string_view function;
    int separators; // up to the caret, those of inner calls too
};

std::optional<OpenCall> FindOpenCall(std::string_view before);

// Where a prototype names the parameter behind so many separators. No value when it has none at all.
std::optional<std::pair<size_t, size_t>> ParameterRange(std::string_view prototype, int separators);
