#include "engine/classes/global_object.h"

#include "engine/vm/ozr_context.h"

namespace {

using GlobalFunction = bool (*)(OzrContext& context, std::span<OzrData> arguments, OzrData& result);

bool Print(OzrContext& context, std::span<OzrData> arguments, OzrData&) {
    std::string line;
    for (OzrData& value : arguments) {
        if (!context.ResolveValue(value)) return false;
        if (&value != arguments.data()) line += ' ';
        line += value.GetText();
    }
    context.Print(line);
    return true;
}

struct FunctionRow {
    int id;
    GlobalFunction function;
};
constexpr FunctionRow functions[] = {
    {91, Print},
};

constexpr OzrMethodEntry methods[] = {
    {.name = "DebugMessage",
     .id = 91,
     .minArguments = 1,
     .maxArguments = -1,
     .keepsObject = true,
     .arguments = "value"},
    {.name = "print",
     .id = 91,
     .minArguments = 1,
     .maxArguments = -1,
     .keepsObject = true,
     .arguments = "value"},
};

class OzrGlobalObject : public OzrObject {
public:
    using OzrObject::OzrObject;

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        for (const FunctionRow& row : functions)
            if (row.id == id) return row.function(ContextOf(*this), arguments, result);
        const OzrMethodEntry* method = Class().FindMethodByIndex(id);
        Context().Errors().SetError("OZR", 337, {method ? method->name : ""});
        return false;
    }
};

OzrObject* Create(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name) {
    return new OzrGlobalObject(context, itsClass, name);
}

} // namespace

const OzrClassEntry globalObjectClass{
    .name = "_sys_GLOBAL",
    .baseClass = "Object",
    .factory = Create,
    .methods = methods,
};
