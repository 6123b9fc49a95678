// What our own lexers have in common. They see the whole UTF-8 text and work on a range of whole lines.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

struct LexRange {
    std::string_view text;
    size_t start = 0, end = 0;
    char initialStyle = 0; // of the byte before the start
};

// A line's level word: its level and flags in the low half, the level of the next line in the high half.
namespace FoldLevel {
constexpr int base = 0x400, numberMask = 0xFFF, blank = 0x1000, header = 0x2000;
}

struct FoldOptions {
    bool comments = false, compact = true, atElse = false;
};

class Lexer {
public:
    virtual ~Lexer() = default;

    // A style for each byte of the range, or none at all.
    virtual std::string Colour(const LexRange& range) const = 0;

    // A level word for each line of the range, or none at all. The last line of the text counts as well.
    virtual std::vector<int> Fold(const LexRange& range, std::string_view styles, int firstLevel) const = 0;
};

inline bool EndsLine(std::string_view text, size_t at) {
    return text[at] == '\n' || (text[at] == '\r' && (at + 1 == text.size() || text[at + 1] != '\n'));
}

constexpr bool IsWhite(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

// Follows the blocks that open and close along the lines.
class FoldCounter {
public:
    FoldCounter(int level, FoldOptions options)
        : options_(options), level_(level), lowest_(level), next_(level) {}

    // More ends than beginnings, or the other way round, must not run into the flags.
    void Step(int count) {
        if (count > 0) lowest_ = std::min(lowest_, next_);
        next_ = std::clamp(next_ + count, 0, FoldLevel::numberMask);
    }
    void See(char c) { isBlank_ = isBlank_ && IsWhite(c); }

    int EndLine() {
        const int own = options_.atElse ? lowest_ : level_;
        const int flags =
            (isBlank_ && options_.compact ? FoldLevel::blank : 0) | (own < next_ ? FoldLevel::header : 0);
        level_ = lowest_ = next_;
        isBlank_ = true;
        return own | flags | next_ << 16;
    }

private:
    FoldOptions options_;
    int level_, lowest_, next_;
    bool isBlank_ = true;
};
