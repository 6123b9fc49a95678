#include "xml/xpath_context.h"

#include "xml/xml_document.h"
#include "xml/xpath_exception.h"
#include "xml/xpath_functions.h"
#include "xml/xpath_walk.h"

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

// An operator whose operands are being evaluated.
struct OpenOperator {
    int32_t code;
    xmlXPathReader right;
    xmlXPathValue left;
    bool hasLeft;

    // "and" and "or" need no right operand when the left one decides.
    bool IsDecidedBy(const xmlXPathValue& value) const {
        return hasLeft || (code == OP_AND && !value.ToBoolean()) || (code == OP_OR && value.ToBoolean());
    }
};

} // namespace

xmlXPathNodes xmlXPathContext::EvaluateProgram(xmlXPathReader program) const {
    xmlXPathNodes nodes;
    for (bool isFirst = true; !program.AtEnd(); isFirst = false) {
        switch (program.Next().kind) {
        case PATH_BLOCK:
            // After a path in brackets, the path goes on from what that selected.
            nodes = isFirst ? EvaluatePath(program.NextPart(), {node_}, false)
                            : EvaluatePath(program.NextPart(), std::move(nodes), true);
            break;
        case UNION_BLOCK: nodes = EvaluateUnion(program); break;
        default: ApplyPredicates(program.NextPart(), nodes);
        }
    }
    return nodes;
}

xmlXPathNodes xmlXPathContext::EvaluatePath(xmlXPathReader path, xmlXPathNodes from,
                                            bool inDocumentOrder) const {
    xmlXPathWalk walk(std::move(from), order_);
    while (!path.AtEnd()) {
        if (path.Next().kind == ROOT_STEP) {
            walk.GoToRoot();
            path.Next();
            path.NextPart();
        } else {
            int32_t axis = path.Next().kind;
            auto test = xmlXPathNodeTest::Read(path);
            path.Next();
            xmlXPathReader predicates = path.NextPart();
            xmlXPathWalk::Filter filter;
            if (!predicates.AtEnd())
                filter = [&](xmlXPathNodes& nodes) { ApplyPredicates(predicates, nodes); };
            walk.Go(axis, *test, filter);
        }
        // A single step keeps the order of its axis.
        inDocumentOrder |= !path.AtEnd();
    }
    return inDocumentOrder ? std::move(walk).NodesInDocumentOrder() : std::move(walk).Nodes();
}

xmlXPathNodes xmlXPathContext::EvaluateUnion(xmlXPathReader& program) const {
    xmlXPathNodes all;
    auto add = [&](xmlXPathReader operand) {
        xmlXPathNodes nodes = EvaluateProgram(operand);
        xmlXPathNodeOrder::KeepInDocument(nodes);
        all.insert(all.end(), nodes.begin(), nodes.end());
    };
    add(program.NextPart());
    xmlXPathReader rest = program.NextPart();
    // A long chain nests in its right operands; it must not cost stack.
    for (;;) {
        xmlXPathReader chain = rest;
        if (chain.Next().kind != UNION_BLOCK) break;
        xmlXPathReader left = chain.NextPart();
        xmlXPathReader right = chain.NextPart();
        if (!chain.AtEnd()) break;
        add(left);
        rest = right;
    }
    add(rest);
    order_.Sort(all, node_->ownerDocument());
    return all;
}

void xmlXPathContext::ApplyPredicates(xmlXPathReader predicates, xmlXPathNodes& nodes) const {
    while (!predicates.AtEnd()) {
        xmlXPathReader expression = predicates.NextPart();
        auto size = static_cast<int32_t>(nodes.size());
        int32_t position = 0;
        std::erase_if(nodes, [&](xmlNode* node) {
            xmlXPathValue value =
                xmlXPathContext(node, ++position, size, order_).EvaluateExpression(expression);
            return value.Number() ? *value.Number() != position : !value.ToBoolean();
        });
    }
}

xmlXPathValue xmlXPathContext::EvaluateExpression(xmlXPathReader program) const {
    std::vector<OpenOperator> open;
    for (;;) {
        while (IsOperator(program.PeekKind())) {
            int32_t code = program.Next().kind;
            xmlXPathReader left = program.NextPart();
            open.push_back({code, program.NextPart(), {}, false});
            program = left;
        }
        xmlXPathValue value = EvaluateItem(program);
        while (!open.empty() && open.back().IsDecidedBy(value)) {
            value = Combine(open.back().code, open.back().left, value);
            open.pop_back();
        }
        if (open.empty()) return value;
        open.back().left = std::move(value);
        open.back().hasLeft = true;
        program = open.back().right;
    }
}

xmlXPathValue xmlXPathContext::EvaluateItem(xmlXPathReader& program) const {
    const xmlXPathToken& token = program.Next();
    xmlXPathValue value;
    switch (token.kind) {
    case STRING: value = xmlXPathValue(token.text); break;
    case NUMBER: value = xmlXPathValue(token.number); break;
    case PATH_BLOCK: value = xmlXPathValue(EvaluatePath(program.NextPart(), {node_}, false)); break;
    case UNION_BLOCK: value = xmlXPathValue(EvaluateUnion(program)); break;
    default: value = EvaluateCall(program);
    }
    while (program.Next().kind == PREDICATES && value.Nodes())
        ApplyPredicates(program.NextPart(), *value.Nodes());
    return value;
}

xmlXPathValue xmlXPathContext::EvaluateCall(xmlXPathReader& program) const {
    int32_t function = program.Next().kind;
    int32_t count = program.NextNumber();
    std::vector<xmlXPathValue> arguments;
    for (int32_t i = 0; i < count; ++i) arguments.push_back(EvaluateExpression(program.NextPart()));
    std::optional<xmlXPathValue> value = xmlXPathCallFunction(function, *this, arguments);
    if (!value) throw xmlXPathException{xmlXPathException::TYPE_ERR, program.Position(), 119};
    return std::move(*value);
}
