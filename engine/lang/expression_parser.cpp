#include "engine/lang/expression_parser.h"

#include "engine/core/value/ozr_errors.h"
#include "engine/core/value/ozr_fixed.h"

#include <array>

namespace {

// Operators that the text writes like others, and kinds of the item read last.
enum Item : int {
    Nothing = 0,
    ValueRead = 6,
    BinaryOperator = 300,
    PostfixPlus = 306,
    PostfixMinus,
    PrefixPlus,
    PrefixMinus,
    Negation = 311,
    GroupParen = Tok::OpenParen,
    CallParen = 345,
    IndexBracket = Tok::OpenBracket,
    MemberPoint = Tok::Point,
};

struct OperatorRow {
    int token;
    int precedence; // higher binds tighter
    Op op;
};

constexpr OperatorRow operatorRows[] = {
    {MemberPoint, 20, Op::Nop},
    {IndexBracket, 19, Op::GetIdx},
    {CallParen, 18, Op::Call},
    {GroupParen, 17, Op::Nop},
    {PostfixPlus, 16, Op::IncL},
    {PostfixMinus, 16, Op::IncL},
    {PrefixPlus, 15, Op::IncR},
    {PrefixMinus, 15, Op::IncR},
    {Negation, 15, Op::Neg},
    {Tok::Not, 15, Op::Not},
    {Tok::InstanceOf, 15, Op::IsOf},
    {Tok::Star, 13, Op::Mul},
    {Tok::Slash, 13, Op::Div},
    {Tok::Percent, 13, Op::Mod},
    {Tok::Plus, 12, Op::Add},
    {Tok::Minus, 12, Op::Sub},
    {Tok::Greater, 10, Op::Gt},
    {Tok::GreaterEqual, 10, Op::Ge},
    {Tok::Less, 10, Op::Lt},
    {Tok::LessEqual, 10, Op::Le},
    {Tok::NotEqual, 9, Op::Ne},
    {Tok::Equal, 9, Op::Cmp},
    {Tok::SameObject, 9, Op::SameRef},
    {Tok::OtherObject, 9, Op::OtherRef},
    {Tok::And, 8, Op::And},
    {Tok::Or, 7, Op::Or},
    {Tok::AndAnd, 6, Op::And},
    {Tok::OrOr, 5, Op::Or},
    {Tok::Question, 3, Op::Nop},
    {Tok::Colon, 3, Op::Select},
    {Tok::Assign, 2, Op::SetVal},
    {Tok::Bind, 2, Op::SetRef},
    {Tok::PlusAssign, 2, Op::IncR},
    {Tok::MinusAssign, 2, Op::DecR},
    {Tok::StarAssign, 2, Op::MulEq},
    {Tok::SlashAssign, 2, Op::DivEq},
    {Tok::PercentAssign, 2, Op::ModEq},
    {Tok::Append, 2, Op::SetStm},
    {Tok::Comma, 1, Op::Nop},
};

constexpr int firstOperator = 300;

constexpr auto MakeTable() {
    std::array<OperatorRow, 60> table{};
    for (const OperatorRow& row : operatorRows) table[static_cast<size_t>(row.token - firstOperator)] = row;
    return table;
}
constexpr auto operatorTable = MakeTable();

const OperatorRow& RowOf(int token) {
    return operatorTable[static_cast<size_t>(token - firstOperator)];
}

constexpr int assignmentPrecedence = 2;

bool IsAssignment(int token) {
    return RowOf(token).precedence == assignmentPrecedence;
}

// Of two such operators in a row the right one is applied first.
bool GroupsFromRight(int token) {
    return RowOf(token).precedence <= assignmentPrecedence || token == Tok::Colon;
}

bool IsOpening(int token) {
    return token == GroupParen || token == CallParen || token == IndexBracket;
}

bool IsPrefixStep(int item) {
    return item == PrefixPlus || item == PrefixMinus;
}

bool IsPostfixStep(int item) {
    return item == PostfixPlus || item == PostfixMinus;
}

std::string_view TextOf(int item) {
    switch (item) {
    case PostfixPlus:
    case PrefixPlus: return "++";
    case PostfixMinus:
    case PrefixMinus: return "--";
    case Negation: return "-";
    case IndexBracket: return "[";
    default: return ".";
    }
}

// "!" and "-" behind such an item stand in front of their operand.
bool IsUnaryPosition(int last) {
    return last == Nothing || last == BinaryOperator || IsOpening(last);
}

// The item asks for an operand behind it.
bool NeedsOperand(int last) {
    return last != Nothing && last != ValueRead && !IsPostfixStep(last);
}

// What a chain of "?:" may grow to: each level doubles the code.
constexpr size_t mostExpressionBytes = size_t(16) << 20;
constexpr size_t mostConditionalBytes = size_t(256) << 20;

} // namespace

bool OzrCompiler::ParseExpression(OzrAsmCode& code, int token) {
    const Level level(*this);
    if (depth_ > mostLevels) return Fail(OzrErrors::WrongExpression);
    return ExpressionParser(*this).Parse(code, token);
}

bool ExpressionParser::Parse(OzrAsmCode& code, int token) {
    Step step = Take(token);
    while (step == Step::Next) step = Take(lexer_.NextToken());
    if (step == Step::Failed) return false;
    lexer_.UngetToken();
    if (!ReduceAll()) return false;
    if (operands_.size() != 1) return Fail(OzrErrors::WrongExpression);
    Operand& result = operands_.back();
    code.Append(result.isLiteral ? InR0(std::move(result)) : std::move(result.code));
    return true;
}

ExpressionParser::Step ExpressionParser::Take(int token) {
    if (token == Tok::End || token == Tok::Semicolon) return Step::End;
    if (last_ == MemberPoint) return TakeMemberName(token);
    OzrData literal;
    switch (token) {
    case Tok::String: literal.SetString(lexer_.Text()); return Push(std::move(literal));
    case Tok::Number: literal.SetNumber(lexer_.Number()); return Push(std::move(literal));
    case Tok::Fixed: literal.SetFixed(ParseFixed(lexer_.Text())); return Push(std::move(literal));
    case Tok::Integer:
    case Tok::Boolean: literal.SetInteger(lexer_.Integer()); return Push(std::move(literal));
    case Tok::Null: literal.SetNull(); return Push(std::move(literal));
    case Tok::Identifier:
    case Tok::Class:
    case Tok::Root:
    case Tok::Parent:
    case Tok::This: return TakeName(token);
    case Tok::Var: return TakeCode(&OzrCompiler::ParseVar);
    case Tok::New: return TakeCode(&OzrCompiler::ParseNew);
    case Tok::Super: return TakeSuper();
    case Tok::InstanceOf: return TakeInstanceOf();
    case Tok::OpenBrace: return isAppending_ ? TakeAppendLiteral() : Step::End;
    default: return token >= firstOperator ? TakeOperator(token) : Step::End;
    }
}

ExpressionParser::Step ExpressionParser::TakeOperator(int token) {
    switch (token) {
    case Tok::OpenParen:
        if (isAppending_) return TakeAppendLiteral();
        [[fallthrough]];
    case Tok::OpenBracket:
        if (++openBrackets_ > OzrCompiler::mostLevels) return Failed(OzrErrors::WrongExpression);
        return PushOpening(token);
    case Tok::CloseParen:
    case Tok::CloseBracket:
        if (openBrackets_ == 0) return Step::End;
        --openBrackets_;
        return PushClosing(token);
    case Tok::Question: ++openConditionals_; return PushBinary(token);
    case Tok::Colon:
        if (openConditionals_ == 0) return Step::End;
        --openConditionals_;
        return PushBinary(token);
    case Tok::Comma:
        if (openBrackets_ == 0) return Step::End;
        break;
    default: break;
    }
    isAppending_ = token == Tok::Append;
    return token == Tok::PlusPlus || token == Tok::MinusMinus ? PushStep(token) : PushBinary(token);
}

// A constant, the word of a literal block, an object declaration or a reference.
ExpressionParser::Step ExpressionParser::TakeName(int token) {
    if (token != Tok::Identifier && token != Tok::Class) return Push(NameReference(token, {}));
    const std::string_view name = lexer_.Text();
    if (OzrData constant = compiler_.host_.Constant(name); !constant.IsUndefined()) {
        if (compiler_.NextIs(Tok::OpenParen)) return Failed(OzrErrors::NoFunction);
        return Push(std::move(constant));
    }
    std::string tag = "<";
    tag.append(name).append(">");
    if (const OzrLiteralTypeEntry* type = compiler_.host_.LiteralType(tag)) {
        OzrData literal;
        if (!compiler_.ParseLiteralBlock(literal, *type)) return Step::Failed;
        return Push(std::move(literal));
    }
    if (!BeginsDeclaration()) return Push(NameReference(token, name));
    OzrAsmCode declaration;
    if (!compiler_.ParseObjectDeclaration(declaration, name)) return Step::Failed;
    return Push(std::move(declaration));
}

// "Class name" or "Class:ItemClass name", the first word being read.
bool ExpressionParser::BeginsDeclaration() {
    const uint32_t behindName = lexer_.Cursor();
    int next = lexer_.NextToken();
    if (next == Tok::Colon && !compiler_.inCaseLabel_ && lexer_.NextToken() == Tok::Identifier)
        next = lexer_.NextToken();
    lexer_.Seek(behindName);
    return next == Tok::Identifier;
}

OzrAsmCode ExpressionParser::NameReference(int token, std::string_view name) {
    OzrAsmCode code;
    compiler_.EmitSourcePos(code);
    if (token == Tok::Root) {
        code.Write(Op::GetRoot);
    } else if (token == Tok::Parent) {
        code.Write(Op::PshRx);
        code.Write(Op::GetParent);
    } else if (token == Tok::This) {
        code.Write(Op::MvrRxR0);
    } else if (const auto slot = compiler_.names_.FindVariable(name)) {
        code.Write(Op::Psh, *slot);
        code.Write(Op::GetVar);
    } else {
        code.Write(Op::PshRx);
        code.Write(Op::GetRef, compiler_.names_.InternSymbol(name));
    }
    return code;
}

ExpressionParser::Step ExpressionParser::TakeMemberName(int token) {
    OzrAsmCode code;
    compiler_.EmitSourcePos(code);
    if (token == Tok::Parent)
        code.Write(Op::GetParent);
    else if (token != Tok::Identifier && token != Tok::Class)
        return Failed(OzrErrors::MemberNameMissing);
    else
        code.Write(Op::GetPrp, compiler_.names_.InternSymbol(lexer_.Text()));
    return Push(std::move(code));
}

ExpressionParser::Step ExpressionParser::TakeInstanceOf() {
    isAppending_ = false;
    const Step step = PushBinary(Tok::InstanceOf);
    if (step != Step::Next) return step;
    const int token = lexer_.NextToken();
    if (token != Tok::Identifier && token != Tok::Function) return Failed(OzrErrors::ClassNameMissing);
    OzrAsmCode code;
    code.Write(Op::Psh, compiler_.names_.InternSymbol(lexer_.Text()));
    return Push(std::move(code));
}

// super(...), super.method(...)
ExpressionParser::Step ExpressionParser::TakeSuper() {
    OzrAsmCode code;
    compiler_.EmitSourcePos(code);
    compiler_.NextIs(Tok::Point);
    const int symbol =
        compiler_.NextIs(Tok::Identifier) ? compiler_.names_.InternSymbol(lexer_.Text()) : OzrCompiler::none;
    int32_t count = 0;
    if (!compiler_.Expect(Tok::OpenParen, OzrErrors::SuperWithoutCall) ||
        !compiler_.ParseArguments(code, count, OzrCompiler::Marks::None))
        return Step::Failed;
    code.Write(Op::Psh, count);
    code.Write(Op::Supr, symbol);
    code.usesSuper = true;
    return Push(std::move(code));
}

ExpressionParser::Step ExpressionParser::TakeCode(bool (OzrCompiler::*parse)(OzrAsmCode&)) {
    OzrAsmCode code;
    return (compiler_.*parse)(code) ? Push(std::move(code)) : Step::Failed;
}

ExpressionParser::Step ExpressionParser::TakeAppendLiteral() {
    OzrData literal;
    return compiler_.ParseAppendLiteral(literal) ? Push(std::move(literal)) : Step::Failed;
}

ExpressionParser::Step ExpressionParser::Push(Operand operand) {
    if (last_ == ValueRead) return Failed(OzrErrors::OperatorMissing);
    if (IsPostfixStep(last_)) return Failed(OzrErrors::WrongExpression);
    const OzrDataType type = operand.literal.Type();
    if (last_ == Negation && (type == OzrDataType::String || type == OzrDataType::Object))
        return Failed(OzrErrors::NegatedText);
    operands_.push_back(std::move(operand));
    last_ = ValueRead;
    return Step::Next;
}

ExpressionParser::Step ExpressionParser::PushBinary(int token) {
    if (IsUnaryPosition(last_)) {
        // In front of its operand an operator waits; it cannot reduce what stands to its left.
        switch (token) {
        case Tok::Plus: return Step::Next;
        case Tok::Minus: operators_.push_back(last_ = Negation); return Step::Next;
        case Tok::Not: operators_.push_back(token); return Step::Next;
        default: break;
        }
    }
    if (NeedsOperand(last_)) return Failed(OzrErrors::LeftOperandMissing, lexer_.Text());
    if (token == Tok::Not) return Failed(OzrErrors::WrongExpression);
    last_ = token == MemberPoint ? int(MemberPoint) : int(BinaryOperator);
    if (token == Tok::Colon) return NextIf(ReduceThen());
    if (!ReduceTighter(token)) return Step::Failed;
    operators_.push_back(token);
    return Step::Next;
}

ExpressionParser::Step ExpressionParser::PushStep(int token) {
    const bool isPlus = token == Tok::PlusPlus;
    if (IsPostfixStep(last_)) return Failed(OzrErrors::LeftOperandMissing, TextOf(last_));
    if (IsPrefixStep(last_)) return Failed(OzrErrors::RightOperandMissing, TextOf(last_));
    if (last_ != ValueRead) {
        operators_.push_back(last_ = isPlus ? PrefixPlus : PrefixMinus);
        return Step::Next;
    }
    last_ = isPlus ? PostfixPlus : PostfixMinus;
    return NextIf(ReduceTighter(last_) && Reduce(last_));
}

ExpressionParser::Step ExpressionParser::PushOpening(int token) {
    if (token == IndexBracket) {
        if (last_ != ValueRead) return Failed(OzrErrors::LeftOperandMissing, "[");
    } else if (IsPrefixStep(last_)) {
        return Failed(OzrErrors::RightOperandMissing, TextOf(last_));
    } else if (IsPostfixStep(last_)) {
        return Failed(OzrErrors::WrongExpression);
    } else if (last_ == ValueRead) {
        token = CallParen;
    }
    if (!ReduceTighter(token)) return Step::Failed;
    operators_.push_back(last_ = token);
    return Step::Next;
}

ExpressionParser::Step ExpressionParser::PushClosing(int token) {
    const bool isComplete = !NeedsOperand(last_) || last_ == GroupParen || last_ == CallParen;
    if (!isComplete) {
        if (token == Tok::CloseBracket) return Failed(OzrErrors::LeftOperandMissing, "]");
        return last_ == BinaryOperator ? Failed(OzrErrors::OperandMissing)
                                       : Failed(OzrErrors::RightOperandMissing, TextOf(last_));
    }
    if (last_ == GroupParen)
        return Failed(token == Tok::CloseParen ? OzrErrors::WrongExpression
                                               : OzrErrors::WrongParentheses); // "()", "(]"
    if (!ReduceClose(token)) return Step::Failed;
    last_ = ValueRead;
    return Step::Next;
}

int ExpressionParser::TakeOperatorFromStack() {
    const int token = operators_.back();
    operators_.pop_back();
    return token;
}

ExpressionParser::Operand ExpressionParser::TakeOperand() {
    Operand operand = std::move(operands_.back());
    operands_.pop_back();
    return operand;
}

bool ExpressionParser::ReduceTighter(int token) {
    const int precedence = RowOf(token).precedence;
    while (!operators_.empty()) {
        const int top = operators_.back();
        if (IsOpening(top) || top == Tok::Question) break;
        const int other = RowOf(top).precedence;
        if (other < precedence || (other == precedence && GroupsFromRight(top))) break;
        if (!Reduce(TakeOperatorFromStack())) return false;
    }
    return true;
}

// The "?" turns into the ":" of a conditional that only lacks its last part.
bool ExpressionParser::ReduceThen() {
    while (!operators_.empty() && !IsOpening(operators_.back()) && operators_.back() != Tok::Comma) {
        if (operators_.back() == Tok::Question) {
            operators_.back() = Tok::Colon;
            return true;
        }
        if (!Reduce(TakeOperatorFromStack())) return false;
    }
    return Fail(OzrErrors::WrongConditional);
}

bool ExpressionParser::ReduceAll() {
    while (!operators_.empty()) {
        if (!Reduce(TakeOperatorFromStack())) return false;
    }
    return true;
}

bool ExpressionParser::Reduce(int token) {
    switch (token) {
    case PostfixPlus:
    case PostfixMinus:
    case PrefixPlus:
    case PrefixMinus:
    case Negation:
    case Tok::Not: return ReduceUnary(token);
    case Tok::Question: return Fail(OzrErrors::WrongConditional); // its ":" never came
    case Tok::Colon: return ReduceConditional();
    default: return IsOpening(token) ? Fail(OzrErrors::WrongParentheses) : ReduceBinary(token);
    }
}

bool ExpressionParser::ReduceUnary(int token) {
    if (operands_.empty()) return Fail(OzrErrors::WrongExpression);
    OzrAsmCode code;
    if (token != Negation && token != Tok::Not)
        code.Write(Op::Psh, token == PostfixPlus || token == PrefixPlus ? 1 : -1);
    code.Append(OnStack(TakeOperand()));
    code.Write(RowOf(token).op);
    return Made(std::move(code));
}

bool ExpressionParser::ReduceBinary(int token) {
    if (operands_.size() < 2) return Fail(OzrErrors::WrongExpression);
    Operand right = TakeOperand();
    Operand left = TakeOperand();
    if (token == MemberPoint) {
        const OzrDataType type = left.literal.Type();
        const bool hasMembers = !left.isLiteral ||
                                (type >= OzrDataType::Integer && type <= OzrDataType::String) ||
                                type == OzrDataType::Fixed;
        if (!hasMembers || right.isLiteral) return Fail(OzrErrors::WrongExpression);
        OzrAsmCode code = OnStack(std::move(left));
        code.Append(std::move(right.code));
        return Made(std::move(code));
    }
    if (IsAssignment(token)) {
        // The value comes first, then its target.
        if (token == Tok::Bind) right = BindingCode(std::move(right));
        std::swap(left, right);
    }
    OzrAsmCode code = OnStack(std::move(left));
    code.Append(OnStack(std::move(right)));
    if (token != Tok::Comma) code.Write(RowOf(token).op);
    return Made(std::move(code));
}

// Runs by itself whenever something changes that the value depends on.
OzrAsmCode ExpressionParser::BindingCode(Operand value) const {
    OzrAsmCode code;
    if (compiler_.host_.HasDebugger()) {
        code.Write(Op::SrcRid, compiler_.resourceId_);
        code.Write(Op::SrcRes, compiler_.url_);
    }
    code.Append(InR0(std::move(value)));
    OzrAsmCode pushed;
    pushed.PushCode(std::move(code));
    return pushed;
}

// Written twice: with jumps, so that only the chosen part runs; and for bindings, which skip the jumps, with
// every part evaluated, so that they learn all that the value depends on.
bool ExpressionParser::ReduceConditional() {
    if (operands_.size() < 3) return Fail(OzrErrors::WrongConditional);
    const OzrAsmCode otherwise = OnStack(TakeOperand());
    const OzrAsmCode then = OnStack(TakeOperand());
    const Operand condition = TakeOperand();

    OzrAsmCode code;
    const size_t skipJumps = code.Reserve(Op::Jref);
    code.Append(InR0(condition));
    const size_t skipThen = code.Reserve(Op::Jne);
    code.Append(OzrAsmCode(then));
    const size_t skipOtherwise = code.Reserve(Op::Jmp);
    code.EndSkip(skipThen);
    code.Append(OzrAsmCode(otherwise));
    code.EndSkip(skipOtherwise);
    const size_t skipSelect = code.Reserve(Op::Jmp);
    code.EndSkip(skipJumps);
    code.Append(OzrAsmCode(otherwise));
    code.Append(OzrAsmCode(then));
    code.Append(OnStack(condition));
    code.Write(Op::Select);
    code.Write(Op::PshR0);
    code.EndSkip(skipSelect);

    compiler_.conditionalBytes_ += code.Size();
    if (compiler_.conditionalBytes_ > mostConditionalBytes) return Fail(OzrErrors::WrongExpression);
    return Made(std::move(code));
}

bool ExpressionParser::ReduceClose(int closing) {
    const bool isEmptyCall = last_ == CallParen;
    int count = isEmptyCall ? 0 : 1;
    while (!operators_.empty()) {
        const int token = TakeOperatorFromStack();
        if (token == IndexBracket) return ReduceIndex(closing, count);
        if (token == CallParen) return ReduceCall(closing, count);
        if (token == GroupParen) {
            if (closing != Tok::CloseParen) return Fail(OzrErrors::WrongParentheses);
            return count == 1 || Fail(OzrErrors::MeaninglessArguments);
        }
        if (isEmptyCall) return Fail(OzrErrors::WrongCall); // "f(!)"
        if (token == Tok::Comma) ++count;
        if (!Reduce(token)) return false;
    }
    return Fail(OzrErrors::WrongParentheses);
}

bool ExpressionParser::ReduceIndex(int closing, int count) {
    if (closing != Tok::CloseBracket) return Fail(OzrErrors::WrongIndexBrackets);
    if (count != 1) return Fail(OzrErrors::WrongIndex);
    if (operands_.size() < 2) return Fail(OzrErrors::WrongIndexBrackets);
    OzrAsmCode index = OnStack(TakeOperand());
    OzrAsmCode code = OnStack(TakeOperand());
    code.Append(std::move(index));
    code.Write(Op::GetIdx);
    return Made(std::move(code));
}

bool ExpressionParser::ReduceCall(int closing, int count) {
    if (closing != Tok::CloseParen) return Fail(OzrErrors::WrongParentheses);
    if (operands_.size() < (count == 0 ? 1u : 2u)) return Fail(OzrErrors::WrongCall);
    OzrAsmCode code;
    if (count > 0) code = OnStack(TakeOperand());
    code.Write(Op::Psh, count);
    code.Append(OnStack(TakeOperand()));
    code.Write(Op::Call);
    return Made(std::move(code));
}

OzrAsmCode ExpressionParser::OnStack(Operand operand) {
    if (operand.isLiteral) operand.code.Write(Op::Psh, operand.literal);
    operand.code.ResultToStack();
    return std::move(operand.code);
}

OzrAsmCode ExpressionParser::InR0(Operand operand) {
    if (operand.isLiteral) operand.code.Write(Op::Psh, operand.literal);
    operand.code.ResultToR0();
    return std::move(operand.code);
}

bool ExpressionParser::Made(OzrAsmCode code) {
    if (code.Size() > mostExpressionBytes || code.Nesting() > OzrCompiler::mostLevels)
        return Fail(OzrErrors::WrongExpression);
    operands_.emplace_back(std::move(code));
    return true;
}
