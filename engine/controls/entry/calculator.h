// The arithmetic of the calculator pop-up: from left to right, with a memory.
#pragma once

#include <string>

class Calculator {
public:
    // As they stand on the pop-up, five to a row.
    enum class Key {
        MemoryPlus,
        MemoryMinus,
        Recall,
        ClearMemory,
        Negate,
        Root,
        Seven,
        Eight,
        Nine,
        Divide,
        Percent,
        Four,
        Five,
        Six,
        Multiply,
        Reciprocal,
        One,
        Two,
        Three,
        Subtract,
        Clear,
        Zero,
        Point,
        Equals,
        Add,
    };

    explicit Calculator(double value) { Show(value); }

    bool ExecuteKey(Key key); // true: the user has chosen the number that shows
    void Backspace();

    const std::string& DisplayText() const { return displayText_; }
    double Current() const { return current_; }

private:
    void Show(double value);
    void AppendDigit(char digit);
    void TakeOperator(char operation);
    void Evaluate();
    void TakePercent();
    void TakeResult(double value);
    void AddToMemory(int sign);
    void Clear();

    std::string displayText_;
    double current_ = 0, accumulator_ = 0, memory_ = 0;
    char pendingOp_ = 0;
    bool newEntry_ = false;      // the next digit begins a number
    bool awaitsOperand_ = false; // nothing has come since the operator
    bool isCleared_ = false;     // a second CE/C forgets the operation too
};
