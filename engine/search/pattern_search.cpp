#include "engine/search/pattern_search.h"

#include "engine/search/pattern_translator.h"
#include "platform/base/system/c_owner.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace {

constexpr uint32_t groups = 10; // with the whole match

bool IsLineEnd(char c) {
    return c == '\r' || c == '\n';
}

} // namespace

struct PatternSearch::Program {
    plat::COwner<pcre2_code, pcre2_code_free> code;
    plat::COwner<pcre2_match_data, pcre2_match_data_free> match;

    int Run(std::string_view text, size_t start) const {
        return pcre2_match(code.get(), reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), start,
                           PCRE2_NO_UTF_CHECK, match.get(), nullptr);
    }
};

PatternSearch::PatternSearch(const std::string& pattern, bool matchCase, bool takesDamagedTexts)
    : program_(std::make_unique<Program>()) {
    const PatternTranslator translator(pattern, matchCase);
    const std::string& text = translator.Result();
    const plat::COwner<pcre2_compile_context, pcre2_compile_context_free> context(
        pcre2_compile_context_create(nullptr));
    pcre2_set_newline(context.get(), PCRE2_NEWLINE_ANYCRLF);
    const uint32_t options = PCRE2_UTF | PCRE2_MULTILINE | PCRE2_ALT_CIRCUMFLEX |
                             (takesDamagedTexts ? PCRE2_MATCH_INVALID_UTF : 0);
    int error = 0;
    size_t place = 0;
    program_->code.reset(pcre2_compile(reinterpret_cast<PCRE2_SPTR>(text.data()), text.size(), options,
                                       &error, &place, context.get()));
    if (!program_->code) throw PatternError{"expression too large"};
    pcre2_jit_compile(program_->code.get(),
                      PCRE2_JIT_COMPLETE); // without it matching is slower, and the same
    program_->match.reset(pcre2_match_data_create(groups, nullptr));
    if (!translator.Needed().empty()) needed_.emplace(translator.Needed(), matchCase);
}

PatternSearch::~PatternSearch() = default;

bool PatternSearch::MayOccur(std::string_view bytes) const {
    return !needed_ || needed_->MayOccur(bytes);
}

std::optional<Match> PatternSearch::Find(std::string_view text, size_t start) const {
    // What is left of a line behind a match that reached its end holds no match of its own.
    const auto isRest = [&] { return start > 0 && !IsLineEnd(text[start - 1]); };
    if (start == text.size() && isRest()) return {};
    if (start < text.size() && IsLineEnd(text[start]) && isRest())
        start += text.substr(start, 2) == "\r\n" ? 2 : 1;
    if (start > text.size()) return {};
    if (program_->Run(text, start) < 0) return {};
    const size_t* range = pcre2_get_ovector_pointer(program_->match.get());
    return Match{range[0], range[1] - range[0]};
}

std::string PatternSearch::Replacement(std::string_view text, const Match& match,
                                       std::string_view form) const {
    if (form.find('\\') == form.npos) return std::string(form);
    const int found = program_->Run(text, match.begin);
    const size_t* range = pcre2_get_ovector_pointer(program_->match.get());
    const int filled = found == 0 ? int{groups} : found; // none is told when there are more than fit
    constexpr std::string_view letters = "abfnrtv\\", controls = "\a\b\f\n\r\t\v\\";
    std::string result;
    for (size_t at = 0; at < form.size(); ++at) {
        const char next = form[at] == '\\' && at + 1 < form.size() ? form[at + 1] : ' ';
        if (const int group = next - '0'; group >= 0 && group <= 9) {
            if (group < filled && range[2 * group] != PCRE2_UNSET)
                result += text.substr(range[2 * group], range[2 * group + 1] - range[2 * group]);
            ++at;
        } else if (letters.find(next) != letters.npos) {
            result += controls[letters.find(next)];
            ++at;
        } else {
            result += form[at];
        }
    }
    return result;
}
