// Operands: where they come from, and what references lead to.
#include "engine/vm/interpreter.h"
#include "engine/vm/value_resolution.h"

OzrData Interpreter::Take(From from, Instruction::Operand operand) {
    switch (from) {
    case From::Stack: return Pop();
    case From::Variable: {
        OzrData reference;
        reference.SetVariable(operand.slot);
        return reference;
    }
    default: return Look(from, operand);
    }
}

OzrData& Interpreter::Variable(int32_t slot) const {
    OzrData* variable = locals + slot;
    if (variable < frame->bottom || variable >= top)
        throw OzrException("machine: no such variable", {}, 0, "OZR", 120, "reference variable");
    return *variable;
}

bool Interpreter::ResolveReference(OzrData& value) {
    if (value.IsPlain()) return true;
    if (value.IsReference(ReferenceKind::Variable)) {
        if (!frame) return value.SetUndefined(), true;
        value = OzrData(Variable(value.Index()));
    }
    if (value.Type() == OzrDataType::Handle) value = OzrData(value.HandleTarget());
    return FollowProperties(context, value);
}

bool Interpreter::ReadValue(OzrData& value) {
    return ResolveReference(value) && ReadReference(context, value);
}

bool Interpreter::ReadBoolean(const OzrData& value, bool& truth) {
    if (value.IsPlain()) return truth = value.ToBoolean(), true;
    OzrData read = value;
    if (!ReadValue(read)) return false;
    truth = read.ToBoolean();
    return true;
}

bool Interpreter::RecordDependency(const OzrData& value) {
    return !frame->binding || frame->binding->RecordDependency(value);
}

bool Interpreter::ReadOperand(OzrData& value) {
    return value.IsPlain() || (RecordDependency(value) && ReadValue(value));
}
