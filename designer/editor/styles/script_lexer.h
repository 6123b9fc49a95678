// Colours and folds Ozr scripts.
#pragma once

#include "designer/editor/styles/lexer.h"
#include "designer/editor/styles/word_list.h"

namespace OzrStyle {
constexpr char plain = 0, comment = 1, number = 4, keyword = 5, string = 6, quoted = 7, sign = 10,
               identifier = 11, openString = 12, className = 16, member = 20, constant = 21;
}

// All in lower case.
struct OzrWords {
    WordList statements, classes, members, constants;
};

// The words of the language that are in use, in lower case.
const std::vector<std::string>& StatementKeywords();

std::string ColourOzrText(const LexRange& range, const OzrWords& words);
std::vector<int> FoldOzrText(const LexRange& range, std::string_view styles, int firstLevel,
                             FoldOptions options);

// Whether what follows a word makes it the name of a class: a member, a data class or a declared name.
bool IsClassNameUse(std::string_view rest);

class ScriptLexer : public Lexer {
public:
    ScriptLexer();

    void SetNames(std::string_view classes, std::string_view members, std::string_view constants);

    std::string Colour(const LexRange& range) const override { return ColourOzrText(range, words_); }
    std::vector<int> Fold(const LexRange& range, std::string_view styles, int firstLevel) const override {
        return FoldOzrText(range, styles, firstLevel, {.comments = false, .compact = false, .atElse = true});
    }

private:
    OzrWords words_;
};
