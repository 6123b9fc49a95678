#include "engine/io/plugins/plugin_values.h"

#include "engine/core/value/ozr_errors.h"

#include <cstddef>
#include <cstdlib>
#include <utility>

static_assert(sizeof(OzrPluginValue) == 24 && offsetof(OzrPluginValue, as) == 8 &&
              offsetof(OzrPluginValue, text) == 16);

void FreePluginValue(OzrPluginValue& value) {
    if (value.type == OZR_STRING) std::free(value.text);
    if (value.type == OZR_OBJECT && value.as.object) value.as.object->Release();
    value = {};
}

bool SetPluginText(OzrPluginValue& value, std::string_view text) {
    char* copy = nullptr;
    if (!text.empty()) {
        copy = static_cast<char*>(std::malloc(text.size() + 1));
        if (!copy) return false;
        text.copy(copy, text.size());
        copy[text.size()] = 0;
    }
    value = {};
    value.type = OZR_STRING;
    value.as.string.length = static_cast<int32_t>(text.size());
    value.as.string.size = copy ? value.as.string.length + 1 : 0;
    value.text = copy;
    return true;
}

void SetPluginObject(OzrPluginValue& value, OzrObject* object) {
    if (object) object->AddRef();
    value = {};
    value.type = OZR_OBJECT;
    value.as.object = object;
}

std::optional<OzrData> PluginValueToData(const OzrPluginValue& value) {
    OzrData data;
    switch (value.type) {
    case OZR_UNDEFINED:
    case OZR_NULL: data.SetNull(); break;
    case OZR_BOOLEAN: data.SetBoolean(value.as.boolean != 0); break;
    case OZR_INTEGER: data.SetInteger(value.as.integer); break;
    case OZR_NUMBER: data.SetNumber(value.as.number); break;
    case OZR_DATE: data.SetDateSerial(value.as.date); break;
    case OZR_STRING: {
        const bool hasText = value.text && value.as.string.length > 0;
        data.SetString(hasText ? std::string_view(value.text, static_cast<size_t>(value.as.string.length))
                               : std::string_view());
        break;
    }
    case OZR_OBJECT: data.SetReference(value.as.object); break;
    default: return {};
    }
    return data;
}

bool DataToPluginValue(OzrContext& context, OzrData data, OzrPluginValue& value) {
    value = {};
    if (!context.ResolveReference(data)) return false;
    OzrObject* object = data.IsReference(ReferenceKind::Object) ? AsObject(data.Node()) : nullptr;
    if (object && !object->Class().IsFunction()) return SetPluginObject(value, object), true;
    if (data.IsUndefined()) return true;
    if (!context.ResolveValue(data)) return false;
    switch (data.Type()) {
    case OzrDataType::Null: value.type = OZR_NULL; return true;
    case OzrDataType::Integer:
        value.type = OZR_INTEGER;
        value.as.integer = data.Integer();
        return true;
    case OzrDataType::Number:
    case OzrDataType::Date:
        value.type = data.Type() == OzrDataType::Date ? OZR_DATE : OZR_NUMBER;
        value.as.number = data.Number();
        return true;
    default: return context.ToString(data) && SetPluginText(value, data.Text());
    }
}

bool HasEnoughArguments(OzrContext& context, const OzrMethodEntry& method, size_t count,
                        std::string_view name) {
    if (std::cmp_greater_equal(count, method.minArguments)) return true;
    context.Errors().SetError("OZR", OzrErrors::TooFewArguments, {name});
    return false;
}
