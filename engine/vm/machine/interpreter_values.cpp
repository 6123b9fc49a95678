// Operands: where they come from, and what references lead to.
#include "engine/core/classes/property_ids.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/machine/interpreter.h"
#include "engine/vm/machine/value_resolution.h"

OzrData Interpreter::Take(From from, Instruction::Operand operand) {
    switch (from) {
    case From::Stack: return Pop();
    case From::Variable: {
        OzrData reference;
        reference.SetVariable(operand.slot);
        return reference;
    }
    case From::Name: {
        OzrData found;
        const OzrLookupAnswer answer =
            frame->binding ? OzrLookupAnswer() : LookupFromThis(Symbol(operand.name.symbol));
        if (answer.IsFound())
            answer.Store(found);
        else
            FindName(frame->Self(), operand.name, NameIs::Free, found);
        return found;
    }
    default: return Look(from, operand);
    }
}

namespace {

size_t BoxOf(OzrDataType type) {
    switch (type) {
    case OzrDataType::String: return 0;
    case OzrDataType::Date: return 1;
    case OzrDataType::Fixed: return 2;
    default: return 3;
    }
}

bool IsIdle(const OzrObject& box) {
    return box.RefCount() == 1 && !box.FirstChild();
}

} // namespace

NodeRef<OzrObject> Interpreter::Box(const OzrData& value) {
    auto& boxes = boxes_[BoxOf(value.Type())];
    for (const NodeRef<OzrObject>& box : boxes) {
        if (!box || !IsIdle(*box)) continue;
        box->GetPropertyEntry(PropertyId::Value)->value = value;
        return box;
    }
    std::swap(boxes.front(), boxes.back());
    boxes.front() = NodeRef<OzrObject>::Adopt(context.Objects().CreateValueObject(value));
    return boxes.front();
}

OzrObject* Interpreter::ClassSample(const OzrData& value) {
    const bool isWatched = frame->binding || context.GetProfileMode() != ProfileMode::Off;
    if (isWatched || !IsBoxed(value.Type())) return nullptr;
    NodeRef<OzrObject>& sample = samples_[BoxOf(value.Type())];
    if (!sample) sample = NodeRef<OzrObject>::Adopt(context.Objects().CreateValueObject(value));
    return sample.get();
}

void Interpreter::ForgetBoxes() {
    boxes_ = {};
    samples_ = {};
}

void Interpreter::ForgetBox(const OzrObject& changed) {
    for (auto& boxes : boxes_)
        for (NodeRef<OzrObject>& box : boxes)
            if (box.get() == &changed) box = {};
}

// R0 may still hold a longer text, behind whose end the bytes would have to go elsewhere.
void Interpreter::AppendText(OzrData& text, const OzrData& more) {
    if (&more != &result) result.SetUndefined();
    text.AppendText(more.Text());
}

void Interpreter::ForgetResult() {
    result.SetUndefined();
}

OzrData& Interpreter::Variable(int32_t slot) const {
    OzrData* variable = locals + slot;
    if (!frame || variable < frame->bottom || variable >= top)
        throw OzrException("machine: no such variable", {}, 0, "OZR", OzrErrors::StackFailed,
                           "reference variable");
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

bool Interpreter::ReadValue(OzrData& value, OzrObject** list) {
    if (value.IsReference(ReferenceKind::Object) && value.Node())
        if (const OzrData* plain = AsObject(value.Node())->PlainValue()) return value = OzrData(*plain), true;
    if (!ResolveReference(value)) return false;
    OzrObject* const object = list ? ObjectIn(value) : nullptr;
    if (object && object->BeginningOfValue(0)) return *list = object, true;
    return ReadReference(context, value);
}

bool Interpreter::ReadBoolean(const OzrData& value, bool& truth) {
    if (value.IsPlain()) return truth = value.ToBoolean(), true;
    OzrData read = value;
    OzrObject* list = nullptr;
    if (!ReadValue(read, &list)) return false;
    truth = list ? !list->BeginningOfValue(1)->empty() : read.ToBoolean();
    return true;
}

bool Interpreter::TakeOperand(From from, Instruction::Operand operand, OzrData& value, OzrObject** list) {
    if (from == From::Name)
        if (const OzrLookupAnswer answer = LookupFromThis(Symbol(operand.name.symbol)); answer.IsFound())
            return ReadAnswer(answer, value, list);
    if (from == From::Variable && locals[operand.slot].IsPlain() && !locals[operand.slot].IsUndefined()) {
        value = locals[operand.slot];
        return true;
    }
    value = Take(from, operand);
    return ReadOperand(value, list);
}

bool Interpreter::ReadOperand(OzrData& value, OzrObject** list) {
    if (value.IsPlain()) return true;
    TellBinding(value);
    return ReadValue(value, list);
}

bool Interpreter::ReadUnlessNull(OzrData& found) {
    OzrData value = found;
    OzrObject* list = nullptr;
    if (!ReadOperand(value, &list)) return false;
    if (!value.IsNull()) found = std::move(value);
    return true;
}
