// Evaluates compiled expressions at one node.
#pragma once

#include "xml/expression/xpath_program.h"
#include "xml/xpath/xpath_value.h"

class xmlXPathNodeOrder;

class xmlXPathContext {
public:
    // One order serves a whole evaluation. Position and size count from 1 inside of predicates.
    xmlXPathContext(xmlNode* node, int32_t position, int32_t size, xmlXPathNodeOrder& order)
        : node_(node), position_(position), size_(size), order_(order) {}

    xmlNode* Node() const { return node_; }
    int32_t Position() const { return position_; }
    int32_t Size() const { return size_; }

    // A whole expression or an operand of a union.
    xmlXPathNodes EvaluateProgram(xmlXPathReader program) const;
    // A predicate or an argument.
    xmlXPathValue EvaluateExpression(xmlXPathReader program) const;

private:
    xmlXPathNodes EvaluatePath(xmlXPathReader path, xmlXPathNodes from, bool inDocumentOrder) const;
    xmlXPathNodes EvaluateUnion(xmlXPathReader& program) const;
    void AddOperand(xmlXPathReader operand, xmlXPathNodes& all) const;
    xmlXPathValue EvaluateItem(xmlXPathReader& program) const;
    xmlXPathValue EvaluateCall(xmlXPathReader& program) const;
    bool Fits(xmlXPathReader predicate) const;
    void ApplyPredicates(xmlXPathReader predicates, xmlXPathNodes& nodes) const;

    xmlNode* node_;
    int32_t position_;
    int32_t size_;
    xmlXPathNodeOrder& order_;
};
