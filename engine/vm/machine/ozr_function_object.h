// A function of a script: code that lives in the tree under the object it belongs to.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/vm/code/prepared_code.h"
#include "engine/vm/machine/ozr_profiler.h"

class OzrContext;
class OzrvmSymbolTable;

class OzrFunctionObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    ~OzrFunctionObject() override;
    OzrNode* Clone() const override { return new OzrFunctionObject(*this); } // for the elements of arrays

    const FunctionOrigin* Origin() const override { return &origin; }
    void BuildQualifiedName(ProfileMode mode);

    void SetCode(const OzrData& bytecode, int32_t parameters);
    const PreparedCode& Prepared() {
        if (!prepared_) Prepare();
        return *prepared_;
    }
    // When it needs nothing but as many arguments as it has parameters, and few variables. Null: it may need
    // more, or has not run yet.
    const PreparedCode* CodeForArguments() const { return codeForArguments_; }

    // After a call that began at the given time.
    void AddCall(const OzrContext& context, std::chrono::steady_clock::time_point start);

    OzrData code;                                    // bytecode: member 19
    int32_t parameterCount = 0;                      // member 20
    std::shared_ptr<const OzrvmSymbolTable> symbols; // of the defining code
    FunctionOrigin origin;
    bool callsBaseItself = false;

    std::string profileName;
    int callCount = 0;
    std::chrono::nanoseconds totalTime{};

protected:
    OzrFunctionObject(const OzrFunctionObject& source) // its calls are counted apart
        : OzrObject(source),
          code(source.code),
          parameterCount(source.parameterCount),
          symbols(source.symbols),
          origin(source.origin),
          callsBaseItself(source.callsBaseItself) {}

private:
    void Prepare();

    const PreparedCode* prepared_ = nullptr;
    const PreparedCode* codeForArguments_ = nullptr;
    std::shared_ptr<OzrProfiler> profiler_; // gets the totals in the end, maybe after the context's own
};
