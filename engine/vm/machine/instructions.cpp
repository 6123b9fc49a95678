#include "engine/vm/machine/instructions.h"
#include "engine/core/value/ozr_errors.h"

#include "engine/core/value/ozr_exception.h"

namespace Instructions {

InstructionHandler Plain(Op op) {
    for (const auto find :
         {PlainFlow, PlainOperator, PlainName, PlainAssignment, PlainCall, PlainSuper, PlainObject})
        if (const InstructionHandler handler = find(op)) return handler;
    throw OzrException("machine: no such instruction", {}, 0, "OZR", OzrErrors::UnknownInstruction);
}

} // namespace Instructions
