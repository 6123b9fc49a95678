// Colours and folds any text by the words or the patterns that its host gives.
#pragma once

#include "designer/editor/styles/lexer.h"
#include "engine/search/text_search.h"

#include <array>
#include <memory>
#include <optional>

class StyleEditLexer : public Lexer {
public:
    enum Flag { Pattern = 1, LowerCase = 2, Opens = 8, Closes = 16 };

    // With Pattern, the first word is a number in `patterns`.
    struct Mode {
        int flags = 0;
        std::string words;
    };

    std::array<std::optional<Mode>, 9> modes; // the first colours with style 1
    std::vector<std::unique_ptr<TextSearch>> patterns;
    std::optional<FoldOptions> folding;

    std::string Colour(const LexRange& range) const override;
    std::vector<int> Fold(const LexRange& range, std::string_view styles, int firstLevel) const override;

private:
    std::vector<Match> MatchesIn(std::string_view line, const Mode& mode, bool leavesGap) const;
    const TextSearch* PatternOf(const Mode& mode) const;
};
