// A compiled regular expression, and a text that it is applied to. Matching runs on UTF-8; callers count the
// bytes of the narrow text.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class RegexText {
public:
    RegexText() = default;
    explicit RegexText(std::string_view narrow);

    const std::string& Narrow() const { return narrow_; }
    const std::string& Utf8() const { return utf8_; }

    // From one text to the other. In the middle of a character they lead to its begin in the narrow text, and
    // to its end in UTF-8.
    size_t ToNarrow(size_t utf8Offset) const {
        return toNarrow_.empty() ? utf8Offset : toNarrow_[utf8Offset];
    }
    size_t ToUtf8(size_t narrowOffset) const {
        return toUtf8_.empty() ? narrowOffset : toUtf8_[narrowOffset];
    }

private:
    std::string narrow_, utf8_;
    std::vector<uint32_t> toNarrow_, toUtf8_; // empty: the texts are the same
};

class RegexExpression {
public:
    // Null for a wrong expression and for unknown flags.
    static std::shared_ptr<const RegexExpression> Compile(std::string_view narrowPattern, int32_t flags);

    int GroupCount() const { return groupCount_; }

    // Where the whole match and its groups lie, in UTF-8; a group that took no part has none.
    struct Span {
        size_t start, end;
    };
    using Match = std::vector<std::optional<Span>>;
    enum class Where { Anywhere, AtStart, Whole };
    // Empty when there is no match. Throws a message for scripts when finding out would take too long.
    Match Find(const RegexText& text, size_t from, Where where) const;
    Match FindWhole(const RegexText& text) const; // a match from the start that ends with the text
    // The next one in a walk through all; the offset moves on, past an empty match by a character.
    Match FindNext(const RegexText& text, size_t& from) const;

private:
    explicit RegexExpression(std::shared_ptr<void> code);

    std::shared_ptr<void> code_;
    int groupCount_ = 0;
};
