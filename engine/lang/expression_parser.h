// Compiles one expression: an operator-precedence parser with a stack of operands and one of operators. Code
// is made when an operator is applied.
#pragma once

#include "engine/lang/ozr_compiler.h"

class ExpressionParser {
public:
    explicit ExpressionParser(OzrCompiler& compiler) : compiler_(compiler), lexer_(*compiler.lexer_) {}

    // Appends the code; the token that ends the expression is given back to the lexer.
    bool Parse(OzrAsmCode& code, int token);

private:
    // A value known now, or code that computes one.
    struct Operand {
        Operand(OzrAsmCode made) : code(std::move(made)) {}
        Operand(OzrData value) : literal(std::move(value)), isLiteral(true) {}
        OzrAsmCode code;
        OzrData literal;
        bool isLiteral = false;
    };

    enum class Step { Next, End, Failed };
    static Step NextIf(bool done) { return done ? Step::Next : Step::Failed; }

    Step Take(int token);
    Step TakeOperator(int token);
    Step TakeName(int token);
    Step TakeMemberName(int token);
    Step TakeInstanceOf();
    Step TakeSuper();
    Step TakeCode(bool (OzrCompiler::*parse)(OzrAsmCode&));
    Step TakeAppendLiteral();
    bool BeginsDeclaration();
    OzrAsmCode NameReference(int token, std::string_view name);

    Step Push(Operand operand);
    Step PushBinary(int token);
    Step PushStep(int token); // "++" and "--"
    Step PushOpening(int token);
    Step PushClosing(int token);

    bool ReduceTighter(int token); // what binds tighter than the operator that comes
    bool ReduceThen();             // what stands between "?" and ":"
    bool ReduceAll();
    bool Reduce(int token);
    bool ReduceUnary(int token);
    bool ReduceBinary(int token);
    bool ReduceConditional();
    bool ReduceClose(int closing);
    bool ReduceIndex(int closing, int count);
    bool ReduceCall(int closing, int count);

    int TakeOperatorFromStack();
    Operand TakeOperand();
    static OzrAsmCode OnStack(Operand operand);
    static OzrAsmCode InR0(Operand operand);
    OzrAsmCode BindingCode(Operand value) const;
    bool Made(OzrAsmCode code); // the result of an operator becomes an operand

    bool Fail(int code, std::string_view argument = {}) { return compiler_.Fail(code, argument); }
    Step Failed(int code, std::string_view argument = {}) { return NextIf(Fail(code, argument)); }

    OzrCompiler& compiler_;
    OzrLexer& lexer_;
    std::vector<Operand> operands_;
    std::vector<int> operators_;
    int last_ = 0; // what the last item was
    int openBrackets_ = 0;
    int openConditionals_ = 0;
    bool isAppending_ = false; // a bracket now begins a CSV block
};
