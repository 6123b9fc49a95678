// What the machine keeps with a class that a script defined.
#pragma once

#include "engine/core/classes/ozr_class_descriptor.h"
#include "engine/vm/machine/ozr_symbol_table.h"

struct OzrScriptClass : IScriptClassPart {
    OzrData body; // code that runs for each new object
    std::shared_ptr<const OzrvmSymbolTable> symbols;
};

inline bool IsScriptClass(const OzrClassDescriptor* descriptor) {
    return descriptor && descriptor->origin == ClassOrigin::Script;
}
// A script may derive classes from it: from all that it can make or declare.
bool IsExtensible(const OzrClassDescriptor& descriptor);
inline const OzrScriptClass& ScriptPart(const OzrClassDescriptor& descriptor) {
    return static_cast<const OzrScriptClass&>(*descriptor.script);
}
