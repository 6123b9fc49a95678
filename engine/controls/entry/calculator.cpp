#include "engine/controls/entry/calculator.h"

#include "engine/core/value/ozr_data.h"

#include <cmath>

namespace {

constexpr size_t longestEntry = 15;

double NumberOf(const std::string& text) {
    return OzrData::OfText(text).ToDouble();
}

double Quotient(double dividend, double divisor) {
    return divisor == 0 ? 0 : dividend / divisor;
}

char DigitOf(Calculator::Key key) {
    constexpr std::string_view digits = "      789  456  123  0.  ";
    return digits[static_cast<size_t>(key)];
}

} // namespace

void Calculator::Show(double value) {
    current_ = value;
    displayText_ = OzrData().AssignDouble(value).GetText();
    awaitsOperand_ = false;
}

bool Calculator::ExecuteKey(Key key) {
    switch (key) {
    case Key::Add: TakeOperator('+'); break;
    case Key::Subtract: TakeOperator('-'); break;
    case Key::Multiply: TakeOperator('*'); break;
    case Key::Divide: TakeOperator('/'); break;
    case Key::Equals:
        if (!pendingOp_) return true;
        isCleared_ = false;
        Evaluate();
        break;
    case Key::Percent: TakePercent(); break;
    case Key::Root:
        if (current_ > 0) TakeResult(std::sqrt(current_));
        break;
    case Key::Reciprocal:
        if (current_ != 0) TakeResult(1 / current_);
        break;
    case Key::Negate: Show(-current_); break;
    case Key::MemoryPlus: AddToMemory(1); break;
    case Key::MemoryMinus: AddToMemory(-1); break;
    case Key::Recall:
        Show(memory_);
        newEntry_ = true;
        break;
    case Key::ClearMemory: memory_ = 0; break;
    case Key::Clear: Clear(); break;
    default: AppendDigit(DigitOf(key));
    }
    return false;
}

void Calculator::AppendDigit(char digit) {
    if (std::exchange(newEntry_, false)) displayText_ = "0";
    if (displayText_.size() >= longestEntry) return;
    if (digit == '.' && displayText_.find('.') != std::string::npos) return;
    if (digit != '.' && displayText_ == "0") displayText_.clear();
    displayText_ += digit;
    current_ = NumberOf(displayText_);
    isCleared_ = awaitsOperand_ = false;
}

void Calculator::Backspace() {
    displayText_.pop_back();
    if (displayText_.empty() || displayText_ == "-") displayText_ = "0";
    current_ = NumberOf(displayText_);
}

void Calculator::TakeOperator(char operation) {
    if (awaitsOperand_) return;
    if (pendingOp_) Evaluate();
    accumulator_ = current_;
    pendingOp_ = operation;
    newEntry_ = awaitsOperand_ = true;
}

void Calculator::Evaluate() {
    switch (pendingOp_) {
    case '+': TakeResult(accumulator_ + current_); break;
    case '-': TakeResult(accumulator_ - current_); break;
    case '*': TakeResult(accumulator_ * current_); break;
    case '/': TakeResult(Quotient(accumulator_, current_)); break;
    }
    newEntry_ = true;
}

void Calculator::TakePercent() {
    switch (pendingOp_) {
    case '+': return TakeResult(accumulator_ * (current_ + 100) * 0.01);
    case '-': return TakeResult(accumulator_ * (100 - current_) * 0.01);
    case '*': return TakeResult(current_ * 0.01 * accumulator_);
    case '/': return TakeResult(Quotient(accumulator_, current_ * 0.01));
    }
}

void Calculator::TakeResult(double value) {
    Show(value);
    pendingOp_ = 0;
}

void Calculator::AddToMemory(int sign) {
    if (pendingOp_) Evaluate();
    memory_ += sign * current_;
    newEntry_ = true;
}

void Calculator::Clear() {
    isCleared_ = !isCleared_;
    if (isCleared_) return Show(0);
    pendingOp_ = 0;
    awaitsOperand_ = false;
}
