#include "engine/net/loader/context_request_host.h"

#include "engine/core/value/ozr_errors.h"
#include "engine/text/narrow_find.h"

namespace {

// Servers drop a field without a name.
OzrUrlParam Field(std::string_view name, int index, std::string_view value) {
    const std::string itsName = name.empty() ? "arg" + std::to_string(index) : std::string(name);
    return {DualString(itsName), true, DualString(std::string(value)), {}};
}

// Objects send what they hold under their own names.
bool CollectFrom(const OzrData& value, int index, std::vector<OzrUrlParam>& fields) {
    OzrObject* object = AsObject(value.Node());
    if (!object || object->Class().IsFunction()) return false;
    return object->IsArray() || object->CollectValues([&](std::string_view name, std::string_view text) {
        fields.push_back(Field(name, index, text));
    });
}

bool AddField(const OzrData& value, bool isOfProperty, int index, std::vector<OzrUrlParam>& fields) {
    constexpr size_t longestName = 256;
    std::string name, text = value.GetText();
    switch (value.Type()) {
    case OzrDataType::Undefined:
    case OzrDataType::Boolean:
    case OzrDataType::Integer:
    case OzrDataType::Number:
    case OzrDataType::Date: break;
    case OzrDataType::String:
        // What a user has typed into a field names none.
        if (const size_t equals = FindAnyOf(text, "="); equals < text.size() && !isOfProperty) {
            name = text.substr(0, std::min(equals, longestName));
            text.erase(0, equals + 1);
        }
        break;
    default: return false;
    }
    fields.push_back(Field(name, index, text));
    return true;
}

} // namespace

bool ContextRequestHost::ToFormFields(int count, const OzrData* values, std::vector<OzrUrlParam>& fields) {
    for (int i = 0; i < count; i++) {
        OzrData value = values[i];
        const bool isObject = value.IsReference(ReferenceKind::Object);
        const bool isProperty = value.IsReference(ReferenceKind::Property);
        if (isProperty && !context_.ResolveValue(value)) return false;
        if (isObject ? CollectFrom(value, i, fields) : AddField(value, isProperty, i, fields)) continue;
        if (context_.Errors().IsClear()) context_.Errors().SetError("OZR", OzrErrors::WrongFormParameter);
        return false;
    }
    return true;
}

void ContextRequestHost::OnTransfer(bool begins) {
    if (!IsForScript()) return;
    if (begins)
        wait_.emplace(context_);
    else
        wait_.reset();
}

const plat::StopSignal* ContextRequestHost::GetStopSignal() {
    return IsForScript() ? &context_.Vm()->Stopping() : nullptr;
}
