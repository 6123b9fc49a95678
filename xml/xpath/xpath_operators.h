// The operators of an expression while their operands are evaluated one after the other, however long the
// chain.
#pragma once

#include "xml/expression/xpath_program.h"
#include "xml/xpath/xpath_value.h"

class xmlXPathOperators {
public:
    // Takes the operators that the program begins with, and leaves the first operand in it.
    void Enter(xmlXPathReader& program);

    // Combines the value of an operand with those before it. True when the program now holds a further
    // operand; otherwise the value is that of the whole expression.
    bool Continue(xmlXPathValue& value, xmlXPathReader& program);

private:
    struct Operator {
        int32_t code;
        xmlXPathReader right;
        xmlXPathValue left;
        bool hasLeft;

        bool IsDecidedBy(const xmlXPathValue& value) const;
    };

    std::vector<Operator> open_;
};
