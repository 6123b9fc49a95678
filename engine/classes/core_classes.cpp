#include "engine/classes/core_classes.h"

#include "engine/core/object_class.h"
#include "engine/vm/ozr_context.h"
#include "engine/vm/ozr_function_object.h"

namespace {

template <class Made>
OzrObject* Create(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name) {
    return new Made(context, itsClass, name);
}

constexpr uint8_t hidden = 0;
constexpr uint8_t readOnly = PropertyFlag::Readable;
constexpr uint8_t setAtCreation = PropertyFlag::Initialised | PropertyFlag::Readable;

constexpr OzrPropertyEntry functionProperties[] = {
    {.name = "_Value", .id = PropertyId::Value, .flags = hidden},
};

constexpr OzrPropertyEntry eventProperties[] = {
    {.name = "Reason", .id = PropertyId::Value, .type = OzrDataType::Integer, .flags = setAtCreation},
    {.name = "EventName", .id = PropertyId::EventName, .type = OzrDataType::String, .flags = setAtCreation},
    {.name = "From", .id = PropertyId::EventFrom, .type = OzrDataType::Reference, .flags = readOnly},
    {.name = "_Enum", .id = PropertyId::EventProperty, .type = OzrDataType::Integer, .flags = hidden},
};

constexpr OzrPropertyEntry exceptionProperties[] = {
    {.name = "message", .id = PropertyId::Value, .type = OzrDataType::String, .flags = readOnly},
    {.name = "method", .id = PropertyId::ExceptionMethod, .type = OzrDataType::String, .flags = readOnly},
    {.name = "code", .id = PropertyId::ExceptionCode, .type = OzrDataType::Integer, .flags = readOnly},
    {.name = "sourceURL",
     .id = PropertyId::ExceptionSourceUrl,
     .type = OzrDataType::String,
     .flags = readOnly},
    {.name = "sourceOffset",
     .id = PropertyId::ExceptionSourceOffset,
     .type = OzrDataType::Integer,
     .flags = readOnly},
    {.name = "_ResourceId",
     .id = PropertyId::ExceptionResourceId,
     .type = OzrDataType::String,
     .flags = hidden},
};

constexpr OzrConstantEntry offOn[] = {{.name = "$FALSE", .integer = 0}, {.name = "$TRUE", .integer = 1}};
constexpr OzrPropertyEntry recordProperties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::Number},
    {.name = "UseChange", .id = PropertyId::UseChange, .type = OzrDataType::Boolean, .constants = offOn},
};
constexpr OzrEventEntry recordEvents[] = {{.name = "Change", .code = EventCode::Change, .handler = "OnChange"}};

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

const OzrClassEntry functionClass{
    .name = "Function",
    .kind = ClassKind::Function,
    .flags = {.attachable = true},
    .factory = Create<OzrFunctionObject>,
    .number = 6,
    .properties = functionProperties,
};

const OzrClassEntry eventClass{
    .name = "Event",
    .valueType = OzrDataType::Integer,
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = Create<OzrEventObject>,
    .number = 7,
    .properties = eventProperties,
};

const OzrClassEntry exceptionClass{
    .name = "Exception",
    .valueType = OzrDataType::String,
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = Create<OzrExceptionObject>,
    .number = 10,
    .properties = exceptionProperties,
};

const OzrClassEntry recordClass{
    .name = "Record",
    .valueType = OzrDataType::Number,
    .flags = {.attachable = true, .arrayedChildren = true},
    .baseClass = "Object",
    .factory = CreatePlainObject,
    .number = 5,
    .properties = recordProperties,
    .events = recordEvents,
};

const OzrClassEntry systemObjectClass{
    .name = "_sys_OBJECT",
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = CreatePlainObject,
};
