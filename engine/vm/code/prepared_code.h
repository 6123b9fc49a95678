// Compiled code as the machine runs it: instructions of one size, with their operands and positions at hand.
#pragma once

#include "engine/core/object/identity.h"
#include "engine/core/value/ozr_data.h"

#include <deque>
#include <vector>

class Interpreter;
class OzrObject;
struct Instruction;

// Does the instruction's work and returns the one to go on with. Null: an error is pending, or the frame
// ended.
using InstructionHandler = const Instruction* (*)(Interpreter&, const Instruction&);

// Where an instruction finds an operand. The compiler pushes references to variables that are read when an
// operator takes them; reading the variable itself at that moment gives the same value.
enum class From : uint8_t {
    Stack,
    Variable, // of the running frame
    Constant,
    Result, // the register R0
    Self,   // the register RX
    Name,   // what a name designates, seen from "this"
};

struct Instruction {
    struct Name {
        int32_t symbol;
        int32_t position; // where the source mentions it
    };
    union Operand {
        int32_t slot;
        const OzrData* constant;
        const OzrData* const* constants; // several, in the order in which they are taken
        Name name;
    };

    InstructionHandler run = nullptr;
    Operand left{}, right{};
    int32_t number = 0; // a distance, a count, a symbol or a variable to write
    From leftFrom : 4 = From::Stack;
    From rightFrom : 4 = From::Stack;
    // So many ends of statements follow, and stand where a jump leads to: mostly they are passed over.
    uint8_t ends = 0;
    uint8_t endsThere = 0;
    bool needsResult : 1 = true;     // whether anything reads R0 afterwards
    bool needsResultHere : 1 = true; // not only the frame's caller
    bool condition : 1 = false;      // on which a jump is taken
    bool readsValue : 1 = false;     // leaves the value of what it finds, not a reference to it
    // For elements and members: the next instruction reads this one, or stores into it.
    bool readsElement : 1 = false;
    bool storesElement : 1 = false;
    // What an operator will take from the stack is read at once, when it is a number or a text.
    bool readsEarly : 1 = false;
};
static_assert(sizeof(Instruction) == 32);

// One of the two forms of a code. Positions and byte offsets are kept beside the instructions.
class CodeStream {
public:
    static constexpr int32_t InFrame = -1; // the frame knows the position

    int32_t PositionOf(const Instruction& instruction) const;
    uint32_t ByteOffsetOf(const Instruction& instruction) const;
    size_t IndexOf(const Instruction& instruction) const {
        return size_t(&instruction - instructions.data());
    }

    struct Mark {
        size_t instruction; // the first one at this position
        int32_t offset;
    };
    struct Damage { // what the machine says when it comes to a place that is no code
        int error = 0;
        int value = 0;
        std::string name;
    };

    std::vector<Instruction> instructions;
    uint8_t endsAtStart = 0; // ends of statements before its first work
    std::vector<uint32_t> byteOffsets;
    std::vector<Mark> marks;
    std::deque<OzrData> constants;
    std::deque<std::vector<const OzrData*>> constantLists;
    std::vector<std::vector<std::string>> symbolLists;
    std::deque<Damage> damages;
};

// The head of a code, which every frame begins with, and what it needs.
struct CodeHead {
    int32_t localCount = -1;         // of LINK; -1: the code does not begin with one
    int32_t lowestSlot = 0;          // parameters lie at negative slots
    bool movesLocals = false;        // opens or closes a variable area between its head and its end
    bool readsResult = true;         // R0, before it writes there: a function without statements
    bool onlyDeclares = true;        // objects with constant values, and functions
    bool isPlain = false;            // takes no short cut: no look-up is remembered, no object folded
    std::vector<int32_t> superCalls; // the names that follow "super", -1 for none
    std::optional<std::string> sourceUrl, resourceId;
};

enum class CodeForm : uint8_t {
    Joined,  // as it normally runs
    Plain,   // one instruction for each compiled one: tests compare the two
    Binding, // reports to the binding what it reads
};

class PreparedCode : public IPreparedCode {
public:
    PreparedCode(const OzrBytecode& code, CodeForm form);
    // The form counts when the code is prepared for the first time, also for the code within it.
    static const PreparedCode& Of(OzrBytecode& code, CodeForm form = CodeForm::Joined) {
        return static_cast<PreparedCode&>(
            code.Prepared([form](OzrBytecode& each) { return std::make_unique<PreparedCode>(each, form); }));
    }

    const CodeStream& Normal() const { return normal_; }
    const CodeStream& ForBinding() const;

    OzrData Source() const; // for dumps
    uint32_t Identity() const { return identity_.Get(); }

    CodeHead head;

private:
    const OzrBytecode& code_;
    IdentityNumber identity_;
    CodeStream normal_;
    mutable std::once_flag bindingOnce_;
    mutable CodeStream binding_;
};
