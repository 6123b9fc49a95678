// Puts operands that stand in a program with operators between them into prefix form.
#pragma once

#include "xml/xpath_program.h"

class xmlXPathOperands {
public:
    // Operands are what gets appended to the program from here on.
    explicit xmlXPathOperands(xmlXPathProgram& program) : program_(program), begin_(program.Count()) {}

    void EndOperand();

    // The higher code binds tighter; a chain of one operator groups from the right.
    void AddOperator(int32_t code);

    void Finish();

private:
    struct Operand {
        size_t begin = 0, end = 0; // its tokens, when it is no operator
        int32_t code = 0;          // the operator, with its own two operands
        size_t left = 0, right = 0;
        size_t size = 0; // tokens in prefix form
    };

    void Reduce();
    void Emit(size_t root);

    xmlXPathProgram& program_;
    size_t begin_;
    std::vector<Operand> all_;
    std::vector<size_t> open_; // operands that no operator has taken yet
    std::vector<int32_t> operators_;
};
