#include "xml/expression/xpath_parser.h"

#include "xml/dom/xml_dom_exception.h"
#include "xml/expression/xpath_exception.h"
#include "xml/expression/xpath_ns_resolver.h"
#include "xml/expression/xpath_operands.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace xpath;

namespace {

constexpr int MAX_DEPTH = 1000;
constexpr int MAX_ARGUMENTS = 16;

struct Arity {
    int32_t function;
    int least, most;
};

constexpr Arity ARITIES[] = {{LAST, 0, 0},
                             {POSITION, 0, 0},
                             {COUNT, 1, 1},
                             {ID, 1, 1},
                             {LOCAL_NAME, 0, 1},
                             {NAMESPACE_URI, 0, 1},
                             {NODE_NAME, 0, 1},
                             {TO_STRING, 0, 1},
                             {STARTS_WITH, 2, 2},
                             {CONTAINS, 2, 2},
                             {SUBSTRING_BEFORE, 2, 2},
                             {SUBSTRING_AFTER, 2, 2},
                             {SUBSTRING, 2, 3},
                             {STRING_LENGTH, 0, 1},
                             {NORMALIZE_SPACE, 0, 1},
                             {TRANSLATE, 3, 3},
                             {TO_BOOLEAN, 1, 1},
                             {NOT, 1, 1},
                             {TRUE_VALUE, 0, 0},
                             {FALSE_VALUE, 0, 0},
                             {LANG, 1, 1},
                             {TO_NUMBER, 0, 1},
                             {SUM, 1, 1},
                             {FLOOR, 1, 1},
                             {CEILING, 1, 1},
                             {ROUND, 1, 1},
                             {CONCAT, 2, MAX_ARGUMENTS}};

bool TakesArguments(int32_t function, int count) {
    auto isIt = [&](const Arity& arity) { return arity.function == function; };
    const Arity* arity = std::find_if(std::begin(ARITIES), std::end(ARITIES), isIt);
    return count >= arity->least && count <= arity->most;
}

struct Operator {
    int32_t token, code;
};

constexpr Operator OPERATOR_CODES[] = {{OR, OP_OR},
                                       {AND, OP_AND},
                                       {EQUAL, OP_EQUAL},
                                       {NOT_EQUAL, OP_NOT_EQUAL},
                                       {LESS, OP_LESS},
                                       {GREATER, OP_GREATER},
                                       {LESS_EQUAL, OP_LESS_EQUAL},
                                       {GREATER_EQUAL, OP_GREATER_EQUAL},
                                       {PLUS, OP_PLUS},
                                       {MINUS, OP_MINUS},
                                       {MODULO, OP_MODULO},
                                       {DIVIDE, OP_DIVIDE},
                                       {MULTIPLY, OP_MULTIPLY},
                                       {NEGATE, OP_NEGATE}};

int32_t OperatorCode(int32_t token) {
    auto isIt = [&](const Operator& op) { return op.token == token; };
    const Operator* found = std::find_if(std::begin(OPERATOR_CODES), std::end(OPERATOR_CODES), isIt);
    return found == std::end(OPERATOR_CODES) ? 0 : found->code;
}

} // namespace

// Brackets of all kinds; each costs the parser and the evaluator stack.
class xmlXPathParser::Nesting {
public:
    explicit Nesting(xmlXPathParser& parser) : parser_(parser) {
        if (parser_.depth_ == MAX_DEPTH) parser_.Fail(107);
        ++parser_.depth_;
    }
    ~Nesting() { --parser_.depth_; }
    Nesting(const Nesting&) = delete;
    Nesting& operator=(const Nesting&) = delete;

private:
    xmlXPathParser& parser_;
};

xmlXPathProgram xmlXPathParser::Compile(std::string_view text) {
    program_.Clear();
    depth_ = 0;
    scanner_.Reset(text);
    if (scanner_.NextToken().kind != NOTHING) ParseLocationPath();
    if (Kind() != NOTHING) Fail(107);
    return std::move(program_);
}

void xmlXPathParser::ParseLocationPath() {
    xmlXPathOperands operands(program_);
    ParsePath();
    operands.EndOperand();
    while (Accept(UNION)) {
        operands.AddOperator(UNION_BLOCK);
        ParsePath();
        operands.EndOperand();
    }
    operands.Finish();
}

void xmlXPathParser::ParsePath() {
    if (Kind() == OPEN_PAREN) return ParseBracketedPath();
    program_.AppendCode(PATH_BLOCK);
    size_t begin = program_.BeginPart();
    if (Kind() == SLASH || Kind() == DOUBLE_SLASH) {
        program_.AppendCode(ROOT_STEP);
        AppendNoPredicates();
    }
    bool mayEnd = Kind() == SLASH;
    ParseSlash();
    if (!mayEnd || AtStep()) ParseRelativePath();
    program_.EndPart(begin);
}

void xmlXPathParser::ParseBracketedPath() {
    Nesting nesting(*this);
    Expect(OPEN_PAREN, 110);
    ParseLocationPath();
    Expect(CLOSE_PAREN, 111);
    ParsePredicates();
    if (Kind() != SLASH && Kind() != DOUBLE_SLASH) return;
    program_.AppendCode(PATH_BLOCK);
    size_t begin = program_.BeginPart();
    ParseSlash();
    ParseRelativePath();
    program_.EndPart(begin);
}

void xmlXPathParser::ParseRelativePath() {
    do ParseStep();
    while (ParseSlash());
}

// A double slash stands for a step of its own.
bool xmlXPathParser::ParseSlash() {
    if (!Accept(DOUBLE_SLASH)) return Accept(SLASH);
    AppendStep(DESCENDANT_OR_SELF);
    program_.AppendCode(NODE_TEST);
    AppendNoPredicates();
    return true;
}

bool xmlXPathParser::AtStep() const {
    return Is(NAMES | AXES | NODE_TYPES) || Kind() == AT || Kind() == DOT || Kind() == DOUBLE_DOT;
}

void xmlXPathParser::ParseStep() {
    if (!AtStep()) Fail(107);
    if (Kind() == DOT || Kind() == DOUBLE_DOT) {
        AppendStep(Kind() == DOT ? SELF : PARENT);
        program_.AppendCode(NODE_TEST);
        scanner_.NextToken();
    } else {
        int32_t axis = Is(AXES) ? Kind() : Kind() == AT ? int32_t{ATTRIBUTE} : int32_t{CHILD};
        if (Is(AXES) || Kind() == AT) scanner_.NextToken();
        AppendStep(axis);
        ParseNodeTest(axis != ATTRIBUTE && axis != NAMESPACE);
    }
    ParsePredicates();
}

void xmlXPathParser::ParseNodeTest(bool usesDefaultNamespace) {
    if (Is(NAMES)) return ParseNameTest(usesDefaultNamespace);
    if (!Is(NODE_TYPES)) Fail(107);
    program_.Append(scanner_.Current());
    scanner_.NextToken();
    Expect(OPEN_PAREN, 110);
    Expect(CLOSE_PAREN, 111);
}

void xmlXPathParser::ParseNameTest(bool usesDefaultNamespace) {
    std::string prefix;
    std::string name = scanner_.Current().text;
    bool isWildcard = Kind() == WILDCARD;
    scanner_.NextToken();
    if (!isWildcard && Accept(COLON)) {
        if (!Is(NAMES)) Fail(107);
        prefix = std::exchange(name, scanner_.Current().text);
        program_.AppendNameTest(prefix, name, NamespaceOf(prefix));
        scanner_.NextToken();
    } else {
        bool isInDefault = !isWildcard && usesDefaultNamespace && resolver_;
        program_.AppendNameTest(prefix, name, isInDefault ? resolver_->LookupNamespaceURI(prefix) : prefix);
    }
}

std::string xmlXPathParser::NamespaceOf(const std::string& prefix) const {
    std::string uri = resolver_ ? resolver_->LookupNamespaceURI(prefix) : std::string();
    // No document needs to declare this one.
    if (uri.empty() && resolver_ && prefix == "xml") return "http://www.w3.org/XML/1998/namespace";
    if (uri.empty()) throw xmlDOMException(xmlDOMException::NAMESPACE_ERR, scanner_.Position());
    return uri;
}

void xmlXPathParser::ParsePredicates() {
    program_.AppendCode(PREDICATES);
    size_t begin = program_.BeginPart();
    while (Accept(OPEN_BRACKET)) {
        ParsePart();
        Expect(CLOSE_BRACKET, 113);
    }
    program_.EndPart(begin);
}

void xmlXPathParser::ParsePart() {
    size_t begin = program_.BeginPart();
    ParseExpression();
    program_.EndPart(begin);
}

void xmlXPathParser::ParseExpression() {
    Nesting nesting(*this);
    xmlXPathOperands operands(program_);
    for (;;) {
        while (Accept(NEGATE)) {
            // Every operator has two operands; the left one of this one is never looked at.
            program_.AppendCount(0);
            operands.EndOperand();
            operands.AddOperator(OP_NEGATE);
        }
        ParseOperand();
        operands.EndOperand();
        if (!Is(LOGICAL | COMPARISON | ARITHMETIC)) break;
        int32_t code = OperatorCode(Kind());
        if (!code) Fail(107);
        operands.AddOperator(code);
        scanner_.NextToken();
    }
    operands.Finish();
}

void xmlXPathParser::ParseOperand() {
    if (Is(LITERALS)) {
        program_.Append(scanner_.Current());
        scanner_.NextToken();
    } else if (Is(FUNCTIONS)) {
        ParseCall();
    } else if (Accept(OPEN_PAREN)) {
        ParseExpression();
        Expect(CLOSE_PAREN, 111);
        if (Kind() == OPEN_BRACKET) ParsePredicates();
    } else {
        ParseLocationPath();
    }
}

void xmlXPathParser::ParseCall() {
    int32_t function = Kind();
    program_.AppendCode(CALL);
    program_.Append(scanner_.Current());
    int32_t position = scanner_.NextToken().position;
    Expect(OPEN_PAREN, 110);
    size_t begin = program_.BeginPart();
    int count = 0;
    while (Kind() != CLOSE_PAREN || count) {
        if (count == MAX_ARGUMENTS) Fail(115, position);
        ParsePart();
        ++count;
        if (Kind() == CLOSE_PAREN) break;
        Expect(COMMA, 110);
    }
    scanner_.NextToken();
    if (!TakesArguments(function, count)) Fail(116, position);
    program_.SetNumber(begin - 1, count);
}

void xmlXPathParser::AppendStep(int32_t axis) {
    program_.AppendCode(STEP);
    program_.AppendCode(axis);
}

void xmlXPathParser::AppendNoPredicates() {
    program_.AppendCode(PREDICATES);
    program_.AppendCount(0);
}

bool xmlXPathParser::Accept(int32_t kind) {
    if (Kind() != kind) return false;
    scanner_.NextToken();
    return true;
}

void xmlXPathParser::Expect(int32_t kind, int32_t message) {
    if (!Accept(kind)) Fail(message);
}

void xmlXPathParser::Fail(int32_t message, int32_t position) const {
    throw xmlXPathException{xmlXPathException::EXPRESSION_ERR, position, message};
}
