#include "engine/classes/system/ozr_exception_object.h"

#include "engine/classes/member_rows.h"
#include "engine/vm/context/ozr_context.h"

namespace {

constexpr OzrPropertyEntry properties[] = {
    ReadOnly("message", PropertyId::Value, OzrDataType::String),
    ReadOnly("method", PropertyId::ExceptionMethod, OzrDataType::String),
    ReadOnly("code", PropertyId::ExceptionCode, OzrDataType::Integer),
    ReadOnly("sourceURL", PropertyId::ExceptionSourceUrl, OzrDataType::String),
    ReadOnly("sourceOffset", PropertyId::ExceptionSourceOffset, OzrDataType::Integer),
    {.name = "_ResourceId",
     .id = PropertyId::ExceptionResourceId,
     .type = OzrDataType::String,
     .flags = 0}, // hidden
};

class OzrExceptionObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrExceptionObject(*this); }

    // Message set and code, and the text unless the catalogue has it.
    bool Initialize(std::span<OzrData> arguments) override {
        IOzrContext& context = Context();
        if (arguments.size() < 2 || arguments.size() > 3) return false;
        if (!context.ToString(arguments[0]) || !context.ToInteger(arguments[1])) return false;
        OzrData text;
        if (arguments.size() < 3)
            text.SetString(context.Messages().Format(arguments[0].Text(), arguments[1].Integer()));
        else if (context.ToString(arguments[2]))
            text = arguments[2];
        else
            return false;
        const SourcePosition position = context.CurrentPosition();
        OzrData resourceId, url, offset;
        resourceId.SetString(position.resourceId);
        url.SetString(position.url);
        offset.SetInteger(position.offset);
        SetProperty(PropertyId::Value, text, false);
        SetProperty(PropertyId::ExceptionMethod, arguments[0], false);
        SetProperty(PropertyId::ExceptionCode, arguments[1], false);
        SetProperty(PropertyId::ExceptionResourceId, resourceId, false);
        SetProperty(PropertyId::ExceptionSourceUrl, url, false);
        SetProperty(PropertyId::ExceptionSourceOffset, offset, false);
        return true;
    }
};

} // namespace

OzrObject* CreateExceptionObject(IOzrContext& context, const OzrClassDescriptor& itsClass,
                                 std::string_view name) {
    return new OzrExceptionObject(context, itsClass, name);
}

const OzrClassEntry exceptionClass{
    .name = "Exception",
    .valueType = OzrDataType::String,
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = CreateExceptionObject,
    .number = 10,
    .properties = properties,
};
