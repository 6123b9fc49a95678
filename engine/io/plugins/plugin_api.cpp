#include "engine/io/plugins/plugin_api.h"

#include "engine/core/value/ozr_date.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/core/value/ozr_exception.h"
#include "engine/io/plugins/ozr_plugin_object.h"
#include "engine/io/plugins/plugin_values.h"
#include "engine/vm/context/property_writing.h"
#include "engine/vm/events/ozr_event_object.h"

namespace {

std::string_view TextOf(const char* text) {
    return text ? std::string_view(text) : std::string_view();
}

int32_t PluginApiPing(OzrPluginApi*) {
    return 1;
}

void PluginApiRaiseError(OzrPluginApi* api, const char* package, int32_t code, const char* text1,
                         const char* text2, const char* text3) {
    api->context->Errors().SetError(TextOf(package), code, {text1, text2, text3});
}

OzrPluginBool PluginApiIsKindOf(OzrPluginApi*, OzrObject* object, const char* className) {
    return object && object->IsKindOfClassName(TextOf(className));
}

void* PluginApiGetRootWindow(OzrPluginApi* api) {
    const auto& rootWindow = static_cast<PluginApi*>(api)->rootWindow;
    return rootWindow ? rootWindow() : nullptr;
}

// Values.

void PluginApiSetUndefined(OzrPluginApi*, OzrPluginValue* value) {
    value->type = OZR_UNDEFINED;
}

void PluginApiFreeValue(OzrPluginApi*, OzrPluginValue* value) {
    FreePluginValue(*value);
}

OzrPluginBool PluginApiCopyValue(OzrPluginApi*, OzrPluginValue* target, const OzrPluginValue* source) {
    if (target == source) return true;
    switch (source->type) {
    case OZR_STRING: {
        const bool hasText = source->text && source->as.string.length > 0;
        const size_t length = hasText ? static_cast<size_t>(source->as.string.length) : 0;
        if (SetPluginText(*target, {source->text, length})) return true;
        break;
    }
    case OZR_OBJECT: {
        OzrPluginValue old = *target; // may hold the last count of the same object
        SetPluginObject(*target, source->as.object);
        FreePluginValue(old);
        return true;
    }
    default:
        if (source->type > OZR_OBJECT) break;
        *target = *source;
        return true;
    }
    target->type = OZR_UNDEFINED;
    return false;
}

// Converts in place; a value that does not convert stays as it is.
bool Convert(OzrPluginApi* api, OzrPluginValue& value, bool (OzrContext::*convert)(OzrData&),
             OzrPluginType type) {
    auto data = PluginValueToData(value);
    if (!data || !(api->context->*convert)(*data)) return false;
    OzrPluginValue converted{};
    converted.type = type;
    switch (type) {
    case OZR_BOOLEAN: converted.as.boolean = data->ToBoolean(); break;
    case OZR_INTEGER: converted.as.integer = data->ToInteger(); break;
    case OZR_NUMBER: converted.as.number = data->ToDouble(); break;
    case OZR_DATE: converted.as.date = data->Number(); break;
    default:
        if (!SetPluginText(converted, data->Text())) return false;
    }
    FreePluginValue(value);
    value = converted;
    return true;
}

OzrPluginBool PluginApiToBoolean(OzrPluginApi* api, OzrPluginValue* value) {
    return Convert(api, *value, &OzrContext::ToBoolean, OZR_BOOLEAN);
}

// An amount must not become another one: its library would hear of a success.
OzrPluginBool PluginApiToInteger(OzrPluginApi* api, OzrPluginValue* value) {
    auto data = PluginValueToData(*value);
    if (data && api->context->ResolveValue(*data) && !data->FitsInteger()) {
        api->context->Errors().SetError("OZR", OzrErrors::NoInteger);
        return false;
    }
    return Convert(api, *value, &OzrContext::ToInteger, OZR_INTEGER);
}

OzrPluginBool PluginApiToNumber(OzrPluginApi* api, OzrPluginValue* value) {
    return Convert(api, *value, &OzrContext::ToNumber, OZR_NUMBER);
}

OzrPluginBool PluginApiToDate(OzrPluginApi* api, OzrPluginValue* value) {
    return Convert(api, *value, &OzrContext::ToDate, OZR_DATE);
}

OzrPluginBool PluginApiToString(OzrPluginApi* api, OzrPluginValue* value) {
    return Convert(api, *value, &OzrContext::ToString, OZR_STRING);
}

void PluginApiSetNull(OzrPluginApi*, OzrPluginValue* value) {
    value->type = OZR_NULL;
}

void PluginApiSetInteger(OzrPluginApi*, OzrPluginValue* value, int32_t integer) {
    value->type = OZR_INTEGER;
    value->as.integer = integer;
}

void PluginApiSetNumber(OzrPluginApi*, OzrPluginValue* value, double number) {
    value->type = OZR_NUMBER;
    value->as.number = number;
}

void PluginApiSetBoolean(OzrPluginApi*, OzrPluginValue* value, OzrPluginBool boolean) {
    value->type = OZR_BOOLEAN;
    value->as.boolean = boolean != 0;
}

OzrPluginBool PluginApiSetString(OzrPluginApi*, OzrPluginValue* value, const char* text) {
    return SetPluginText(*value, TextOf(text));
}

void PluginApiSetObject(OzrPluginApi*, OzrPluginValue* value, OzrObject* object) {
    OzrPluginValue old = *value; // may hold the last count of the same object
    SetPluginObject(*value, object);
    FreePluginValue(old);
}

OzrPluginBool SetSerial(OzrPluginValue& value, double serial) {
    value.type = OZR_DATE;
    value.as.date = serial;
    return true;
}

OzrPluginBool PluginApiSetDateText(OzrPluginApi* api, OzrPluginValue* value, const char* text) {
    return SetSerial(*value, ParseDateText(&api->context->Locale(), TextOf(text)));
}

OzrPluginBool PluginApiSetDate(OzrPluginApi*, OzrPluginValue* value, int32_t year, int32_t month, int32_t day,
                               int32_t hour, int32_t minute, int32_t second) {
    return SetSerial(*value, MakeDateSerial(year, month, day, hour, minute, second));
}

void PluginApiSetNow(OzrPluginApi*, OzrPluginValue* value) {
    SetSerial(*value, CurrentDateSerial());
}

OzrPluginBool PluginApiGetDateParts(OzrPluginApi* api, OzrPluginValue* value, int32_t* year, int32_t* month,
                                    int32_t* day, int32_t* hour, int32_t* minute, int32_t* second) {
    if (value->type != OZR_DATE && !PluginApiToDate(api, value)) return false;
    const OzrDateParts parts = SplitDateSerial(value->as.date);
    const std::pair<int32_t*, int> wanted[] = {{year, parts.year},     {month, parts.month},
                                               {day, parts.day},       {hour, parts.hour},
                                               {minute, parts.minute}, {second, parts.second}};
    for (const auto& [target, part] : wanted)
        if (target) *target = part;
    return true;
}

// Objects.

void PluginApiAddRef(OzrPluginApi*, OzrObject* object) {
    if (object) object->AddRef();
}

void PluginApiRelease(OzrPluginApi*, OzrObject* object) {
    if (object) object->Release();
}

OzrObject* PluginApiCreateObject(OzrPluginApi* api, const char* className) {
    return api->context->Objects().CreateObjectByClassName(TextOf(className), {});
}

OzrObject* PluginApiCreateEvent(OzrPluginApi* api, OzrObject* target, int32_t code) {
    const OzrEventEntry* event = target ? target->Class().FindEventByCode(code) : nullptr;
    char name[32];
    if (code >= EventCode::User)
        std::snprintf(name, sizeof name, "UserEvent%3.3d", code - EventCode::User);
    else
        std::snprintf(name, sizeof name, "SystemEvent%3.3d", code);
    return api->context->Objects().CreateEventObject(target, code, event ? event->name : name);
}

OzrPluginBool PluginApiAppendChild(OzrPluginApi* api, OzrObject* parent, OzrObject* child, const char* name) {
    if (!parent) return false;
    OzrData arguments[] = {OzrData::OfReference(child), OzrData::OfText(TextOf(name))};
    return api->context->Objects().AppendChild(*parent, {arguments, TextOf(name).empty() ? 1u : 2u});
}

OzrPluginBool PluginApiDeleteObject(OzrPluginApi* api, void*, OzrObject* object) {
    return object && api->context->Objects().DeleteObject(*object);
}

OzrObject* PluginApiGetParent(OzrPluginApi*, OzrObject* object) {
    return object ? object->ParentObject() : nullptr;
}

OzrObject* PluginApiGetFirstChild(OzrPluginApi*, OzrObject* object) {
    return object ? AsObject(object->FirstChild()) : nullptr;
}

OzrObject* PluginApiGetNextSibling(OzrPluginApi*, OzrObject* object) {
    return object ? AsObject(object->NextSibling()) : nullptr;
}

OzrObject* PluginApiGetPreviousSibling(OzrPluginApi*, OzrObject* object) {
    return object ? AsObject(object->PreviousSibling()) : nullptr;
}

OzrObject* PluginApiFindObject(OzrPluginApi* api, const char* path) {
    return api->context->Objects().FindObjectByPath(TextOf(path)).get(); // its place in the tree holds it
}

uintptr_t PluginApiGetInstanceData(OzrPluginApi*, OzrObject* object) {
    const auto* plugin = dynamic_cast<OzrPluginObject*>(object);
    return plugin ? plugin->instance : 0;
}

uintptr_t PluginApiSetInstanceData(OzrPluginApi*, OzrObject* object, uintptr_t data) {
    auto* plugin = dynamic_cast<OzrPluginObject*>(object);
    return plugin ? std::exchange(plugin->instance, data) : 0;
}

// Members.

int32_t PluginApiGetPropertyId(OzrPluginApi*, OzrObject* object, const char* name) {
    const OzrPropertyEntry* property = object ? object->Class().FindProperty(TextOf(name)) : nullptr;
    return property ? property->id : -1;
}

int32_t PluginApiGetMethodId(OzrPluginApi* api, OzrObject* object, const char* name) {
    const OzrObject* owner = object ? object : api->context->Global();
    const OzrMethodEntry* method = owner ? owner->Class().FindMethod(TextOf(name)) : nullptr;
    return method ? method->id : -1;
}

OzrPluginBool PluginApiGetProperty(OzrPluginApi* api, OzrObject* object, int32_t id, OzrPluginValue* value) {
    const OzrPropertySlot* slot = object ? object->GetPropertyEntry(id) : nullptr;
    return slot && DataToPluginValue(*api->context, slot->value, *value);
}

// As a script's assignment, with its checks.
OzrPluginBool PluginApiSetProperty(OzrPluginApi* api, OzrObject* object, int32_t id,
                                   const OzrPluginValue* value) {
    OzrContext& context = *api->context;
    const auto refuse = [&](int error) { return context.Errors().SetError("OZR", error), false; };
    auto data = PluginValueToData(*value);
    if (!data) return false;
    if (!object) return refuse(OzrErrors::NoObject);
    if (object->Class().IsFunction()) return refuse(OzrErrors::FunctionAssigned);
    if (!ConvertForProperty(context, *object, id, *data, PropertyWriter::Plugin)) return false;
    context.Bindings().End(*object, id);
    return object->SetProperty(id, *data, false);
}

OzrPluginBool PluginApiCallMethod(OzrPluginApi* api, OzrObject* object, int32_t id, int32_t count,
                                  const OzrPluginValue* arguments, OzrPluginValue* result) {
    OzrContext& context = *api->context;
    std::vector<OzrData> values;
    for (int32_t i = 0; i < count; i++) {
        auto data = PluginValueToData(arguments[i]);
        if (!data) return false;
        values.push_back(std::move(*data));
    }
    const OzrMethodEntry* method = object ? object->Class().FindMethodByIndex(id) : nullptr;
    if (!method) {
        context.Errors().SetError("OZR", OzrErrors::NoFunction);
        return false;
    }
    if (!HasEnoughArguments(context, *method, values.size(), method->name)) return false;
    if (!method->keepsObject && method->changesAll)
        context.Bindings().NotifyChange(*object, IOzrBindings::AllProperties);
    OzrData output;
    const bool isDone = object->CallMethod(id, values, output);
    return (!result || DataToPluginValue(context, output, *result)) && isDone;
}

OzrPluginBool PluginApiPostEvent(OzrPluginApi* api, OzrObject* event) {
    return dynamic_cast<OzrEventObject*>(event) && api->context->PostEvent(*event);
}

// The error of a script, as if its own code had thrown. When not even that can be told, the call still fails.
void RaiseError(OzrContext& context, const std::exception& error) {
    try {
        if (const auto* known = dynamic_cast<const OzrException*>(&error))
            known->RaiseInContext(context);
        else if (dynamic_cast<const std::bad_alloc*>(&error))
            context.Errors().SetError("OZR", OzrErrors::OutOfMemory);
        else
            context.Errors().SetError("OZR", OzrErrors::ExecutionFailed, {error.what()});
    } catch (const std::exception&) {
        return;
    }
}

// A library in C frees and unlocks at the end of its functions, which an exception would skip.
template <auto function>
struct Guard;
template <class Result, class... Arguments, Result (*function)(OzrPluginApi*, Arguments...)>
struct Guard<function> {
    static Result Call(OzrPluginApi* api, Arguments... arguments) {
        try {
            return function(api, arguments...);
        } catch (const std::exception& error) {
            RaiseError(*api->context, error);
        }
        if constexpr (std::is_same_v<Result, int32_t>)
            return -1; // the number of no member
        else
            return Result();
    }
};
template <auto function>
constexpr auto guarded = Guard<function>::Call;

constexpr OzrPluginApi functions{
    .version = {1, 0, 0, 0},
    .context = nullptr,
    .PluginApiPing = guarded<PluginApiPing>,
    .PluginApiRaiseError = guarded<PluginApiRaiseError>,
    .PluginApiIsKindOf = guarded<PluginApiIsKindOf>,
    .PluginApiGetRootWindow = guarded<PluginApiGetRootWindow>,
    .PluginApiSetUndefined = guarded<PluginApiSetUndefined>,
    .PluginApiFreeValue = guarded<PluginApiFreeValue>,
    .PluginApiCopyValue = guarded<PluginApiCopyValue>,
    .PluginApiToBoolean = guarded<PluginApiToBoolean>,
    .PluginApiToInteger = guarded<PluginApiToInteger>,
    .PluginApiToNumber = guarded<PluginApiToNumber>,
    .PluginApiToDate = guarded<PluginApiToDate>,
    .PluginApiToString = guarded<PluginApiToString>,
    .PluginApiSetNull = guarded<PluginApiSetNull>,
    .PluginApiSetInteger = guarded<PluginApiSetInteger>,
    .PluginApiSetNumber = guarded<PluginApiSetNumber>,
    .PluginApiSetBoolean = guarded<PluginApiSetBoolean>,
    .PluginApiSetString = guarded<PluginApiSetString>,
    .PluginApiSetObject = guarded<PluginApiSetObject>,
    .PluginApiSetDateText = guarded<PluginApiSetDateText>,
    .PluginApiSetDate = guarded<PluginApiSetDate>,
    .PluginApiSetNow = guarded<PluginApiSetNow>,
    .PluginApiGetDateParts = guarded<PluginApiGetDateParts>,
    .PluginApiAddRef = guarded<PluginApiAddRef>,
    .PluginApiRelease = guarded<PluginApiRelease>,
    .PluginApiCreateObject = guarded<PluginApiCreateObject>,
    .PluginApiCreateEvent = guarded<PluginApiCreateEvent>,
    .PluginApiAppendChild = guarded<PluginApiAppendChild>,
    .PluginApiDeleteObject = guarded<PluginApiDeleteObject>,
    .PluginApiGetParent = guarded<PluginApiGetParent>,
    .PluginApiGetFirstChild = guarded<PluginApiGetFirstChild>,
    .PluginApiGetNextSibling = guarded<PluginApiGetNextSibling>,
    .PluginApiGetPreviousSibling = guarded<PluginApiGetPreviousSibling>,
    .PluginApiFindObject = guarded<PluginApiFindObject>,
    .PluginApiGetInstanceData = guarded<PluginApiGetInstanceData>,
    .PluginApiSetInstanceData = guarded<PluginApiSetInstanceData>,
    .PluginApiGetPropertyId = guarded<PluginApiGetPropertyId>,
    .PluginApiGetMethodId = guarded<PluginApiGetMethodId>,
    .PluginApiGetProperty = guarded<PluginApiGetProperty>,
    .PluginApiSetProperty = guarded<PluginApiSetProperty>,
    .PluginApiCallMethod = guarded<PluginApiCallMethod>,
    .PluginApiPostEvent = guarded<PluginApiPostEvent>,
    .engineLink = nullptr,
};

} // namespace

PluginApi::PluginApi(OzrContext& itsContext) : OzrPluginApi(functions) {
    context = engineLink = &itsContext;
}
