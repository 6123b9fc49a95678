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
        if (!row || (row->needsHost && context.Classes().GetEdition() == Edition::Design)) {
            const OzrMethodEntry* method = Class().FindMethodByIndex(id);
            context.Errors().SetError("OZR", OzrErrors::NotInDesigner, {method ? method->name : ""});
            return false;
        }
        GlobalCall call{context, randomState_, countedTexts_, arguments, result};
        if (row->function) return row->function(call);
        return context.Shell().CallHostMethod(*this, id, arguments, result).value_or(false);
    }

private:
    uint32_t randomState_ = 0;
    CountedTexts countedTexts_;
};

} // namespace

OzrObject* CreateGlobalObject(IOzrContext& context, const OzrClassDescriptor& itsClass,
                              std::string_view name) {
    return new OzrGlobalObject(context, itsClass, name);
}
