// A function of a script: code that lives in the tree under the object it belongs to.
#pragma once

#include "engine/core/ozr_object.h"
#include "engine/vm/ozr_profiler.h"

class OzrvmSymbolTable;

class OzrFunctionObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    ~OzrFunctionObject() override;

    const FunctionOrigin* Origin() const override { return &origin; }
    void BuildQualifiedName(ProfileMode mode);

    OzrData code;                                    // bytecode: member 19
    int32_t parameterCount = 0;                      // member 20
    std::shared_ptr<const OzrvmSymbolTable> symbols; // of the defining code
    FunctionOrigin origin;
    bool callsBaseItself = false;
    bool constructorRan = false;

    std::string profileName;
    int callCount = 0;
    std::chrono::nanoseconds totalTime{};
};
