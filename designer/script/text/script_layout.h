// How a script is laid out, so that what the designer writes looks like its surroundings.
#pragma once

#include "designer/script/text/definition.h"

class ScriptLayout {
public:
    explicit ScriptLayout(std::string_view text) : text_(text) {}

    std::string LineEnd() const; // as the first line's; CR LF when there is none

    // A line end with the indentation of the definition, and of its members.
    std::string LineOf(const Definition& definition) const;
    std::string LineInside(const Definition& definition) const;

    // The end of the line, when nothing but blanks and comments follows the offset in it.
    std::optional<size_t> EndOfLineBehind(size_t offset) const;
    // The first comment in front of the definition that does not end another statement's line.
    std::optional<TextRange> CommentOf(const Definition& definition) const;

    bool IsOneLine(TextRange range) const;
    TextRange BlanksBefore(size_t offset, std::string_view blanks = " \t") const;
    TextRange BlanksBehind(size_t offset) const;
    TextRange WithBlanksBefore(TextRange range) const { return {BlanksBefore(range.begin).begin, range.end}; }

private:
    std::optional<std::string_view> IndentOf(size_t offset) const; // none: something stands before it
    std::optional<size_t> EndOfComment(size_t begin) const;

    std::string_view text_;
};
