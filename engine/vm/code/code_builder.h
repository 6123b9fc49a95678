// Turns compiled code into the machine's instructions. What the code pushes is held back until something
// takes it, so that most operators find their operands without the value stack.
#pragma once

#include "engine/vm/code/code_items.h"
#include "engine/vm/code/prepared_code.h"

inline bool IsComparison(Op op) {
    return op >= Op::Gt && op <= Op::Cmp;
}

class CodeBuilder {
public:
    CodeBuilder(CodeHead& head, CodeStream& stream, std::string_view bytes, CodeForm form)
        : head_(head), out_(stream), items_(bytes, form == CodeForm::Binding), form_(form) {}

    void Build();

private:
    struct Source {
        From from = From::Stack;
        Instruction::Operand operand{};
        size_t found = nothing; // of the stack: the instruction that found it, and may read it
    };
    static constexpr size_t nothing = SIZE_MAX;

    size_t ReadHead();
    void Add(const CodeItem& item);
    bool AddMove(const CodeItem& item);
    bool AddOperator(const CodeItem& item);
    bool AddName(const CodeItem& item);
    bool AddJump(const CodeItem& item);
    void AddPlain(const CodeItem& item);
    void AddDamage(const CodeItem& item);
    void AddVariable(const CodeItem& item);
    void AddArithmetic(const CodeItem& item);
    void AddComparison(const CodeItem& item);
    void AddAssignment(const CodeItem& item);
    void AddChange(const CodeItem& item);
    void AddCall(const CodeItem& item);
    void ComputeOntoStack();
    void PushArguments(const CodeItem& item, size_t count);
    void AddConditionalJump(const CodeItem& item);
    void CompareInPlace(Op comparison);
    void CallInPlace();
    void AddChoice(const CodeItem& item);
    void AddStatementEnd(const CodeItem& item);

    Instruction& Emit(InstructionHandler run, const CodeItem& item);
    Instruction& EmitResult(InstructionHandler run, const CodeItem& item); // one that writes R0
    static void SetOperands(Instruction& instruction, const Source& left, const Source& right);
    static void SetOperands(Instruction& instruction, const Source& left) {
        SetOperands(instruction, left, Source());
    }
    void EmitPush(Source source, InstructionHandler run, const CodeItem& item);
    void EmitJump(Instruction& instruction, const CodeItem& item);

    Source ConstantOf(OzrData value);
    Source Pop();
    const OzrData* const* TakeConstants(size_t count);
    void SetResult(Source source, const CodeItem& item);
    void ReadElementAtOnce(const Source& source);
    void FollowElement(const Source& source);
    void ReadAtOnce(const Source& left, const Source& right);
    size_t FoundLast(const Source& source) const;
    void ReadEarly(size_t found);
    void ReadElementEarly(size_t found);
    void StoreAtOnce(const Source& value, const Source& target);
    void PopBoth(const CodeItem& item, Source& left, Source& right);
    void Push(Source source, const CodeItem& item);
    void FlushPushes(const CodeItem& item, size_t count, bool isResultOver = false);
    void Flush(const CodeItem& item) { FlushPushes(item, pushes_.size()); }
    void Spill(From from, const CodeItem& item, bool isResultOver = false);
    void Settle(const CodeItem& item, bool needsResult);
    void SetNeeds(Instruction& instruction, const CodeItem& item) const;
    bool IsResultReadBehind(const CodeItem& item) const;
    bool IsSafeSlot(int32_t slot);
    void MarkPosition(int32_t position);
    void StoreMark(const CodeItem& item);
    void ResolveJumps();
    void JoinReturns();
    void CountStatementEnds();
    void JoinLoopEnds();

    CodeHead& head_;
    CodeStream& out_;
    const CodeItems items_;
    const CodeForm form_;
    bool hasTries_ = false;

    std::vector<Source> pushes_;  // held back
    std::vector<size_t> stacked_; // where what lies on the stack now was found
    Source result_{From::Result}; // what R0 holds, as far as the code can tell
    bool isResultTaken_ = false;
    std::vector<size_t> starts_; // the first instruction of each item
    struct PendingJump {
        size_t instruction;
        int32_t target;
    };
    std::vector<PendingJump> jumps_;

    // The instruction written last, when the next one may be joined to it.
    const CodeItem* last_ = nullptr;
    int32_t position_ = CodeItems::Unknown;
};
