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
    // Throws PatternError. Texts must be sound UTF-8 unless it takes damaged ones, whose wrong bytes match
    // nothing.
    PatternSearch(const std::string& pattern, bool matchCase, bool takesDamagedTexts = false);
    ~PatternSearch() override;

    bool MayOccur(std::string_view bytes) const override;
    std::optional<Match> Find(std::string_view text, size_t start) const override;

    // In the form, \0 is the match, \1 to \9 are its groups, and \t and its kin control characters.
    std::string Replacement(std::string_view text, const Match& match, std::string_view form) const override;

private:
    struct Program;

    std::unique_ptr<Program> program_;
    std::optional<EncodedNeedle> needed_; // a text that every match holds
};
