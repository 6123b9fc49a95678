#include "designer/script/text/script_layout.h"

#include <algorithm>

namespace {

constexpr std::string_view lineEnds = "\r\n";
constexpr std::string_view textEnds("\0\x1a", 2);

} // namespace

std::string ScriptLayout::LineEnd() const {
    const size_t first = text_.find_first_of(lineEnds);
    if (first == text_.npos || text_.substr(first).starts_with(lineEnds)) return std::string(lineEnds);
    return {text_[first]};
}

TextRange ScriptLayout::BlanksBefore(size_t offset, std::string_view blanks) const {
    return {text_.substr(0, offset).find_last_not_of(blanks) + 1, offset};
}

TextRange ScriptLayout::BlanksBehind(size_t offset) const {
    return {offset, std::min(text_.find_first_not_of(" \t", offset), text_.size())};
}

bool ScriptLayout::IsOneLine(TextRange range) const {
    return text_.substr(range.begin, range.Length()).find_first_of(lineEnds) == text_.npos;
}

std::optional<std::string_view> ScriptLayout::IndentOf(size_t offset) const {
    const TextRange blanks = BlanksBefore(offset);
    if (blanks.begin > 0 && lineEnds.find(text_[blanks.begin - 1]) == lineEnds.npos) return {};
    return text_.substr(blanks.begin, blanks.Length());
}

std::string ScriptLayout::LineOf(const Definition& definition) const {
    const Definition* first = &definition;
    while (first->previousInList) first = first->previousInList;
    const auto indent = IndentOf(first->whole.begin);
    return indent ? LineEnd() + std::string(*indent) : LineInside(*first->parent);
}

std::string ScriptLayout::LineInside(const Definition& definition) const {
    for (const Definition::Statement& statement : definition.statements)
        if (const auto indent = IndentOf(statement.range.begin)) return LineEnd() + std::string(*indent);
    return definition.parent ? LineOf(definition) + '\t' : LineEnd();
}

std::optional<size_t> ScriptLayout::EndOfComment(size_t begin) const {
    const size_t close = text_.find("*/", begin + 2);
    if (close == text_.npos || text_.substr(begin, close - begin).find_first_of(textEnds) != text_.npos)
        return {};
    return close + 2;
}

std::optional<size_t> ScriptLayout::EndOfLineBehind(size_t offset) const {
    for (std::optional<size_t> at = offset; at; at = EndOfComment(*at)) {
        at = BlanksBehind(*at).end;
        const std::string_view rest = text_.substr(*at);
        if (rest.empty() || lineEnds.find(rest[0]) != rest.npos || textEnds.find(rest[0]) != rest.npos)
            return at;
        if (!rest.starts_with("/*")) break;
    }
    return {};
}

std::optional<TextRange> ScriptLayout::CommentOf(const Definition& definition) const {
    if (definition.previousInList) return {};
    const size_t gap = definition.gapBegin;
    const size_t from = gap == 0 ? 0 : EndOfLineBehind(gap).value_or(gap);
    const size_t begin = text_.substr(0, definition.whole.begin).find("/*", from);
    if (begin == text_.npos) return {};
    return TextRange{begin, text_.find("*/", begin + 2) + 2};
}
