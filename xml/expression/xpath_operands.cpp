#include "xml/expression/xpath_operands.h"

void xmlXPathOperands::EndOperand() {
    open_.push_back(all_.size());
    all_.push_back({next_ - begin_, program_.Count() - begin_, 0, 0, 0});
    next_ = program_.Count();
}

void xmlXPathOperands::AddOperator(int32_t code) {
    while (!operators_.empty() && operators_.back() > code) Reduce();
    operators_.push_back(code);
}

void xmlXPathOperands::Reduce() {
    size_t right = open_.back();
    open_.pop_back();
    size_t& left = open_.back();
    // The operator itself and the lengths of its operands come on top.
    size_t size = 3 + all_[left].Size() + all_[right].Size();
    all_.push_back({0, size, operators_.back(), left, right});
    left = all_.size() - 1;
    operators_.pop_back();
}

void xmlXPathOperands::Finish() {
    if (operators_.empty()) return;
    while (!operators_.empty()) Reduce();
    std::vector<xmlXPathToken> tokens = program_.Cut(begin_);
    size_t root = open_.back();
    std::vector<size_t> rest{root};
    while (!rest.empty()) {
        size_t index = rest.back();
        const Operand& operand = all_[index];
        rest.pop_back();
        if (index != root) program_.AppendCount(static_cast<int32_t>(operand.Size()));
        if (operand.code) {
            program_.AppendCode(operand.code);
            rest.insert(rest.end(), {operand.right, operand.left});
        } else {
            program_.Append(std::span(tokens).subspan(operand.begin, operand.Size()));
        }
    }
}
