// Statements: blocks, conditions, loops, switches, jumps and exceptions.
#include "engine/core/classes/targets_with.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/lang/ozr_compiler.h"

bool OzrCompiler::ParseStatement(OzrAsmCode& code, int token) {
    const Level level(*this);
    if (depth_ > mostLevels) return Fail(OzrErrors::WrongExpression);
    if (host_.ShouldStop()) return false;
    EmitStatementMark(code);
    switch (token) {
    case Tok::Semicolon: return true;
    case Tok::OpenBrace: return ParseBlock(code);
    case Tok::Function: return ParseFunction(code);
    case Tok::Import: return ParseImport(code);
    case Tok::Package: return ParsePackage(code);
    case Tok::Class: return ParseClass(code);
    case Tok::Reserved: return FailAtToken(OzrErrors::ReservedWord);
    default: break;
    }
    const bool isKeyword = token >= Tok::If && token <= Tok::PeekEvent;
    return isKeyword ? ParseKeywordStatement(code, token) : ParseExpressionStatement(code, token);
}

bool OzrCompiler::ParseExpressionStatement(OzrAsmCode& code, int token) {
    if (!ParseExpression(code, token)) return false;
    code.ResultToR0();
    EmitSourcePos(code);
    const int next = Next();
    if (next == Tok::OpenBrace) return ParseObjectBlock(code, Exits::Always);
    return next == Tok::Semicolon || FailAtToken(OzrErrors::SemicolonMissing);
}

bool OzrCompiler::ParseBlock(OzrAsmCode& code) {
    const size_t variables = names_.VariableCount();
    for (int token = Next(); token != Tok::CloseBrace; token = Next()) {
        if (token == Tok::End) return Fail(OzrErrors::BlockNotEnded);
        if (!ParseStatement(code, token)) return false;
    }
    DropVariables(variables);
    return true;
}

// A block with the object in R0 as the current one. Jumps to a loop or switch around it first give the former
// object back.
bool OzrCompiler::ParseObjectBlock(OzrAsmCode& code, Exits exits) {
    struct Exit {
        int& label; // of the function
        int outer, inner;
    };
    const auto hide = [this](int& label) {
        const int outer = label;
        if (outer != none) label = labels_.Add();
        return Exit{label, outer, label};
    };
    code.Write(Op::PshRx);
    code.Write(Op::MvrR0Rx);
    const JumpScope jumps = code.OpenJumps(labels_);
    const Exit hidden[] = {hide(function_.breakLabel), hide(function_.continueLabel)};
    if (!ParseBlock(code)) return false;

    const int end = labels_.Add();
    bool hasExits = false;
    for (const Exit& exit : hidden) {
        exit.label = exit.outer;
        if (exit.outer == none || (exits != Exits::Always && !code.HasJumpTo(exit.inner, jumps))) continue;
        if (!hasExits) code.WriteJump(Op::Jmp, end);
        hasExits = true;
        labels_.Place(exit.inner, code);
        EmitSourcePos(code);
        code.Write(Op::PopRx);
        if (exits == Exits::OfReturn) code.Write(Op::PopR0); // the object that was to be returned
        code.WriteJump(Op::Jmp, exit.outer);
    }
    labels_.Place(end, code);
    if (exits == Exits::Always) EmitSourcePos(code);
    code.Write(Op::PopRx);
    code.ResolveJumps(labels_, jumps);
    return true;
}

bool OzrCompiler::ParseKeywordStatement(OzrAsmCode& code, int token) {
    switch (token) {
    case Tok::If: return ParseIf(code);
    case Tok::Do: return ParseDo(code);
    case Tok::While: return ParseWhile(code);
    case Tok::For: return ParseFor(code);
    case Tok::Continue:
    case Tok::Break: return ParseBreakOrContinue(code, token);
    case Tok::Return: return ParseReturn(code);
    case Tok::Switch: return ParseSwitch(code);
    case Tok::Try: return ParseTry(code);
    case Tok::Catch: return Fail(OzrErrors::CatchWithoutTry);
    case Tok::Throw: return ParseThrow(code);
    case Tok::CatchEvent:
    case Tok::PeekEvent: return FailAtToken(OzrErrors::ReservedWord);
    default: return FailAtToken(OzrErrors::UnexpectedToken); // else, in, case, default out of place
    }
}

// "( expression )", the value in R0. With a mark a debugger stops there on every round.
bool OzrCompiler::ParseCondition(OzrAsmCode& code, std::string_view statement, bool hasMark) {
    if (!Expect(Tok::OpenParen, OzrErrors::PartMissing, "(", statement)) return false;
    if (hasMark) EmitStatementMark(code);
    if (!ParseExpression(code, Next())) return false;
    code.ResultToR0();
    return Expect(Tok::CloseParen, OzrErrors::PartMissing, ")", statement);
}

// A chain of "else if" counts as one level, however long it is.
bool OzrCompiler::ParseIf(OzrAsmCode& code) {
    std::vector<size_t> toEnd;
    int token = Tok::If;
    while (token == Tok::If) {
        if (!ParseCondition(code, "if")) return false;
        token = Next();
        if (token == Tok::Else) { // "if (c) else ..."
            toEnd.push_back(code.Reserve(Op::Jeq));
        } else {
            const size_t skip = code.Reserve(Op::Jne);
            if (!ParseStatement(code, token)) return false;
            if (!NextIs(Tok::Else)) {
                toEnd.push_back(skip);
                break;
            }
            toEnd.push_back(code.Reserve(Op::Jmp));
            code.EndSkip(skip);
        }
        token = Next();
        if (token == Tok::If)
            EmitStatementMark(code);
        else if (!ParseStatement(code, token))
            return false;
    }
    for (const size_t skip : toEnd) code.EndSkip(skip);
    return true;
}

// The next statement, with these labels as the targets of break and continue.
bool OzrCompiler::ParseLoopBody(OzrAsmCode& code, int breakLabel, int continueLabel) {
    const int outerBreak = std::exchange(function_.breakLabel, breakLabel);
    const int outerContinue = std::exchange(function_.continueLabel, continueLabel);
    if (!ParseStatement(code, Next())) return false;
    function_.breakLabel = outerBreak;
    function_.continueLabel = outerContinue;
    return true;
}

bool OzrCompiler::ParseWhile(OzrAsmCode& code) {
    const JumpScope jumps = code.OpenJumps(labels_);
    const int head = labels_.Add(), end = labels_.Add();
    labels_.Place(head, code);
    if (!ParseCondition(code, "while", true)) return false;
    code.WriteJump(Op::Jne, end);
    if (!ParseLoopBody(code, end, head)) return false;
    code.WriteJump(Op::Jmp, head);
    labels_.Place(end, code);
    code.ResolveJumps(labels_, jumps);
    return true;
}

bool OzrCompiler::ParseDo(OzrAsmCode& code) {
    const JumpScope jumps = code.OpenJumps(labels_);
    const int head = labels_.Add(), condition = labels_.Add(), end = labels_.Add();
    labels_.Place(head, code);
    if (!ParseLoopBody(code, end, condition)) return false;
    if (!Expect(Tok::While, OzrErrors::PartMissing, "while", "do")) return false;
    labels_.Place(condition, code);
    if (!ParseCondition(code, "while")) return false;
    code.WriteJump(Op::Jeq, head);
    labels_.Place(end, code);
    code.ResolveJumps(labels_, jumps);
    return true;
}

bool OzrCompiler::ParseFor(OzrAsmCode& code) {
    if (!Expect(Tok::OpenParen, OzrErrors::PartMissing, "(", "for")) return false;
    if (!ParseExpression(code, Next())) return false;
    code.ResultToR0();
    const int token = Next();
    if (token == Tok::In) return ParseForIn(code);
    return token == Tok::Semicolon ? ParseForLoop(code) : Fail(OzrErrors::WrongForLoop);
}

bool OzrCompiler::ParseForLoop(OzrAsmCode& code) {
    const JumpScope jumps = code.OpenJumps(labels_);
    const int head = labels_.Add(), next = labels_.Add(), end = labels_.Add();
    labels_.Place(head, code);
    if (!ParseExpression(code, Next())) return false;
    code.ResultToR0();
    if (!Expect(Tok::Semicolon, OzrErrors::PartMissing, ";", "for 3rd expression")) return false;
    code.WriteJump(Op::Jne, end);
    OzrAsmCode step; // runs behind the body
    if (!ParseExpression(step, Next())) return false;
    step.ResultToR0();
    if (!Expect(Tok::CloseParen, OzrErrors::PartMissing, ")", "for") || !ParseLoopBody(code, end, next))
        return false;
    labels_.Place(next, code);
    code.Append(std::move(step));
    code.WriteJump(Op::Jmp, head);
    labels_.Place(end, code);
    code.ResolveJumps(labels_, jumps);
    return true;
}

// The variable, whose reference is in R0, first holds the iterator; each call of its "next" sets it anew.
bool OzrCompiler::ParseForIn(OzrAsmCode& code) {
    code.Write(Op::MvrR0R1);
    if (!ParseExpression(code, Next())) return false;
    code.ResultToStack();
    if (!Expect(Tok::CloseParen, OzrErrors::PartMissing, ")", "for")) return false;
    for (const Op op : {Op::CrtIterator, Op::PshR0, Op::PshR1, Op::SetVal, Op::PshR1}) code.Write(op);

    const JumpScope jumps = code.OpenJumps(labels_);
    const int head = labels_.Add(), next = labels_.Add(), end = labels_.Add();
    labels_.Place(head, code);
    for (const Op op : {Op::PopR0, Op::PshR0, Op::PshR0}) code.Write(op);
    code.Write(Op::GetPrp, names_.InternSymbol("next"));
    code.Write(Op::Psh, 0);
    code.Write(Op::PshR0);
    code.Write(Op::Call);
    code.WriteJump(Op::Jne, end);
    if (!ParseLoopBody(code, end, next)) return false;
    labels_.Place(next, code);
    code.WriteJump(Op::Jmp, head);
    labels_.Place(end, code);
    code.Write(Op::PopR0);
    code.ResolveJumps(labels_, jumps);
    return true;
}

struct OzrCompiler::SwitchCases {
    int32_t valueSlot; // a hidden variable
    std::vector<int> labels;
    std::vector<OzrAsmCode> bodies;
    int defaultLabel = none;
};

// First all comparisons, then all bodies: each falls through into the next one.
bool OzrCompiler::ParseSwitch(OzrAsmCode& code) {
    const auto keyword = static_cast<int32_t>(lexer_->Current().begin);
    SwitchCases cases{.valueSlot = AddVariable("@switch_tmpval", keyword), .labels = {}, .bodies = {}};
    if (!ParseCondition(code, "switch", true)) return false;
    code.Write(Op::PshR0);
    code.Write(Op::Psh, cases.valueSlot);
    for (const Op op : {Op::GetVar, Op::PshR0, Op::SetVal}) code.Write(op);
    if (!Expect(Tok::OpenBrace, OzrErrors::PartMissing, "{", "switch")) return false;

    const JumpScope jumps = code.OpenJumps(labels_);
    const int end = labels_.Add();
    const int outerBreak = std::exchange(function_.breakLabel, end);
    for (int token = Next(); token != Tok::CloseBrace; token = Next()) {
        if (!ParseCaseLabel(code, token, cases) || !ParseCaseBody(cases.bodies.emplace_back())) return false;
    }
    function_.breakLabel = outerBreak;

    code.WriteJump(Op::Jmp, cases.defaultLabel == none ? end : cases.defaultLabel);
    for (size_t i = 0; i < cases.bodies.size(); ++i) {
        labels_.Place(cases.labels[i], code);
        code.Append(std::move(cases.bodies[i]));
    }
    labels_.Place(end, code);
    code.ResolveJumps(labels_, jumps);
    return true;
}

bool OzrCompiler::ParseCaseLabel(OzrAsmCode& code, int token, SwitchCases& cases) {
    if (token != Tok::Case && token != Tok::Default) return Fail(OzrErrors::PartMissing, "}", "switch");
    EmitSourcePos(code);
    const int label = cases.labels.emplace_back(labels_.Add());
    if (token == Tok::Default) {
        if (!Expect(Tok::Colon, OzrErrors::PartMissing, ":", "default")) return false;
        if (cases.defaultLabel != none) return Fail(OzrErrors::SecondDefault);
        cases.defaultLabel = label;
        return true;
    }
    code.Write(Op::Psh, cases.valueSlot);
    code.Write(Op::GetVar);
    code.Write(Op::PshR0);
    const bool outer = std::exchange(inCaseLabel_, true);
    if (!ParseExpression(code, Next())) return false;
    inCaseLabel_ = outer;
    code.ResultToStack();
    code.Write(Op::Cmp);
    code.WriteJump(Op::Jeq, label);
    return Expect(Tok::Colon, OzrErrors::PartMissing, ":", "case");
}

bool OzrCompiler::ParseCaseBody(OzrAsmCode& body) {
    EmitSourcePos(body);
    for (int token = Next();; token = Next()) {
        if (token == Tok::End) return Fail(OzrErrors::PartMissing, "}", "switch");
        if (token == Tok::Case || token == Tok::Default || token == Tok::CloseBrace) break;
        if (!ParseStatement(body, token)) return false;
    }
    lexer_->UngetToken();
    return true;
}

bool OzrCompiler::ParseBreakOrContinue(OzrAsmCode& code, int token) {
    const bool isBreak = token == Tok::Break;
    const int label = isBreak ? function_.breakLabel : function_.continueLabel;
    if (label == none) return Fail(isBreak ? OzrErrors::BreakOutsideLoop : OzrErrors::ContinueOutsideLoop);
    code.WriteJump(Op::Jmp, label);
    return Expect(Tok::Semicolon, OzrErrors::JumpNotEnded);
}

bool OzrCompiler::ParseReturn(OzrAsmCode& code) {
    int token = Next();
    if (token == Tok::Semicolon) {
        code.Write(Op::Psh, OzrData());
    } else {
        if (!ParseExpression(code, token)) return false;
        token = Next();
        const bool hasBlock = token == Tok::OpenBrace && TargetsWith::returnBlocks.Holds(host_.ApiWord());
        if (hasBlock) code.ResultToR0(); // the block needs the object there
        code.ResultToStack();
        if (hasBlock) {
            EmitSourcePos(code);
            if (!ParseObjectBlock(code, Exits::OfReturn)) return false;
            token = Next();
        }
        if (token != Tok::Semicolon) return FailAtToken(OzrErrors::SemicolonMissing);
    }
    code.Write(Op::ObjVal);
    code.WriteJump(Op::Jmp, function_.returnLabel);
    return true;
}

bool OzrCompiler::ParseThrow(OzrAsmCode& code) {
    const bool hasValue = !NextIs(Tok::Semicolon);
    if (hasValue) {
        if (!ParseExpression(code, Next())) return false;
        code.ResultToStack();
        NextIs(Tok::Semicolon); // may be missing
    }
    code.Write(Op::Psh, int32_t(hasValue));
    code.Write(Op::ExpTrw);
    return true;
}

bool OzrCompiler::ParseTry(OzrAsmCode& code) {
    if (!Expect(Tok::OpenBrace, OzrErrors::TryBlockMissing)) return false;
    const size_t slot = code.Reserve(Op::ExpTry);
    const size_t guarded = code.Reserve();
    if (!ParseBlock(code) || !Expect(Tok::Catch, OzrErrors::CatchMissing) ||
        !Expect(Tok::OpenParen, OzrErrors::WrongCatchArgument) ||
        !Expect(Tok::Identifier, OzrErrors::WrongCatchArgument))
        return false;
    const size_t variables = names_.VariableCount();
    const auto name = static_cast<int32_t>(lexer_->Current().begin);
    code.SetReserved(slot, AddVariable(lexer_->Text(), name));
    if (!Expect(Tok::CloseParen, OzrErrors::WrongCatchArgument) ||
        !Expect(Tok::OpenBrace, OzrErrors::CatchBlockMissing))
        return false;

    const size_t skipHandler = code.Reserve(Op::Jmp);
    code.EndSkip(guarded);
    if (!ParseBlock(code)) return false;
    code.EndSkip(skipHandler);
    DropVariables(variables);
    return true;
}
