#include "designer/editor/styles/style_edit_lexer.h"

#include "designer/editor/styles/word_list.h"

#include <charconv>

namespace {

constexpr size_t mostMatches = 10'000;

// With their line ends.
std::vector<std::string_view> LinesOf(const LexRange& range) {
    std::vector<std::string_view> lines;
    size_t begin = range.start;
    for (size_t at = begin; at < range.end; ++at) {
        if (!EndsLine(range.text, at)) continue;
        lines.push_back(range.text.substr(begin, at + 1 - begin));
        begin = at + 1;
    }
    if (begin < range.end || range.end == range.text.size())
        lines.push_back(range.text.substr(begin, range.end - begin));
    return lines;
}

bool Folds(const std::optional<StyleEditLexer::Mode>& mode) {
    return mode && (mode->flags & (StyleEditLexer::Opens | StyleEditLexer::Closes));
}

} // namespace

const TextSearch* StyleEditLexer::PatternOf(const Mode& mode) const {
    const auto words = SplitWords(mode.words);
    size_t number = patterns.size();
    if (!words.empty()) std::from_chars(words[0].data(), words[0].data() + words[0].size(), number);
    return number < patterns.size() ? patterns[number].get() : nullptr;
}

// With a gap, a pattern is not tried again at the character behind its match.
std::vector<Match> StyleEditLexer::MatchesIn(std::string_view line, const Mode& mode, bool leavesGap) const {
    std::vector<Match> matches;
    if (!(mode.flags & Pattern)) {
        const std::string text = mode.flags & LowerCase ? LowerAscii(line) : std::string(line);
        for (const std::string_view word : SplitWords(mode.words))
            for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + word.size()))
                matches.push_back({at, word.size()});
    } else if (const TextSearch* pattern = PatternOf(mode)) {
        const std::string_view text = line.substr(0, line.find_first_of("\r\n"));
        for (auto match = pattern->Find(text, 0); match && matches.size() < mostMatches;) {
            matches.push_back(*match);
            match = pattern->Find(text, PlaceAfter(text, leavesGap ? Match{match->End(), 0} : *match));
        }
    }
    return matches;
}

std::string StyleEditLexer::Colour(const LexRange& range) const {
    if (std::ranges::none_of(modes, [](const auto& mode) { return mode.has_value(); })) return {};
    std::string styles;
    for (const std::string_view line : LinesOf(range)) {
        const size_t begin = styles.size();
        styles.append(line.size(), 0);
        for (size_t i = 0; i < modes.size(); ++i) {
            if (!modes[i]) continue;
            for (const Match& match : MatchesIn(line, *modes[i], false))
                std::fill_n(styles.data() + begin + match.begin, match.length, static_cast<char>(i + 1));
        }
    }
    return styles;
}

std::vector<int> StyleEditLexer::Fold(const LexRange& range, std::string_view, int firstLevel) const {
    if (!folding || std::ranges::none_of(modes, Folds)) return {};
    std::vector<int> levels;
    FoldCounter counter(firstLevel, *folding);
    for (const std::string_view line : LinesOf(range)) {
        std::vector<int> steps(line.size() + 1);
        for (const auto& mode : modes) {
            if (!Folds(mode)) continue;
            for (const Match& match : MatchesIn(line, *mode, true))
                steps[match.begin] += mode->flags & Opens ? 1 : -1;
        }
        for (const int step : steps) counter.Step(step);
        for (const char c : line) counter.See(c);
        levels.push_back(counter.EndLine());
    }
    return levels;
}
