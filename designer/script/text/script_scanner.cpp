#include "designer/script/text/script_scanner.h"

#include "engine/core/classes/ozr_class_manager.h"

namespace {

bool ExpectsName(int code) {
    switch (code) {
    case Tok::Identifier:
    case Tok::Point:
    case Tok::Function:
    case Tok::Import:
    case Tok::Package:
    case Tok::Class:
    case Tok::Extends:
    case Tok::InstanceOf:
    case Tok::New:
    case Tok::Var: return true;
    default: return false;
    }
}

// How a token changes the depth of brackets.
int Nesting(int code) {
    if (code == Tok::OpenParen || code == Tok::OpenBracket) return 1;
    return code == Tok::CloseParen || code == Tok::CloseBracket ? -1 : 0;
}

} // namespace

ScriptScanner::ScriptScanner(std::string_view text, const OzrClassManager& classes)
    : classes_(classes), lexer_(text, OzrLexer::Bytes::Single, classes.HasClassKeywords()) {
    Advance();
}

void ScriptScanner::Advance() {
    Read(!ExpectsName(token_.code));
}

void ScriptScanner::AdvanceToName() {
    Read(false);
}

void ScriptScanner::Read(bool takesLiteral) {
    const bool appends = token_.code == Tok::Append;
    lastEnd_ = token_.end;
    blocks_ += token_.code == Tok::OpenBrace;
    lexer_.NextToken();
    token_ = lexer_.Current();
    const bool isBare = appends && (token_.code == Tok::OpenBrace || token_.code == Tok::OpenParen);
    if (!isBare && !(takesLiteral && token_.code == Tok::Identifier)) return;
    if (isBare) lexer_.Seek(token_.begin);
    if (SkipLiteral(isBare ? "csv" : lexer_.Text())) {
        token_.code = LiteralBlock;
        token_.end = lexer_.Cursor();
    } else if (lexer_.Cursor() != token_.end) {
        lexer_.Seek(token_.begin);
        lexer_.NextToken();
    }
}

bool ScriptScanner::SkipLiteral(std::string_view word) {
    constexpr size_t longestWord = 4;
    if (word.size() > longestWord || word.size() < 3) return false;
    const OzrLiteralTypeEntry* type = classes_.FindLiteralType('<' + std::string(word) + '>');
    return type && SkipLiteralBlock(lexer_, type->opening, type->closing);
}

bool ScriptScanner::Accept(int code) {
    if (Code() != code) return false;
    Advance();
    return true;
}

bool ScriptScanner::BeginsDeclaration() {
    int next = lexer_.NextToken();
    if (next == Tok::Colon && lexer_.NextToken() == Tok::Identifier) next = lexer_.NextToken();
    lexer_.Seek(token_.begin);
    lexer_.NextToken();
    return next == Tok::Identifier;
}

bool ScriptScanner::EndsExpression() const {
    return Code() == Tok::End || Code() == Tok::OpenBrace || Code() == Tok::CloseBrace;
}

// A brace ends brackets that somebody has not closed yet, so that the rest keeps its structure.
TextRange ScriptScanner::SkipBrackets() {
    Advance();
    const size_t opened = LastEnd(), first = token_.begin;
    for (int depth = 1; !EndsExpression() && (depth += Nesting(Code())) > 0;) Advance();
    const TextRange inside{LastEnd() == opened ? opened : first, LastEnd()};
    if (!EndsExpression()) Advance();
    return inside;
}

TextRange ScriptScanner::SkipExpression(Comma comma) {
    const size_t before = LastEnd(), first = token_.begin;
    for (int depth = 0; !EndsExpression() && Code() != Tok::Semicolon; Advance()) {
        if (Code() == Tok::Comma && comma == Comma::Ends && depth <= 0) break;
        depth += Nesting(Code());
    }
    return {LastEnd() == before ? before : first, LastEnd()};
}

bool ScriptScanner::SkipBlock() {
    size_t depth = 0;
    do {
        if (Code() == Tok::End) return false;
        depth += (Code() == Tok::OpenBrace) - (Code() == Tok::CloseBrace);
        Advance();
    } while (depth > 0);
    return true;
}

void ScriptScanner::SkipCondition() {
    Advance();
    if (Code() == Tok::OpenParen) SkipBrackets();
}

// It needs no ";".
void ScriptScanner::SkipImport() {
    Advance();
    if (Accept(Tok::String) && Accept(Tok::Comma))
        Accept(Tok::String);
    else
        Accept(Tok::Identifier);
}

// What a statement ends with is passed by the next round, so that chains of "else if" need no stack.
void ScriptScanner::SkipStatement(int level) {
    for (;;) {
        switch (level < mostLevels ? Code() : Tok::End) {
        case Tok::If:
            SkipCondition();
            if (Code() != Tok::Else) SkipStatement(level + 1);
            if (Code() != Tok::Else) return;
            break;
        case Tok::Try:
            Advance();
            if (Code() == Tok::OpenBrace) SkipBlock();
            if (Code() != Tok::Catch) return;
            break;
        case Tok::Do:
            Advance();
            SkipStatement(level + 1);
            if (Code() == Tok::While) SkipCondition();
            return;
        case Tok::Else: Advance(); break;
        case Tok::While:
        case Tok::For:
        case Tok::Switch:
        case Tok::Catch: SkipCondition(); break;
        case Tok::Import: return SkipImport();
        default:
            SkipExpression();
            if (!Accept(Tok::Semicolon) && Code() == Tok::OpenBrace) SkipBlock();
            return;
        }
    }
}
