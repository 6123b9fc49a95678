#include "engine/net/loader/context_request_host.h"

#include "engine/net/url/narrow_find.h"

namespace {

OzrUrlParam Field(std::string_view name, std::string_view value) {
    return {DualString(std::string(name)), true, DualString(std::string(value)), {}};
}

// Objects send what they hold under their own names.
bool CollectFrom(const OzrData& value, std::vector<OzrUrlParam>& fields) {
    OzrObject* object = AsObject(value.Node());
    if (!object || object->Class().IsFunction()) return false;
    return object->IsArray() || object->CollectValues([&](std::string_view name, std::string_view text) {
        fields.push_back(Field(name, text));
    });
}

bool AddField(const OzrData& value, int index, std::vector<OzrUrlParam>& fields) {
    constexpr size_t longestName = 256;
    std::string name, text = value.GetText();
    switch (value.Type()) {
    case OzrDataType::Undefined:
    case OzrDataType::Boolean:
    case OzrDataType::Integer:
    case OzrDataType::Number:
    case OzrDataType::Date: break;
    case OzrDataType::String:
        if (const size_t equals = FindAnyOf(text, "="); equals < text.size()) {
            name = text.substr(0, std::min(equals, longestName));
            text.erase(0, equals + 1);
        }
        break;
    default: return false;
    }
    if (name.empty()) name = "arg" + std::to_string(index);
    fields.push_back(Field(name, text));
    return true;
}

} // namespace

bool ContextRequestHost::ToFormFields(int count, const OzrData* values, std::vector<OzrUrlParam>& fields) {
    constexpr int wrongParameter = 395;
    for (int i = 0; i < count; i++) {
        OzrData value = values[i];
        const bool isObject = value.IsReference(ReferenceKind::Object);
        if (isObject ? CollectFrom(value, fields) : AddField(value, i, fields)) continue;
        if (context_.Errors().IsClear()) context_.Errors().SetError("OZR", wrongParameter);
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
