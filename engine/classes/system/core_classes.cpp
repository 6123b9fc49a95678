#include "engine/classes/system/core_classes.h"

#include "engine/classes/member_rows.h"
#include "engine/core/object/object_class.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/machine/ozr_function_object.h"

namespace {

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

constexpr OzrPropertyEntry recordProperties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::Number},
    useChange,
};

constexpr OzrMethodEntry netMethods[] = {
    Acts("Get", MethodId::Get, "void", {1, anyNumber}, "url, object"),
    Reads("Cache", MethodId::Cache, "void", {1, anyNumber}, "url"),
    Acts("Eval", MethodId::Eval, "Reference", 1, "script"),
};

} // namespace

bool OzrRecordObject::CollectValues(const ValueSink& sink) {
    return CollectChildValues(sink);
}

const OzrClassEntry functionClass{
    .name = "Function",
    .kind = ClassKind::Function,
    .flags = {.attachable = true, .notAsElement = true, .arrayedChildren = true},
    .factory = MakeObject<OzrFunctionObject>,
    .number = 6,
    .properties = functionProperties,
};

const OzrClassEntry eventClass{
    .name = "Event",
    .valueType = OzrDataType::Integer,
    .flags = {.attachable = true, .notAsElement = true, .notInArrays = true, .arrayedChildren = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrEventObject>,
    .number = 7,
    .properties = eventProperties,
};

// The base of all classes whose objects load scripts and data by URL.
const OzrClassEntry netObjectClass{
    .name = "NetObject",
    .valueType = OzrDataType::Integer,
    .flags = {.notAsElement = true, .notInArrays = true, .arrayedChildren = true},
    .baseClass = "Object",
    .factory = CreatePlainObject,
    .number = 0x8000,
    .methods = netMethods,
};

const OzrClassEntry recordClass{
    .name = "Record",
    .valueType = OzrDataType::Number,
    .flags = {.attachable = true, .arrayedChildren = true, .plainValue = true},
    .baseClass = "NetObject",
    .factory = MakeObject<OzrRecordObject>,
    .number = 5,
    .properties = recordProperties,
    .events = changeEvents,
};
