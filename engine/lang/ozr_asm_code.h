// Compiled code while it is written: a buffer of items and the jumps whose targets are not placed yet.
//
// An item is a 16-bit tag and its payload, little-endian: none for undefined and null, 16 bits for a boolean,
// 32 for an integer, 8 bytes for number, date and fixed, a 32-bit length and that many bytes for string,
// object and nested code. The tags 33 to 163 are instructions; their operands follow as items.
#pragma once

#include "engine/core/value/ozr_data.h"
#include "engine/lang/opcodes.h"

#include <vector>

// Appends one value as an item: every plain value but code. Literal blocks are sequences of such items.
void AppendItem(std::string& bytes, const OzrData& value);
void AppendItem(std::string& bytes, int32_t value);
void AppendItem(std::string& bytes, std::string_view value);

class OzrAsmCode;

// Targets of jumps, by number. A label lies in the buffer that its construct writes to.
class OzrLabels {
public:
    int Add() {
        offsets_.push_back(notPlaced);
        return static_cast<int>(offsets_.size()) - 1;
    }
    void Place(int label, const OzrAsmCode& code);
    int32_t Offset(int label) const { return offsets_[static_cast<size_t>(label)]; }
    int Count() const { return static_cast<int>(offsets_.size()); }

    static constexpr int32_t notPlaced = -1;

private:
    std::vector<int32_t> offsets_;
};

// The jumps and labels that a construct makes: all from these numbers on.
struct JumpScope {
    size_t firstJump = 0;
    int firstLabel = 0;
};

class OzrAsmCode {
public:
    bool IsEmpty() const { return bytes_.size() == start_; }
    size_t Size() const { return bytes_.size() - start_; }
    std::string_view Bytes() const { return std::string_view(bytes_).substr(start_); }

    // An expression's value is in R0, or on the stack when its code ends with a push. These two are the only
    // ways to go on behind an expression.
    void ResultToStack();
    void ResultToR0();

    void Write(Op op);
    template <class Value>
    void Write(Op op, const Value& operand) {
        Write(op);
        AppendItem(bytes_, operand);
        endsWithPush_ = op == Op::Psh;
    }
    void WriteItem(std::string_view operand) { AppendItem(bytes_, operand); } // a further one
    void PushCode(OzrAsmCode nested); // as a value for a later instruction

    // Moves the other code behind this one at the cost of the shorter of the two.
    void Append(OzrAsmCode&& other);

    // Integer operands that are known later. A jump over code that follows gets its distance by EndSkip, once
    // that code is written.
    size_t Reserve(Op op);
    size_t Reserve(); // a further operand
    void SetReserved(size_t position, int32_t value);
    void EndSkip(size_t position) { SetDistance(position, Size()); }

    void WriteJump(Op op, int label);
    JumpScope OpenJumps(const OzrLabels& labels) const { return {jumps_.size(), labels.Count()}; }
    bool HasJumpTo(int label, JumpScope scope) const;
    // Sets the distances of the scope's jumps to its own labels. Jumps to enclosing constructs, which may
    // write to another buffer, stay pending; true when there are none.
    bool ResolveJumps(const OzrLabels& labels, JumpScope scope = {});

    int Nesting() const { return nesting_; } // levels of code within code

    bool usesSuper = false;

private:
    struct Jump {
        size_t position; // of its 32-bit distance
        int label;
    };

    void Prepend(std::string_view bytes);
    void SetDistance(size_t position, size_t target);

    std::string bytes_;
    size_t start_ = 0; // free room for code that goes in front
    std::vector<Jump> jumps_;
    bool endsWithPush_ = false;
    int nesting_ = 0;
};
