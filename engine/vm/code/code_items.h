// Compiled code cut into its instructions, with what the builder must know of the paths through them.
#pragma once

#include "engine/core/value/ozr_data.h"
#include "engine/lang/opcodes.h"

#include <vector>

// One instruction as it was compiled.
struct CodeItem {
    static constexpr int32_t NoTarget = -1;

    Op op = Op::Nop;
    uint32_t begin = 0;
    uint32_t end = 0; // where the next one begins
    OzrData operand, second;
    std::vector<std::string> names; // of DEF_SYM
    int32_t target = NoTarget;      // the item that a jump leads to; of EXP_TRW the `catch` block around it
    int damage = 0;                 // the error that it raises instead of working
    bool isTarget = false;          // something jumps here
    // In a binding both parts of "?:" run: the first behind Begin, the other one behind Otherwise. Whatever
    // fails on the way to the target goes on there.
    enum class Choice : uint8_t { None, Begin, Otherwise, End };
    Choice choice = Choice::None;
    // Whether, from here on, these are read before they are written again.
    bool isResultRead = false;     // the register R0
    bool isResultReadHere = false; // the same, by this code itself and not only by who called it
    bool isPositionRead = false;   // the source position
    int32_t position = 0;          // the source position on arrival here
    // Whether the expression, from here on, writes nothing but with its last act, whose result it does not
    // use: then a variable that is pushed here may as well be read here.
    bool keepsVariables = true;
};

class CodeItems {
public:
    static constexpr int32_t Unknown = -2, Varies = -1; // positions

    // A binding takes another path through "?:" than normal code.
    CodeItems(std::string_view code, bool forBinding);

    const std::vector<CodeItem>& All() const { return items_; }
    bool IsMarkStored(const CodeItem& item) const; // a position that can be told only by the frame

private:
    bool Jumps(const CodeItem& item) const;
    bool Ends(const CodeItem& item) const; // never goes on with the next item
    void Read(std::string_view code);
    void ReadOperands(class CodeReader& reader, CodeItem& item);
    void FindTargets(size_t codeSize);
    void FindChoices();
    void FindChoice(size_t reference);
    void FindHandlers();
    void TraceWrites();
    void TracePositions();
    void FindStoredMarks();
    template <class Reads, class Keeps>
    void TraceReads(bool CodeItem::* isRead, bool atEnd, Reads reads, Keeps keeps);

    std::vector<CodeItem> items_;
    std::vector<int32_t> stored_;
    bool forBinding_;
};
