#include "xml/xpath/xpath_context.h"

#include "xml/dom/xml_document.h"
#include "xml/expression/xpath_exception.h"
#include "xml/xpath/xpath_functions.h"
#include "xml/xpath/xpath_operators.h"
#include "xml/xpath/xpath_walk.h"

using namespace xpath;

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
    AddOperand(program.NextPart(), all);
    xmlXPathReader rest = program.NextPart();
    // A long chain nests in its right operands; it must not cost stack.
    for (;;) {
        xmlXPathReader chain = rest;
        if (chain.Next().kind != UNION_BLOCK) break;
        xmlXPathReader left = chain.NextPart();
        xmlXPathReader right = chain.NextPart();
        if (!chain.AtEnd()) break;
        AddOperand(left, all);
        rest = right;
    }
    AddOperand(rest, all);
    order_.Sort(all, node_->ownerDocument());
    return all;
}

void xmlXPathContext::AddOperand(xmlXPathReader operand, xmlXPathNodes& all) const {
    xmlXPathNodes nodes = EvaluateProgram(operand);
    xmlXPathNodeOrder::KeepInDocument(nodes);
    all.insert(all.end(), nodes.begin(), nodes.end());
}

void xmlXPathContext::ApplyPredicates(xmlXPathReader predicates, xmlXPathNodes& nodes) const {
    while (!predicates.AtEnd()) {
        xmlXPathReader expression = predicates.NextPart();
        auto size = static_cast<int32_t>(nodes.size());
        size_t kept = 0;
        for (int32_t i = 0; i < size; ++i) {
            xmlNode* node = nodes[i];
            if (xmlXPathContext(node, i + 1, size, order_).Fits(expression)) nodes[kept++] = node;
        }
        nodes.resize(kept);
    }
}

// A number is a position.
bool xmlXPathContext::Fits(xmlXPathReader predicate) const {
    xmlXPathValue value = EvaluateExpression(predicate);
    return value.Number() ? *value.Number() == position_ : value.ToBoolean();
}

xmlXPathValue xmlXPathContext::EvaluateExpression(xmlXPathReader program) const {
    xmlXPathOperators operators;
    xmlXPathValue value;
    do {
        operators.Enter(program);
        value = EvaluateItem(program);
    } while (operators.Continue(value, program));
    return value;
}

xmlXPathValue xmlXPathContext::EvaluateItem(xmlXPathReader& program) const {
    const xmlXPathToken& token = program.Next();
    if (token.kind == STRING) return xmlXPathValue(token.text);
    if (token.kind == NUMBER) return xmlXPathValue(token.number);
    if (token.kind == CALL) return EvaluateCall(program);
    xmlXPathNodes nodes =
        token.kind == UNION_BLOCK ? EvaluateUnion(program) : EvaluatePath(program.NextPart(), {node_}, false);
    // Those of brackets around the path.
    while (program.Next().kind == PREDICATES) ApplyPredicates(program.NextPart(), nodes);
    return xmlXPathValue(std::move(nodes));
}

xmlXPathValue xmlXPathContext::EvaluateCall(xmlXPathReader& program) const {
    int32_t function = program.Next().kind;
    int32_t count = program.NextNumber();
    std::vector<xmlXPathValue> arguments;
    arguments.reserve(static_cast<size_t>(count));
    for (int32_t i = 0; i < count; ++i) arguments.push_back(EvaluateExpression(program.NextPart()));
    std::optional<xmlXPathValue> value = xmlXPathCallFunction(function, *this, arguments);
    if (!value) throw xmlXPathException{xmlXPathException::TYPE_ERR, program.Position(), 119};
    return std::move(*value);
}
