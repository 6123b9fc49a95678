// What the machine keeps with a class that a script defined.
#pragma once

#include "engine/core/ozr_class_descriptor.h"
#include "engine/vm/ozr_symbol_table.h"

#include <chrono>

struct OzrScriptClass : IScriptClassPart {
    OzrData body; // code that runs for each new object
    std::shared_ptr<const OzrvmSymbolTable> symbols;

    std::string profileName;
    int callCount = 0;
    std::chrono::nanoseconds totalTime{};
};

inline bool IsScriptClass(const OzrClassDescriptor* descriptor) {
    return descriptor && descriptor->origin == ClassOrigin::Script;
}
inline const OzrScriptClass& ScriptPart(const OzrClassDescriptor& descriptor) {
    return static_cast<const OzrScriptClass&>(*descriptor.script);
}
