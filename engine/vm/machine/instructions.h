// The machine's instructions, by family. An operand named in a comment is read from where the instruction
// says; all others come from the value stack.
#pragma once

#include "engine/lang/opcodes.h"
#include "engine/vm/code/prepared_code.h"

namespace Instructions {

using Next = const Instruction*;

// instructions_flow.cpp: stack, registers, jumps, exceptions, the ends of statements and frames
Next Push(Interpreter&, const Instruction&);         // left
Next PushArgument(Interpreter&, const Instruction&); // left: of a variable its value, not a reference to it
Next PushLast(Interpreter&, const Instruction&);     // R0, which is about to be written again
Next LoadResult(Interpreter&, const Instruction&);   // left
Next LoadValue(Interpreter&, const Instruction&);    // left, resolved
Next SetSelf(Interpreter&, const Instruction&);      // left
Next GetVariable(Interpreter&, const Instruction&);  // any slot, checked
Next ClearVariable(Interpreter&, const Instruction&);
Next Link(Interpreter&, const Instruction&);
Next Unlink(Interpreter&, const Instruction&);
Next Leave(Interpreter&, const Instruction&);
Next Jump(Interpreter&, const Instruction&);
Next JumpToEnd(Interpreter&, const Instruction&);   // where only ends of statements follow
Next ReturnValue(Interpreter&, const Instruction&); // left, resolved; such a jump is next
Next JumpFromTry(Interpreter&, const Instruction&);
Next JumpIf(Interpreter&, const Instruction&); // left
Next PushTry(Interpreter&, const Instruction&);
Next BeginChoice(Interpreter&, const Instruction&);
Next BeginOtherPart(Interpreter&, const Instruction&);
Next EndChoice(Interpreter&, const Instruction&);
Next StatementEnd(Interpreter&, const Instruction&);
Next StorePosition(Interpreter&, const Instruction&);
Next SetSourceUrl(Interpreter&, const Instruction&);
Next SetResourceId(Interpreter&, const Instruction&);
Next ReportDamage(Interpreter&, const Instruction&);
Next RefuseInBinding(Interpreter&, const Instruction&);

// instructions_operators.cpp: both operands
enum class Into : uint8_t { Result, Variable, Stack };
InstructionHandler Arithmetic(Op op, From left, From right, Into into);
enum class Gives : uint8_t { Value, Jump }; // the value: in R0
InstructionHandler Comparison(Op op, From left, From right, Gives gives);

// instructions_names.cpp
Next GetNameOf(Interpreter&, const Instruction&);     // left
Next GetMember(Interpreter&, const Instruction&);     // left
Next GetParent(Interpreter&, const Instruction&);     // left
Next CompareMember(Interpreter&, const Instruction&); // the same, and the comparison with a text that follows
// As GetMember, of an object that nothing holds meanwhile. Null: that takes more.
Next UseMember(Interpreter&, const Instruction&, OzrObject&);

// instructions_elements.cpp
Next GetIndex(Interpreter&, const Instruction&);    // left, right
Next FollowIndex(Interpreter&, const Instruction&); // the same, where only the next instruction uses it

// instructions_assignment.cpp
Next SetVariable(Interpreter&, const Instruction&); // left
Next SetValue(Interpreter&, const Instruction&);    // left: the value, right: the target

// instructions_changes.cpp
InstructionHandler ChangeVariable(Op op, From amount); // left: the amount
Next ChangeValue(Interpreter&, const Instruction&);    // left: the amount, right: the target
// What an assignment or change leaves where a number or text is held. False: that is neither, or it takes
// more to find out.
bool NewValue(Interpreter& in, const Instruction& set, const OzrData* held, OzrData& value);
// The right side of it, where it lies. Null as above.
const OzrData* GivenValue(Interpreter& in, const Instruction& set, const OzrData* held);
// For a change of the variable that a loop's condition compares; right: how far away that stands. Null: there
// is none for the two.
InstructionHandler JoinLoopEnd(const Instruction& change, const Instruction& condition);

// instructions_calls.cpp
Next Call(Interpreter&, const Instruction&);       // left: the callee
Next CallName(Interpreter&, const Instruction&);   // left: the callee's name
Next CallMember(Interpreter&, const Instruction&); // left: the object
Next CallOfParent(Interpreter&,
                  const Instruction&); // left: whose parent has the function that is called next
// The arguments lie on the stack; they go with the call.
Next CallValue(Interpreter&, const Instruction&, const OzrData& callee, int32_t count);

// All others, which read everything from the value stack. Each family answers null for those of the others.
InstructionHandler Plain(Op op);
InstructionHandler PlainFlow(Op op);
InstructionHandler PlainOperator(Op op);
InstructionHandler PlainName(Op op);
InstructionHandler PlainAssignment(Op op);
InstructionHandler PlainCall(Op op);
InstructionHandler PlainSuper(Op op);
InstructionHandler PlainObject(Op op);

} // namespace Instructions
