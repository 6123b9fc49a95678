#include "engine/classes/strings/regex_expression.h"

#include "engine/classes/errors/func_errors.h"
#include "engine/core/value/ozr_exception.h"
#include "platform/base/text/codepage.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

RegexText::RegexText(std::string_view narrow) : narrow_(narrow), utf8_(plat::Utf8FromNarrow(narrow)) {
    if (narrow_ == utf8_) return;
    toNarrow_.resize(utf8_.size() + 1);
    toUtf8_.resize(narrow_.size() + 1);
    uint32_t from = 0, to = 0;
    while (from < narrow_.size()) {
        const size_t length = plat::CharLength(narrow_, from);
        toUtf8_[from] = to;
        for (const size_t end = to + plat::Utf8At(utf8_, to).length; to < end; to++) toNarrow_[to] = from;
        if (length == 2) toUtf8_[from + 1] = to;
        from += static_cast<uint32_t>(length);
    }
    toUtf8_[from] = to;
    toNarrow_[to] = from;
}

namespace {

// The numbers that scripts use, which are older than the library's own.
struct Flag {
    int32_t number;
    uint32_t option;
};
constexpr Flag flags[] = {
    {1, PCRE2_CASELESS}, {2, PCRE2_MULTILINE}, {4, PCRE2_DOTALL}, {8, PCRE2_EXTENDED}, {0x10, PCRE2_ANCHORED},
};

std::optional<uint32_t> OptionsOf(int32_t numbers) {
    uint32_t options = PCRE2_UTF | PCRE2_NO_UTF_CHECK;
    for (const Flag& each : flags) {
        if (numbers & each.number) options |= each.option;
        numbers &= ~each.number;
    }
    return numbers ? std::nullopt : std::optional(options);
}

const pcre2_code* CodeOf(const std::shared_ptr<void>& code) {
    return static_cast<const pcre2_code*>(code.get());
}

// An expression such as (a+)+b would else try for hours.
pcre2_match_context* Limits() {
    constexpr uint32_t tries = 2'000'000, kilobytes = 64 * 1024;
    static const std::unique_ptr<pcre2_match_context, void (*)(pcre2_match_context*)> limits = [] {
        std::unique_ptr<pcre2_match_context, void (*)(pcre2_match_context*)> made(
            pcre2_match_context_create(nullptr), pcre2_match_context_free);
        pcre2_set_match_limit(made.get(), tries);
        pcre2_set_heap_limit(made.get(), kilobytes);
        return made;
    }();
    return limits.get();
}

PCRE2_SPTR Bytes(const std::string& text) {
    return reinterpret_cast<PCRE2_SPTR>(text.data());
}

} // namespace

std::shared_ptr<const RegexExpression> RegexExpression::Compile(std::string_view narrowPattern,
                                                                int32_t flags) {
    const std::optional<uint32_t> options = OptionsOf(flags);
    if (!options) return nullptr;
    const std::string pattern = plat::Utf8FromNarrow(narrowPattern);
    int error = 0;
    PCRE2_SIZE position = 0;
    pcre2_code* code = pcre2_compile(Bytes(pattern), pattern.size(), *options, &error, &position, nullptr);
    if (!code) return nullptr;
    const std::shared_ptr<void> owned(code,
                                      [](void* each) { pcre2_code_free(static_cast<pcre2_code*>(each)); });
    return std::shared_ptr<const RegexExpression>(new RegexExpression(owned));
}

RegexExpression::RegexExpression(std::shared_ptr<void> code) : code_(std::move(code)) {
    uint32_t count = 0;
    pcre2_pattern_info(CodeOf(code_), PCRE2_INFO_CAPTURECOUNT, &count);
    groupCount_ = static_cast<int>(count);
}

RegexExpression::Match RegexExpression::Find(const RegexText& text, size_t from, Where where) const {
    const std::unique_ptr<pcre2_match_data, void (*)(pcre2_match_data*)> data(
        pcre2_match_data_create_from_pattern(CodeOf(code_), nullptr), pcre2_match_data_free);
    const std::string& subject = text.Utf8();
    uint32_t options = PCRE2_NO_UTF_CHECK;
    if (where != Where::Anywhere) options |= PCRE2_ANCHORED;
    if (where == Where::Whole) options |= PCRE2_ENDANCHORED;
    const int count =
        pcre2_match(CodeOf(code_), Bytes(subject), subject.size(), from, options, data.get(), Limits());
    // Whoever asks for the whole text has a shorter match already: what takes too long is not the wanted
    // text.
    if (count == PCRE2_ERROR_NOMATCH || (count < 0 && where == Where::Whole)) return {};
    if (count < 0)
        throw OzrException("the expression tries for too long", {}, 0, "Func", FuncErrors::WrongValue);
    const PCRE2_SIZE* offsets = pcre2_get_ovector_pointer(data.get());
    Match match(static_cast<size_t>(groupCount_) + 1);
    for (size_t i = 0; i < match.size(); i++)
        if (offsets[2 * i] != PCRE2_UNSET) match[i] = Span{offsets[2 * i], offsets[2 * i + 1]};
    return match;
}

RegexExpression::Match RegexExpression::FindWhole(const RegexText& text) const {
    Match match = Find(text, 0, Where::AtStart);
    const bool isShorter = !match.empty() && match[0]->end != text.Utf8().size();
    return isShorter ? Find(text, 0, Where::Whole) : match;
}

RegexExpression::Match RegexExpression::FindNext(const RegexText& text, size_t& from) const {
    const size_t size = text.Utf8().size();
    if (from > size) return {};
    Match match = Find(text, from, Where::Anywhere);
    if (match.empty()) return match;
    from = match[0]->end;
    if (match[0]->start == from) from += from < size ? plat::Utf8At(text.Utf8(), from).length : 1;
    return match;
}
