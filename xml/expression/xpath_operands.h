// Puts operands that stand in a program one after the other, with the operators between them, into prefix
// form.
#pragma once

#include "xml/expression/xpath_program.h"

class xmlXPathOperands {
public:
    // The first operand is what gets appended to the program from here on.
    explicit xmlXPathOperands(xmlXPathProgram& program)
        : program_(program), begin_(program.Count()), next_(begin_) {}

    void EndOperand();
    // The higher code binds tighter; a chain of one operator groups from the right (kept: docs/xml.md).
    void AddOperator(int32_t code);
    void Finish();

private:
    struct Operand {
        size_t begin, end;  // its tokens, counted from the first operand
        int32_t code;       // or else an operator
        size_t left, right; // with its own operands
        size_t Size() const { return end - begin; }
    };

    void Reduce();

    xmlXPathProgram& program_;
    size_t begin_;
    size_t next_;
    std::vector<Operand> all_;
    std::vector<size_t> open_; // operands that no operator has taken yet
    std::vector<int32_t> operators_;
};
