#include "engine/vm/machine/ozr_function_object.h"

#include "engine/vm/context/ozr_context.h"
#include "engine/vm/machine/value_stack.h"

// A function without code does nothing.
void OzrFunctionObject::SetCode(const OzrData& bytecode, int32_t parameters) {
    code = bytecode;
    if (code.Type() != OzrDataType::Bytecode) code.SetBytecode({});
    parameterCount = std::max(parameters, 0);
    prepared_ = codeForArguments_ = nullptr;
}

void OzrFunctionObject::Prepare() {
    prepared_ = &PreparedCode::Of(*code.Code());
    const CodeHead& head = prepared_->head;
    const bool hasFewVariables = head.localCount >= 0 && head.localCount < int32_t(ValueStack::Reserve / 2);
    const bool needsMore = head.readsResult || head.movesLocals || -head.lowestSlot > parameterCount;
    if (hasFewVariables && !needsMore) codeForArguments_ = prepared_;
}

// A function of a class is known by it; all others, and all when paths are wanted, by where they are.
void OzrFunctionObject::BuildQualifiedName(ProfileMode mode) {
    if (mode != ProfileMode::ByPath && origin.owningClass) {
        profileName = origin.owningClass->Name() + "::" + Name();
        return;
    }
    const OzrObject* parent = ParentObject();
    profileName = parent ? parent->GetPathOrDefault("[" + parent->Class().Name() + "]") : std::string();
    profileName += "." + Name();
}

void OzrFunctionObject::AddCall(const OzrContext& context, std::chrono::steady_clock::time_point start) {
    if (profileName.empty()) BuildQualifiedName(context.GetProfileMode());
    profiler_ = context.Profiler();
    callCount++;
    totalTime += std::chrono::steady_clock::now() - start;
}

OzrFunctionObject::~OzrFunctionObject() {
    if (profiler_) profiler_->AddSample(profileName, callCount, totalTime);
}
