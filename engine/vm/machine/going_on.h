// How an instruction that has done its work goes on with the next one: it calls its handler as the very last
// act, and the compiler makes a jump of the call.
//
// That needs a handler in which nothing has a destructor and no variable's address is given away. So the
// frequent ways stand in handlers of their own. All that takes more is a second function, which is not
// inlined and returns the next instruction to the loop in Interpreter::RunInstructions.
#pragma once

#include "engine/vm/machine/instructions.h"
#include "engine/vm/machine/interpreter.h"

namespace Instructions {

// Unoptimised builds, and those that watch the memory, would make calls until the thread's stack is full.
#ifdef NDEBUG
constexpr bool goesOnByJumps = true;
#else
constexpr bool goesOnByJumps = false;
#endif

inline Next GoTo(Interpreter& in, Next next) {
    if constexpr (!goesOnByJumps) return next;
    in.current = next;
    return next->run(in, *next);
}

// Past the ends of statements that follow, while nobody asks for attention there.
inline Next Behind(const Interpreter& in, const Instruction& i) {
    return in.NeedsAttention() ? &i + 1 : &i + 1 + i.ends;
}
inline Next GoOn(Interpreter& in, const Instruction& i) {
    const Next next = &i + 1;
    if (in.NeedsAttention()) [[unlikely]]
        return next;
    return GoTo(in, next + i.ends);
}

// Where the instruction jumps to.
inline Next There(const Interpreter& in, const Instruction& i) {
    return in.NeedsAttention() ? &i + i.number : &i + i.number + i.endsThere;
}
inline Next GoThere(Interpreter& in, const Instruction& i) {
    const Next target = &i + i.number;
    if (in.NeedsAttention()) [[unlikely]]
        return target;
    return GoTo(in, target + i.endsThere);
}

} // namespace Instructions
