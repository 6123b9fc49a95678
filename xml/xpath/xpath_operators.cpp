#include "xml/xpath/xpath_operators.h"

using namespace xpath;

namespace {

bool IsOperator(int32_t kind) {
    return kind >= OP_OR && kind <= OP_NEGATE;
}

// Numbers wrap around, and division by zero gives zero.
int32_t Calculate(int32_t operatorCode, int32_t left, int32_t right) {
    int64_t a = left, b = right;
    switch (operatorCode) {
    case OP_MINUS: return static_cast<int32_t>(a - b);
    case OP_PLUS: return static_cast<int32_t>(a + b);
    case OP_MODULO: return b ? static_cast<int32_t>(a % b) : 0;
    case OP_DIVIDE: return b ? static_cast<int32_t>(a / b) : 0;
    case OP_MULTIPLY: return static_cast<int32_t>(a * b);
    default: return static_cast<int32_t>(-b);
    }
}

xmlXPathValue Combine(int32_t operatorCode, const xmlXPathValue& left, const xmlXPathValue& right) {
    if (operatorCode <= OP_AND) return xmlXPathValue(right.ToBoolean());
    if (operatorCode <= OP_GREATER_EQUAL) return xmlXPathValue(left.Compare(operatorCode, right));
    return xmlXPathValue(Calculate(operatorCode, left.ToNumber(), right.ToNumber()));
}

} // namespace

// "and" and "or" need no right operand when the left one decides.
bool xmlXPathOperators::Operator::IsDecidedBy(const xmlXPathValue& value) const {
    return hasLeft || (code == OP_AND && !value.ToBoolean()) || (code == OP_OR && value.ToBoolean());
}

void xmlXPathOperators::Enter(xmlXPathReader& program) {
    while (IsOperator(program.PeekKind())) {
        int32_t code = program.Next().kind;
        xmlXPathReader left = program.NextPart();
        open_.push_back({code, program.NextPart(), {}, false});
        program = left;
    }
}

bool xmlXPathOperators::Continue(xmlXPathValue& value, xmlXPathReader& program) {
    while (!open_.empty() && open_.back().IsDecidedBy(value)) {
        value = Combine(open_.back().code, open_.back().left, value);
        open_.pop_back();
    }
    if (open_.empty()) return false;
    open_.back().left = std::move(value);
    open_.back().hasLeft = true;
    program = open_.back().right;
    return true;
}
