// Turns one script text into compiled code. A compiler serves one compilation: it stops at the first error,
// and is then only asked for it.
#pragma once

#include "engine/core/value/ozr_lexer.h"
#include "engine/lang/compiler_host.h"
#include "engine/lang/ozr_asm_code.h"
#include "engine/lang/ozr_name_table.h"

class OzrCompiler {
public:
    explicit OzrCompiler(CompilerHost& host) : host_(host) {}
    OzrCompiler(const OzrCompiler&) = delete;
    OzrCompiler& operator=(const OzrCompiler&) = delete;

    // The script may ask for another code page: Compile then fails without an error, and the caller converts
    // the text and compiles it again, with another compiler that does not allow the switch.
    bool allowEncodingSwitch = false;
    int RequestedCodePage() const { return requestedCodePage_; }

    // The text is in the engine's code page and must live until the end of the call.
    bool Compile(OzrData& code, std::string_view url, std::string_view resourceId, std::string_view text);

    const std::optional<CompileError>& Error() const { return error_; }
    const ScriptDebugInfo& DebugInfo() const { return debugInfo_; } // with a debugger only

    // Whether the text is exactly one expression; the error when it is not.
    std::optional<CompileError> CheckExpression(std::string_view text);

private:
    friend class ExpressionParser;

    static constexpr int none = -1;

    // The innermost function, or the script itself.
    struct Function {
        size_t firstVariable = 0;
        int32_t slots = 0; // handed out to variables other than parameters; never used again
        int returnLabel = none;
        int breakLabel = none;
        int continueLabel = none;
        ScriptDebugInfo::Function debug;
    };

    // Counts levels of nesting while it lives: the compiler calls itself for each.
    class Level {
    public:
        explicit Level(OzrCompiler& compiler) : depth_(compiler.depth_) { ++depth_; }
        ~Level() { --depth_; }
        Level(const Level&) = delete;
        Level& operator=(const Level&) = delete;

    private:
        int& depth_;
    };
    static constexpr int mostLevels = 1000;

    void Begin(std::string_view url, std::string_view resourceId, std::string_view text);
    int Next() { return lexer_->NextToken(); }
    bool NextIs(int token); // reads the next token when it is this one
    bool Expect(int token, int error, std::string_view first = {}, std::string_view second = {});
    bool Fail(int code, std::string_view first = {}, std::string_view second = {});
    bool FailAtToken(int code) { return Fail(code, lexer_->Text()); }

    // ozr_compiler.cpp
    bool ParseScript(OzrAsmCode& body);
    bool ParseDirective(OzrAsmCode& code);
    bool ParseVersionDirective(std::string_view name);
    bool ParseEncodingDirective();
    OzrAsmCode BeginCode() const; // the head of a script's, function's or class body's code
    void EmitSourcePos(OzrAsmCode& code);
    void EmitStatementMark(OzrAsmCode& code);
    int32_t AddVariable(std::string_view name, int32_t declaredAt);
    void DropVariables(size_t count);
    void EndFunction(int32_t from);

    // ozr_compiler_declarations.cpp
    bool ParseFunction(OzrAsmCode& code);
    bool ParseParameters(std::vector<std::string>& names);
    bool ParseImport(OzrAsmCode& code);
    bool ParsePackage(OzrAsmCode& code);
    bool ParseClass(OzrAsmCode& code);
    bool ParseVar(OzrAsmCode& code);
    bool ParseNew(OzrAsmCode& code);
    enum class Marks { None, BehindEach };
    bool ParseArguments(OzrAsmCode& code, int32_t& count, Marks marks);
    bool ParseArraySize(OzrAsmCode& code);
    bool ParseObjectDeclaration(OzrAsmCode& code, std::string_view className);
    bool ParseLiteralBlock(OzrData& literal, const OzrLiteralTypeEntry& type);
    bool ParseLiteralParameters(std::vector<std::string>& names, const OzrLiteralTypeEntry& type);
    bool ParseAppendLiteral(OzrData& literal);

    // ozr_compiler_statements.cpp
    bool ParseStatement(OzrAsmCode& code, int token);
    bool ParseExpressionStatement(OzrAsmCode& code, int token);
    bool ParseBlock(OzrAsmCode& code);
    enum class Exits { Always, WhenUsed, OfReturn }; // the code for jumps that leave the block
    bool ParseObjectBlock(OzrAsmCode& code, Exits exits);
    bool ParseKeywordStatement(OzrAsmCode& code, int token);
    bool ParseCondition(OzrAsmCode& code, std::string_view statement, bool hasMark = false);
    bool ParseIf(OzrAsmCode& code);
    bool ParseWhile(OzrAsmCode& code);
    bool ParseDo(OzrAsmCode& code);
    bool ParseFor(OzrAsmCode& code);
    bool ParseForLoop(OzrAsmCode& code);
    bool ParseForIn(OzrAsmCode& code);
    bool ParseLoopBody(OzrAsmCode& code, int breakLabel, int continueLabel);
    bool ParseSwitch(OzrAsmCode& code);
    struct SwitchCases;
    bool ParseCaseLabel(OzrAsmCode& code, int token, SwitchCases& cases);
    bool ParseCaseBody(OzrAsmCode& body);
    bool ParseBreakOrContinue(OzrAsmCode& code, int token);
    bool ParseReturn(OzrAsmCode& code);
    bool ParseThrow(OzrAsmCode& code);
    bool ParseTry(OzrAsmCode& code);

    // expression_parser.cpp; the token that ends the expression is given back to the lexer
    bool ParseExpression(OzrAsmCode& code, int token);

    CompilerHost& host_;
    std::optional<OzrLexer> lexer_;
    std::string url_, resourceId_;
    OzrNameTable names_;
    OzrLabels labels_;
    Function function_;
    int32_t lastPosition_ = 0; // the source offset that the code emitted last holds; errors report it
    int depth_ = 0;
    size_t conditionalBytes_ = 0; // what "?:" has grown to in all expressions
    bool inCaseLabel_ = false;    // where "name : Name name" is no declaration
    int requestedCodePage_ = 0;
    std::optional<CompileError> error_;
    ScriptDebugInfo debugInfo_;
};
