// Regular expressions as the script editor's search has them: . [a-z] [^a-z] * + ? *? +? ^ $ \( \) \1 \< \>
// \d \D \s \S \w \W \x41. An expression matches within one line.
#pragma once

#include "engine/search/text_search.h"

#include <memory>

// Says what is wrong with an expression.
struct PatternError {
    std::string text;
};

class PatternSearch : public TextSearch {
public:
    // Throws PatternError.
    PatternSearch(const std::string& pattern, bool matchCase);
    ~PatternSearch() override;

    bool MayOccur(std::string_view bytes) const override;
    std::optional<Match> Find(std::string_view text, size_t start) const override;

private:
    struct Program;

    std::unique_ptr<Program> program_;
    std::optional<EncodedNeedle> needed_; // a text that every match holds
};
