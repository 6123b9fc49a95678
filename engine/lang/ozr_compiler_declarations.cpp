// What a script declares: functions, imports, packages, classes, variables, objects and literal blocks.
#include "engine/core/value/ozr_errors.h"
#include "engine/lang/ozr_compiler.h"

namespace {

constexpr int32_t sizeAbsent = -1; // no brackets behind the name
constexpr int32_t sizeEmpty = 0;   // "[]"

} // namespace

bool OzrCompiler::ParseFunction(OzrAsmCode& code) {
    const auto keyword = static_cast<int32_t>(lexer_->Current().begin);
    if (Next() != Tok::Identifier) return FailAtToken(OzrErrors::UnexpectedToken);
    const std::string_view name = lexer_->Text();
    std::vector<std::string> parameters;
    if (!Expect(Tok::OpenParen, OzrErrors::ParametersMissing) || !ParseParameters(parameters) ||
        !Expect(Tok::OpenBrace, OzrErrors::FunctionBodyMissing))
        return false;

    Function outer = std::exchange(function_, {});
    function_.firstVariable = names_.VariableCount();
    function_.returnLabel = labels_.Add();
    const size_t outerVariables = names_.HideBefore(function_.firstVariable);
    const auto count = static_cast<int32_t>(parameters.size());
    for (int32_t i = 0; i < count; ++i)
        names_.AddVariable(parameters[static_cast<size_t>(i)], i - count, keyword);

    OzrAsmCode body;
    EmitSourcePos(body);
    if (!ParseBlock(body)) return false;
    const bool usesSuper = std::exchange(body.usesSuper, false);
    OzrAsmCode function = BeginCode();
    function.Append(std::move(body));
    labels_.Place(function_.returnLabel, function);
    EmitStatementMark(function);
    function.Write(Op::Unlink);
    if (!function.ResolveJumps(labels_, {0, function_.returnLabel}))
        return Fail(OzrErrors::UnresolvedJump, "function");

    EndFunction(keyword);
    names_.HideBefore(outerVariables);
    function_ = std::move(outer);
    code.PushCode(std::move(function));
    code.Write(Op::Psh, count);
    code.Write(Op::Psh, name);
    code.Write(Op::CrtFnc, int32_t(usesSuper));
    return true;
}

// Names separated by commas; one more comma may stand before the bracket.
bool OzrCompiler::ParseParameters(std::vector<std::string>& names) {
    for (int token = Next(); token != Tok::CloseParen; token = Next()) {
        if (token != Tok::Identifier) return Fail(OzrErrors::WrongParameters);
        if (!host_.Constant(lexer_->Text()).IsUndefined()) return FailAtToken(OzrErrors::ConstantAsParameter);
        names.emplace_back(lexer_->Text());
        if (!NextIs(Tok::Comma)) return Expect(Tok::CloseParen, OzrErrors::WrongParameters);
    }
    return true;
}

bool OzrCompiler::ParseImport(OzrAsmCode& code) {
    const int token = Next();
    if (token == Tok::Identifier) {
        code.Write(Op::Psh, names_.InternSymbol(lexer_->Text()));
    } else if (token == Tok::String) {
        code.Write(Op::Psh, lexer_->Text());
    } else {
        return Fail(OzrErrors::WrongImport);
    }
    if (!NextIs(Tok::Comma)) {
        code.Write(Op::Import);
        return true;
    }
    // Only a library named by its URL has versions.
    if (token != Tok::String || Next() != Tok::String) return Fail(OzrErrors::WrongImport);
    code.Write(Op::Psh, lexer_->Text());
    code.Write(Op::ImportV);
    return true;
}

bool OzrCompiler::ParsePackage(OzrAsmCode& code) {
    if (Next() != Tok::Identifier) return Fail(OzrErrors::WrongClass);
    code.Write(Op::Psh, lexer_->Text());
    code.Write(Op::DefPkg);
    return Expect(Tok::OpenBrace, OzrErrors::ClassBlockMissing) && ParseObjectBlock(code, Exits::WhenUsed);
}

// The body runs for each new object; it sees the variables and the loops around the class.
bool OzrCompiler::ParseClass(OzrAsmCode& code) {
    const auto keyword = static_cast<int32_t>(lexer_->Current().begin);
    if (Next() != Tok::Identifier) return Fail(OzrErrors::WrongClass);
    const std::string_view name = lexer_->Text();
    if (!Expect(Tok::Extends, OzrErrors::WrongClass) || !Expect(Tok::Identifier, OzrErrors::WrongClass))
        return false;
    const std::string_view base = lexer_->Text();
    if (!Expect(Tok::OpenBrace, OzrErrors::ClassBlockMissing)) return false;

    const int outerReturn = std::exchange(function_.returnLabel, labels_.Add());
    auto outerVariables = std::exchange(function_.debug.variables, {}); // the body has a frame of its own
    OzrAsmCode block;
    if (!ParseBlock(block)) return false;
    auto variables = std::exchange(function_.debug.variables, std::move(outerVariables));
    if (host_.HasDebugger()) debugInfo_.functions.push_back({keyword, lastPosition_, std::move(variables)});
    OzrAsmCode body = BeginCode();
    body.Append(std::move(block));
    labels_.Place(function_.returnLabel, body);
    body.Write(Op::Unlink);
    if (!body.ResolveJumps(labels_, {0, function_.returnLabel}))
        return Fail(OzrErrors::UnresolvedJump, "parse");
    function_.returnLabel = outerReturn;

    code.PushCode(std::move(body));
    code.Write(Op::Psh, base);
    code.Write(Op::Psh, name);
    code.Write(Op::DefCls);
    return true;
}

// Only the last name may have a value: the assignment goes on in the expression around the declaration.
bool OzrCompiler::ParseVar(OzrAsmCode& code) {
    EmitSourcePos(code);
    const auto keyword = static_cast<int32_t>(lexer_->Current().begin);
    do {
        if (Next() != Tok::Identifier) return FailAtToken(OzrErrors::UnexpectedToken);
        const int32_t slot = AddVariable(lexer_->Text(), keyword);
        const int next = Next();
        lexer_->UngetToken();
        if (next == Tok::OpenBracket) return Fail(OzrErrors::VariableAsArray);
        if (next == Tok::Assign || next == Tok::Append) {
            code.Write(Op::Psh, slot);
            code.Write(Op::GetVar);
            return true;
        }
        code.Write(Op::ClrVal, slot);
    } while (NextIs(Tok::Comma));
    return true;
}

bool OzrCompiler::ParseNew(OzrAsmCode& code) {
    if (Next() != Tok::Identifier) return FailAtToken(OzrErrors::UnexpectedToken);
    const std::string_view className = lexer_->Text();
    int32_t count = 0;
    if (NextIs(Tok::OpenParen) && !ParseArguments(code, count, Marks::BehindEach)) return false;
    code.Write(Op::Psh, count);
    if (!ParseArraySize(code)) return false;
    code.Write(Op::Psh, className);
    code.Write(Op::NewObj);
    return true;
}

// Arguments of new and super, up to the closing bracket; commas between them may be missing.
bool OzrCompiler::ParseArguments(OzrAsmCode& code, int32_t& count, Marks marks) {
    for (int token = Next(); token != Tok::CloseParen; token = Next()) {
        if (token == Tok::End) return Fail(OzrErrors::WrongParentheses);
        if (!ParseExpression(code, token)) return false;
        code.ResultToStack();
        if (marks == Marks::BehindEach) EmitSourcePos(code);
        ++count;
        NextIs(Tok::Comma);
    }
    return true;
}

bool OzrCompiler::ParseArraySize(OzrAsmCode& code) {
    if (!NextIs(Tok::OpenBracket)) {
        code.Write(Op::Psh, sizeAbsent);
        return true;
    }
    const int token = Next();
    if (token == Tok::CloseBracket) {
        code.Write(Op::Psh, sizeEmpty);
        return true;
    }
    if (!ParseExpression(code, token)) return false;
    code.ResultToStack();
    return Expect(Tok::CloseBracket, OzrErrors::WrongArrayBrackets);
}

// "Class name, name[3]" and "Class:ItemClass name"
bool OzrCompiler::ParseObjectDeclaration(OzrAsmCode& code, std::string_view className) {
    std::string itemClass;
    if (NextIs(Tok::Colon)) {
        Next();
        itemClass = lexer_->Text();
    }
    do {
        if (Next() != Tok::Identifier) return FailAtToken(OzrErrors::UnexpectedToken);
        const std::string_view name = lexer_->Text();
        if (!ParseArraySize(code)) return false;
        code.Write(Op::Psh, itemClass);
        code.Write(Op::Psh, className);
        code.Write(Op::Psh, name);
        code.Write(Op::CrtObj);
    } while (NextIs(Tok::Comma));

    const int next = Next();
    lexer_->UngetToken();
    const bool mayFollow =
        next == Tok::Semicolon || next == Tok::OpenBrace || next == Tok::Assign || next == Tok::Append;
    return mayFollow || Fail(OzrErrors::WrongObjectExpression);
}

// The raw text between the delimiters, with the type's tag and the parameters.
bool OzrCompiler::ParseLiteralBlock(OzrData& literal, const OzrLiteralTypeEntry& type) {
    std::vector<std::string> parameters;
    if (NextIs(Tok::OpenParen) && !ParseLiteralParameters(parameters, type)) return false;
    if (!lexer_->MatchText(type.opening))
        return Fail(OzrErrors::LiteralBlockNotBegun, type.opening, type.tag);
    lexer_->Advance(std::string_view(type.opening).size());
    const uint32_t begin = lexer_->Cursor();
    if (!lexer_->SkipToText(type.closing))
        return Fail(OzrErrors::LiteralBlockNotEnded, type.closing, type.tag);
    const std::string_view text = lexer_->Source().substr(begin, lexer_->Cursor() - begin);
    lexer_->Advance(std::string_view(type.closing).size());

    std::string items;
    AppendItem(items, type.tag);
    AppendItem(items, static_cast<int32_t>(parameters.size()));
    for (const std::string& parameter : parameters) AppendItem(items, parameter);
    AppendItem(items, text);
    literal.SetTextTyped(items, OzrDataType::Object);
    return true;
}

// name, name.name or .name, separated by commas
bool OzrCompiler::ParseLiteralParameters(std::vector<std::string>& names, const OzrLiteralTypeEntry& type) {
    if (NextIs(Tok::CloseParen)) return true;
    do {
        std::string name;
        if (NextIs(Tok::Identifier)) name = lexer_->Text();
        if (NextIs(Tok::Point)) {
            if (Next() != Tok::Identifier) return Fail(OzrErrors::WrongLiteralParameter, type.tag);
            name += '.';
            name += lexer_->Text();
        }
        if (name.empty()) return Fail(OzrErrors::WrongLiteralParameter, type.tag);
        names.push_back(std::move(name));
    } while (NextIs(Tok::Comma));
    return Expect(Tok::CloseParen, OzrErrors::WrongLiteralParameter, type.tag);
}

// Behind "<<" a bracket begins a CSV block without its word.
bool OzrCompiler::ParseAppendLiteral(OzrData& literal) {
    const OzrLiteralTypeEntry* type = host_.LiteralType("<csv>");
    if (!type) return Fail(OzrErrors::UnknownLiteralBlock);
    lexer_->UngetToken();
    return ParseLiteralBlock(literal, *type);
}
