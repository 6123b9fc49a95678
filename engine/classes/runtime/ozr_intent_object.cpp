#include "engine/classes/runtime/ozr_intent_object.h"

#include "engine/classes/member_rows.h"
#include "engine/core/object/object_class.h"
#include "engine/vm/context/ozr_context.h"

namespace {

enum Property : int { Type = 71, Action = 1171, Data = 1172, Flags = 1173 };

constexpr OzrMethodEntry Unsupported(const char* name, int id) {
    return Changes(name, id, "void", {0, anyNumber});
}

constexpr OzrPropertyEntry intentProperties[] = {
    {.name = "Action", .id = Action, .type = OzrDataType::String},
    {.name = "Data", .id = Data, .type = OzrDataType::String},
    {.name = "Type", .id = Type, .type = OzrDataType::String},
    {.name = "Flags", .id = Flags, .type = OzrDataType::Integer},
};

constexpr OzrMethodEntry intentMethods[] = {
    Unsupported("putExtra", 1131),
    Unsupported("getExtra", 1132),
    Unsupported("hasExtra", 1133),
    Unsupported("addCategory", 1134),
    Unsupported("hasCategory", 1135),
    Unsupported("getCategories", 1136),
    Unsupported("startActivity", 1140),
    Unsupported("startActivityForResult", 1141),
    Unsupported("createChooser", 1142),
    Unsupported("setClassName", 1143),
    Unsupported("startService", 1144),
    Unsupported("startServiceForResult", 1145),
    Unsupported("stopService", 1146),
    Unsupported("sendBroadcast", 1147),
    Unsupported("addBroadcastReceiver", 1148),
    Unsupported("clearBroadcastReceiver", 1149),
};

constexpr OzrEventEntry intentEvents[] = {
    {.name = "ActivityResult", .code = 1121, .handler = "OnActivityResult"},
    {.name = "ServiceResult", .code = 1125, .handler = "OnServiceResult"},
    {.name = "BroadcastReceived", .code = 1126, .handler = "OnBroadcastReceived"},
};

constexpr OzrConstantEntry intentConstants[] = {
    {.name = "TYPE_BOOLEAN", .integer = 1},       {.name = "TYPE_BYTE", .integer = 2},
    {.name = "TYPE_CHAR", .integer = 3},          {.name = "TYPE_SHORT", .integer = 4},
    {.name = "TYPE_INT", .integer = 5},           {.name = "TYPE_LONG", .integer = 6},
    {.name = "TYPE_FLOAT", .integer = 7},         {.name = "TYPE_DOUBLE", .integer = 8},
    {.name = "TYPE_STRING", .integer = 9},        {.name = "TYPE_BYTE_ARRAY", .integer = 12},
    {.name = "TYPE_STRING_ARRAY", .integer = 19}, {.name = "TYPE_URI", .integer = 20},
    {.name = "RESULT_OK", .integer = -1},         {.name = "RESULT_CANCELED", .integer = 0},
    {.name = "RESULT_FIRST_USER", .integer = 1},
};

constexpr OzrMethodEntry serviceMethods[] = {Unsupported("Bind", 1231), Unsupported("Invoke", 1232)};

constexpr OzrEventEntry serviceEvents[] = {
    {.name = "BoundStateChanged", .code = 1124, .handler = "OnBoundStateChanged"}};

} // namespace

bool OzrIntentObject::Initialize(std::span<OzrData> arguments) {
    constexpr int properties[] = {Action, Data};
    for (size_t i = 0; i < std::min(arguments.size(), std::size(properties)); i++) {
        OzrData text = arguments[i];
        if (!ContextOf(*this).ToString(text) || !SetProperty(properties[i], text, false)) return false;
    }
    return true;
}

const OzrClassEntry intentClass{.name = "Intent",
                                .baseClass = "Object",
                                .factory = MakeObject<OzrIntentObject>,
                                .number = 2,
                                .properties = intentProperties,
                                .methods = intentMethods,
                                .events = intentEvents,
                                .constants = intentConstants};

const OzrClassEntry externalServiceClass{.name = "ExternalService",
                                         .baseClass = "Object",
                                         .factory = CreatePlainObject,
                                         .number = 3,
                                         .methods = serviceMethods,
                                         .events = serviceEvents};
