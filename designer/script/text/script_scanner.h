// Walks through a UTF-8 script as the compiler does, without compiling: a literal block is one token, and
// statements are passed over whole. Nothing is an error.
#pragma once

#include "designer/script/text/text_edit.h"
#include "engine/core/value/ozr_lexer.h"

class OzrClassManager;

class ScriptScanner {
public:
    static constexpr int LiteralBlock = 1000; // beside the lexer's codes
    static constexpr int mostLevels = 1000;   // the compiler takes no more

    // It stands on the first token.
    ScriptScanner(std::string_view text, const OzrClassManager& classes);

    int Code() const { return token_.code; }
    TextRange Range() const { return {token_.begin, token_.end}; }
    std::string_view Text() const { return lexer_.Text(); } // of a name or a string
    size_t LastEnd() const { return lastEnd_; }             // of the token before
    size_t CountBlocks() const { return blocks_; }          // that were entered so far

    void Advance();
    void AdvanceToName(); // where not even "csv" begins a literal block
    bool Accept(int code);
    bool BeginsDeclaration(); // "Class name" or "Class:DataClass name"

    // Each passes what begins at the present token. Those with a result give the tokens that they passed,
    // without the brackets around them.
    TextRange SkipBrackets();
    enum class Comma { Continues, Ends };
    TextRange SkipExpression(Comma comma = Comma::Continues); // up to ";" or a brace
    bool SkipBlock();                                         // false: the text ends inside
    void SkipStatement(int level = 0);                        // stays on a "}" without partner

private:
    void Read(bool takesLiteral);
    bool SkipLiteral(std::string_view word);
    bool EndsExpression() const;
    void SkipCondition();
    void SkipImport();

    const OzrClassManager& classes_;
    OzrLexer lexer_;
    Token token_;
    size_t lastEnd_ = 0;
    size_t blocks_ = 0;
};
