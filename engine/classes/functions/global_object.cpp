#include "engine/classes/functions/global_object.h"

#include "engine/classes/functions/global_functions.h"
#include "engine/core/value/ozr_errors.h"

namespace {

class OzrGlobalObject : public OzrObject {
public:
    using OzrObject::OzrObject;

    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        OzrContext& context = ContextOf(*this);
        const GlobalFunctionRow* row = FindGlobalFunction(id);
        if (!row || (row->needsHost && context.Classes().GetEdition() == Edition::Design)) return Refuse(id);
        GlobalCall call{context, randomState_, countedTexts_, arguments, result};
        if (row->function) return row->function(call);
        const auto answer = context.Shell().CallHostMethod(*this, id, arguments, result);
        return answer ? *answer : Refuse(id);
    }

private:
    bool Refuse(int id) {
        const OzrMethodEntry* method = Class().FindMethodByIndex(id);
        ContextOf(*this).Errors().SetError("OZR", OzrErrors::NotInDesigner, {method ? method->name : ""});
        return false;
    }

    uint32_t randomState_ = 0;
    CountedTexts countedTexts_;
};

} // namespace

OzrObject* CreateGlobalObject(IOzrContext& context, const OzrClassDescriptor& itsClass,
                              std::string_view name) {
    return new OzrGlobalObject(context, itsClass, name);
}
