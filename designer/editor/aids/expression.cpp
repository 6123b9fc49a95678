#include "designer/editor/aids/expression.h"

#include "platform/base/text/ascii.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::string_view operators = "+*-&%!";

using plat::IsDigit;

bool IsAmong(char c, std::string_view characters) {
    return characters.find(c) != characters.npos;
}

bool IsPathByte(char c) {
    const int lower = c | 32;
    return (c & 0x80) || IsDigit(c) || (lower >= 'a' && lower <= 'z') || IsAmong(c, "_\"'$.^[]/");
}

int DepthStep(char c) {
    return IsAmong(c, "([") - IsAmong(c, ")]");
}

// Operators only count between brackets: the path in "a+b." is that of b.
std::string_view WalkBack(std::string_view text, bool stopsAtEveryComma) {
    size_t begin = text.size();
    for (int depth = 0; begin > 0; --begin) {
        const char c = text[begin - 1];
        depth -= DepthStep(c);
        const bool isInner = depth > 0 && (IsAmong(c, operators) || (c == ',' && !stopsAtEveryComma));
        if (depth < 0 || !(IsPathByte(c) || IsAmong(c, "()") || isInner)) break;
    }
    return text.substr(begin);
}

} // namespace

std::string_view ExpressionAtEnd(std::string_view before) {
    return WalkBack(before, false);
}

std::optional<SplitExpression> Split(std::string_view expression) {
    SplitExpression split;
    int depth = 0;
    bool isInIndex = false, beginsName = true;
    for (const char c : expression) {
        if (beginsName && IsDigit(c)) return {};
        beginsName = c == '.' && depth == 0;
        if (beginsName) split.objects.push_back(std::exchange(split.prefix, {}));
        isInIndex = !beginsName && (isInIndex || (c == '[' && depth == 0));
        if (!beginsName && !isInIndex) split.prefix += c;
        depth += DepthStep(c);
    }
    return split;
}

std::optional<OpenCall> FindOpenCall(std::string_view before) {
    int depth = 0;
    for (size_t at = before.size(); at-- > 0;) {
        if (before[at] == ')') ++depth;
        if (before[at] != '(' || depth-- > 0) continue;
        depth = 0;
        const std::string_view head = before.substr(0, before.substr(0, at).find_last_not_of(" \t") + 1);
        const std::string_view function = WalkBack(head, true);
        if (function.empty() || !IsPathByte(function.back())) continue;
        const size_t start = head.size() - function.size();
        const auto separators =
            std::ranges::count_if(before.substr(start), [](char c) { return IsAmong(c, ",;"); });
        return OpenCall{start, function, static_cast<int>(separators)};
    }
    return {};
}

std::optional<std::pair<size_t, size_t>> ParameterRange(std::string_view prototype, int separators) {
    prototype = prototype.substr(0, prototype.find('\n')); // the description has commas of its own
    size_t begin = prototype.find('(') + 1;
    if (begin == 0 || prototype.substr(begin).starts_with(')')) return {};
    const auto endFrom = [&](size_t at) {
        return std::min(prototype.find_first_of(",;)", at), prototype.size());
    };
    for (; separators > 0; --separators) begin = std::min(endFrom(begin) + 1, prototype.size());
    return std::pair(begin, endFrom(begin));
}
