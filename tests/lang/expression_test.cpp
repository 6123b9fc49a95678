#include "tests/lang/compile_support.h"

#include "engine/lang/code_reader.h"

#include <gtest/gtest.h>

#include <chrono>
#include <random>

namespace {

// Runs the code of expressions over integers: enough of the machine to compare results and the stack's depth.
class TinyMachine {
public:
    TinyMachine(std::string_view code, bool isBinding) : reader_(code), isBinding_(isBinding) {}

    std::map<int, int> variables; // by symbol
    std::vector<int> stack;
    int r0 = 0;

    // What a reference in R0 or on the stack means is looked up late, so references are numbers from here on.
    static constexpr int firstReference = 1 << 24;

    bool Run() {
        OzrData item;
        CodeReader::Result result;
        while ((result = reader_.Next(item)) == CodeReader::Result::Item) {
            if (item.Type() != OzrDataType::Operator || !Execute(static_cast<Op>(item.Integer())))
                return false;
        }
        r0 = Value(r0);
        return result == CodeReader::Result::End;
    }

private:
    int Value(int value) { return value >= firstReference ? variables[value - firstReference] : value; }
    int Pop() {
        const int value = stack.at(stack.size() - 1);
        stack.pop_back();
        return value;
    }
    int PopValue() { return Value(Pop()); }
    int Operand() {
        OzrData operand;
        EXPECT_EQ(reader_.Next(operand), CodeReader::Result::Item);
        return operand.Type() == OzrDataType::Integer ? operand.Integer() : 0;
    }
    void Jump(bool taken) {
        const int distance = Operand();
        if (taken) reader_.Seek(reader_.Offset() + static_cast<size_t>(distance));
    }

    bool Execute(Op op) {
        switch (op) {
        case Op::Link:
        case Op::SrcRes:
        case Op::SrcPos:
        case Op::SrcEos: Operand(); return true;
        case Op::DefSym:
            for (int i = Operand(); i > 0; --i) Operand();
            return true;
        case Op::Unlink: return true;
        case Op::Psh: stack.push_back(Operand()); return true;
        case Op::PshR0: stack.push_back(r0); return true;
        case Op::PopR0: r0 = Pop(); return true;
        case Op::PshRx: stack.push_back(0); return true;
        case Op::GetRef:
            Pop();
            r0 = firstReference + Operand();
            return true;
        case Op::Jref: Jump(isBinding_); return true;
        case Op::Jmp: Jump(true); return true;
        case Op::Jne: Jump(!Value(r0)); return true;
        case Op::Select: {
            const int condition = PopValue(), then = Pop(), otherwise = Pop();
            r0 = condition ? then : otherwise;
            return true;
        }
        case Op::Neg: r0 = -PopValue(); return true;
        case Op::Not: r0 = !PopValue(); return true;
        case Op::SetVal:
        case Op::IncR:
        case Op::DecR:
        case Op::IncL: return Assign(op);
        default: return Binary(op);
        }
    }

    bool Assign(Op op) {
        const int target = Pop() - firstReference, value = PopValue(), old = variables[target];
        if (target < 0) return false;
        variables[target] = op == Op::SetVal ? value : op == Op::DecR ? old - value : old + value;
        r0 = op == Op::SetVal ? target + firstReference : op == Op::IncL ? old : variables[target];
        return true;
    }

    bool Binary(Op op) {
        const int right = PopValue(), left = PopValue();
        switch (op) {
        case Op::Mul: r0 = left * right % 1000; return true;
        case Op::Add: r0 = left + right; return true;
        case Op::Sub: r0 = left - right; return true;
        case Op::Gt: r0 = left > right; return true;
        case Op::Ge: r0 = left >= right; return true;
        case Op::Lt: r0 = left < right; return true;
        case Op::Le: r0 = left <= right; return true;
        case Op::Ne: r0 = left != right; return true;
        case Op::Cmp: r0 = left == right; return true;
        case Op::And: r0 = left && right; return true;
        case Op::Or: r0 = left || right; return true;
        default: return false;
        }
    }

    CodeReader reader_;
    bool isBinding_;
};

// Runs the script with a = 2, b = 3, c = 0 by the order in which they first occur; nothing when it fails.
std::optional<int> Evaluate(const std::string& text, bool isBinding = false) {
    TestHost host;
    OzrCompiler compiler(host);
    OzrData code;
    if (!compiler.Compile(code, "u", "r", "a; b; c; " + text + ";")) return std::nullopt;
    TinyMachine machine(code.Code()->bytes, isBinding);
    machine.variables = {{0, 2}, {1, 3}, {2, 0}};
    if (!machine.Run() || !machine.stack.empty()) return std::nullopt;
    return machine.r0;
}

// A random expression with its value, written with no more brackets than the language needs.
struct RandomExpression {
    std::string text;
    int value;
    int precedence;
};

class RandomExpressions {
public:
    explicit RandomExpressions(unsigned seed) : random_(seed) {}

    RandomExpression Make(int depth) {
        const int kind = depth == 0 ? 0 : Pick(12);
        if (kind < 2) return Leaf();
        if (kind == 2) return Conditional(depth);
        if (kind == 3) return Unary(depth);
        return Binary(depth);
    }

private:
    int Pick(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

    static std::string Bracketed(const RandomExpression& part, int least) {
        return part.precedence < least ? "(" + part.text + ")" : part.text;
    }

    RandomExpression Leaf() {
        static const RandomExpression names[] = {{"a", 2, 20}, {"b", 3, 20}, {"c", 0, 20}};
        if (Pick(2)) return names[Pick(3)];
        const int value = Pick(10);
        return {std::to_string(value), value, 20};
    }

    RandomExpression Unary(int depth) {
        const RandomExpression part = Make(depth - 1);
        if (Pick(2)) return {"!" + Bracketed(part, 15), !part.value, 15};
        // "-" takes no other sign in front of its operand.
        return {"-" + Bracketed(part, 16), -part.value, 15};
    }

    RandomExpression Conditional(int depth) {
        const RandomExpression condition = Make(depth - 1), then = Make(depth - 1),
                               otherwise = Make(depth - 1);
        return {Bracketed(condition, 4) + " ? " + then.text + " : " + Bracketed(otherwise, 3),
                condition.value ? then.value : otherwise.value, 3};
    }

    RandomExpression Binary(int depth) {
        struct Row {
            const char* text;
            int precedence;
            int (*apply)(int, int);
        };
        static const Row rows[] = {
            {"*", 13, [](int x, int y) { return x * y % 1000; }},
            {"+", 12, [](int x, int y) { return x + y; }},
            {"-", 12, [](int x, int y) { return x - y; }},
            {">", 10, [](int x, int y) { return int(x > y); }},
            {">=", 10, [](int x, int y) { return int(x >= y); }},
            {"<", 10, [](int x, int y) { return int(x < y); }},
            {"<=", 10, [](int x, int y) { return int(x <= y); }},
            {"==", 9, [](int x, int y) { return int(x == y); }},
            {"!=", 9, [](int x, int y) { return int(x != y); }},
            {"&", 8, [](int x, int y) { return int(x && y); }},
            {"|", 7, [](int x, int y) { return int(x || y); }},
            {"&&", 6, [](int x, int y) { return int(x && y); }},
            {"||", 5, [](int x, int y) { return int(x || y); }},
        };
        const Row& row = rows[Pick(std::size(rows))];
        const RandomExpression left = Make(depth - 1), right = Make(depth - 1);
        return {Bracketed(left, row.precedence) + " " + row.text + " " + Bracketed(right, row.precedence + 1),
                row.apply(left.value, right.value), row.precedence};
    }

    std::mt19937 random_;
};

} // namespace

TEST(Expression, GivesTheCodeOfEachOperator) {
    const struct {
        std::string_view text, code;
    } cases[] = {
        {"1 + 2 * 3;", "PSH 1; PSH 2; PSH 3; MUL; PSH R0; ADD"},
        {"1 - 2 - 3;", "PSH 1; PSH 2; SUB; PSH R0; PSH 3; SUB"},
        {"a = b = 1;",
         "PSH 1; PSH RX; GET_REF b; PSH R0; SET_VAL; PSH R0; PSH RX; GET_REF a; PSH R0; SET_VAL"},
        {"a += b += 1;", "PSH 1; PSH RX; GET_REF b; PSH R0; INCR; PSH R0; PSH RX; GET_REF a; PSH R0; INCR"},
        {"a -= 1; a *= 1; a /= 1; a %= 1;",
         "PSH 1; PSH RX; GET_REF a; PSH R0; DECR; PSH 1; PSH RX; GET_REF a; PSH R0; MULEQ; "
         "PSH 1; PSH RX; GET_REF a; PSH R0; DIVEQ; PSH 1; PSH RX; GET_REF a; PSH R0; MODEQ"},
        {"-x; +x; !x;", "PSH RX; GET_REF x; PSH R0; NEG; PSH RX; GET_REF x; PSH RX; GET_REF x; PSH R0; NOT"},
        {"x++; --x;", "PSH 1; PSH RX; GET_REF x; PSH R0; INCL; PSH -1; PSH RX; GET_REF x; PSH R0; INCR"},
        {"f();", "PSH 0; PSH RX; GET_REF f; PSH R0; CALL"},
        {"f(a, 2);", "PSH RX; GET_REF a; PSH R0; PSH 2; PSH 2; PSH RX; GET_REF f; PSH R0; CALL"},
        {"a.b.c(1)[2].^;",
         "PSH 1; PSH 1; PSH RX; GET_REF a; PSH R0; GET_PRP b; PSH R0; GET_PRP c; PSH R0; CALL; "
         "PSH R0; PSH 2; GET_IDX; PSH R0; GET_PARENT"},
        {"//.a; ^; this; \"a\".length;",
         "GET_ROOT; PSH R0; GET_PRP a; PSH RX; GET_PARENT; MVR RX,R0; PSH 'a'; GET_PRP length"},
        {"a ==& b; a !=& 1; a instanceof B;", // B and b are one symbol
         "PSH RX; GET_REF a; PSH R0; PSH RX; GET_REF b; PSH R0; EQEQAND; "
         "PSH RX; GET_REF a; PSH R0; PSH 1; NEAND; PSH RX; GET_REF a; PSH R0; PSH 1; ISOF"},
        {"x &= y + 1;", "PSH { PSH RX; GET_REF y; PSH R0; PSH 1; ADD }; PSH RX; GET_REF x; PSH R0; SET_REF"},
        {"x &= 1.5;", "PSH { PSH 1.5; POP R0 }; PSH RX; GET_REF x; PSH R0; SET_REF"},
        {"x &= super();", "PSH { PSH 0; SUPR -1; NOP }; PSH RX; GET_REF x; PSH R0; SET_REF"},
        {"true; null; 1.25f; CHANGE;",
         "PSH 1; POP R0; PSH null; POP R0; PSH fixed 12500; POP R0; PSH 11; POP R0"},
        {"super.a(1);", "PSH 1; POP R0; PSH R0; PSH 1; SUPR a"},
        {"\"abc\"[1]; 5(1);", "PSH 'abc'; PSH 1; GET_IDX; PSH 1; PSH 1; PSH 5; CALL"},
        {"a << c.d(e);",
         "PSH RX; GET_REF e; PSH R0; PSH 1; PSH RX; GET_REF c; PSH R0; GET_PRP d; PSH R0; CALL; PSH R0; "
         "PSH RX; GET_REF a; PSH R0; SET_STM"},
        {"1 ? 2 : 3;", "JREF 50; PSH 1; POP R0; JNE 16; PSH 2; JMP 8; PSH 3; JMP 28; PSH 3; PSH 2; PSH 1; "
                       "SELECT; PSH R0; POP R0"},
    };
    for (const auto& row : cases) EXPECT_EQ(CompileBody(row.text), row.code) << row.text;
}

TEST(Expression, GroupsOperators) {
    const struct {
        std::string text;
        int value;
    } cases[] = {
        {"3 == !!b", 0},
        {"1 == !!b", 1},
        {"!-b", 0},
        {"2 - -b", 5},
        {"- b * 2", -6},
        {"1 - 2 - 3", -4},
        {"a = b += 4", 7},
        {"a = b += 4; a - b", 0},
        {"b++ + b", 7},
        {"c ? 1 : a ? 2 : 3", 2},
        {"a ? c ? 1 : 2 : 3", 2},
        {"a ? b = 5 : 6; b", 5},
        {"(a ? b : c) + 1", 4},
        {"1 + 2 * 3 == 7 & 4 > 3", 1},
    };
    for (const auto& row : cases) EXPECT_EQ(Evaluate(row.text), row.value) << row.text;
}

// "?:" leaves its value on the stack; whatever stands around it must not notice.
TEST(Expression, MayBeConditionalEverywhere) {
    const struct {
        std::string_view text, behind; // what follows the conditional's last instruction
    } cases[] = {
        {"1 ? 2 : 3;", "; POP R0"},
        {"if (1 ? 2 : 3) ;", "; POP R0; JNE"},
        {"while (1 ? 2 : 3) ;", "; POP R0; JNE"},
        {"do ; while (1 ? 2 : 3)", "; POP R0; JEQ"},
        {"for (1; 1 ? 2 : 3; 1) ;", "; POP R0; JNE"},
        {"for (1 ? 2 : 3; 1; 1) ;", "; POP R0; PSH 1"},
        {"for (x in 1 ? 2 : 3) ;", "; CRT_ITERATOR"},
        {"for (1 ? a : b in c) ;", "; POP R0; MVR R0,R1"},
        {"switch (1 ? 2 : 3) { }", "; POP R0; PSH R0; PSH 1; GET_VAR"},
        {"switch (1) { case 1 ? 2 : 3: }", "; CMP"},
        {"throw 1 ? 2 : 3;", "; PSH 1; EXP_TRW"},
        {"return 1 ? 2 : 3;", "; OBJ_VAL"},
        {"return (1 ? a : b) { };", "; POP R0; PSH R0; PSH RX; MVR R0,RX"},
        {"(1 ? a : b) { }", "; POP R0; PSH RX; MVR R0,RX"},
        {"new A(1 ? 2 : 3);", "; PSH 1; PSH -1"},
        {"new A[1 ? 2 : 3];", "; PSH 'A'"},
        {"super(1 ? 2 : 3);", "; PSH 1; SUPR"},
        {"(1 ? a : b)[5];", "; PSH 5; GET_IDX"},
        {"a[1 ? 2 : 3];", "; GET_IDX"},
        {"(1 ? a : b)();", "; CALL"},
        {"f(1 ? 2 : 3);", "; PSH 1; PSH RX"},
        {"(1 ? a : b).c;", "; GET_PRP c"},
        {"a &= 1 ? 2 : 3;", "; POP R0 }"},
    };
    for (const auto& row : cases) {
        const std::string code = CompileBody(row.text);
        const size_t select = code.find("SELECT; PSH R0");
        ASSERT_NE(select, std::string::npos) << row.text << ": " << code;
        EXPECT_EQ(code.substr(select + 14, row.behind.size()), row.behind) << row.text;
    }
}

TEST(Expression, ComputesRandomExpressionsLikeAPlainEvaluator) {
    RandomExpressions expressions(7);
    for (int i = 0; i < 4000; ++i) {
        const RandomExpression made = expressions.Make(1 + i % 5);
        ASSERT_EQ(Evaluate(made.text), made.value) << made.text;
        ASSERT_EQ(Evaluate(made.text, true), made.value) << made.text << " as a binding";
    }
}

TEST(Expression, RefusesWhatWouldFillTheMemory) {
    const auto repeat = [](std::string_view text, int times) {
        std::string out;
        while (times-- > 0) out += text;
        return out;
    };
    const struct {
        std::string text, error;
    } cases[] = {
        {"x = " + repeat("a ? b : ", 30) + "c;", "24"},
        {repeat("x = " + repeat("a ? b : ", 16) + "c;", 2000), "24"},
        {"x = " + repeat("(", 2000) + "1" + repeat(")", 2000) + ";", "24"},
        {"x = " + repeat("new A(", 2000) + "1" + repeat(")", 2000) + ";", "24"},
        {"x = " + repeat("super(", 2000), "24"},
        {repeat("{", 2000), "24"},
        {repeat("if (1) ", 2000), "24"},
        {repeat("if (1) ; else ", 2000) + "a();", ""}, // flat, however long
        {repeat("function f() {", 2000), "24"},
        {repeat("switch (1) { case 1: ", 2000), "24"},
        {repeat("try {", 2000), "24"},
        {repeat("o {", 2000), "24"},
        {repeat("x &= ", 2000) + "1;", "24"},
        {"x = " + repeat("a ? ", 100000), "53"},
        {"x = " + repeat("-(", 900) + repeat("!", 100000) + "a" + repeat(")", 900) + ";", ""},
    };
    for (const auto& row : cases) EXPECT_EQ(ErrorOf(row.text), row.error) << row.text.substr(0, 40);
}
