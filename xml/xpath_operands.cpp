#include "xml/xpath_operands.h"

void xmlXPathOperands::EndOperand() {
    size_t begin = begin_;
    for (const Operand& operand : all_)
        begin = std::max(begin, operand.end);
    size_t end = program_.Count();
    open_.push_back(all_.size());
    all_.push_back({begin, end, 0, 0, 0, end - begin});
}
