#include "engine/classes/arrays/ozr_byte_array_object.h"

#include "engine/classes/member_rows.h"
#include "engine/vm/context/ozr_context.h"

#include <cmath>

namespace {

enum : int { LengthProperty = 71, ToString = 132, ByteAt = 151, ToHexString = 244 };

constexpr OzrPropertyEntry properties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::String},
    ReadOnly("length", LengthProperty, OzrDataType::Integer),
    useChange,
};

constexpr OzrMethodEntry methods[] = {
    Reads("toString", ToString, "String"),
    Reads("byteAt", ByteAt, "integer", 1, "position"),
    Reads("toHexString", ToHexString, "String"),
};

bool IsWhole(const OzrData& value) {
    return value.Type() == OzrDataType::Integer ||
           (value.Type() == OzrDataType::Number && std::trunc(value.Number()) == value.Number());
}

// As few bytes as hold the number, but never three; the lowest first.
void AppendNumber(std::string& bytes, uint32_t number) {
    const int count = number < 0x100 ? 1 : number < 0x10000 ? 2 : 4;
    for (int i = 0; i < count; i++) bytes += static_cast<char>(number >> 8 * i);
}

} // namespace

bool OzrByteArrayObject::Initialize(std::span<OzrData> arguments) {
    if (arguments.empty()) return true;
    std::string bytes;
    for (OzrData& value : arguments) {
        if (!ContextOf(*this).ResolveValue(value)) return false;
        if (IsWhole(value))
            AppendNumber(bytes, static_cast<uint32_t>(value.ToInteger()));
        else if (Context().ToString(value))
            bytes += value.Text();
    }
    return SetProperty(PropertyId::Value, OzrData::OfText(bytes), false);
}

bool OzrByteArrayObject::ReadProperty(int id, OzrData& value) {
    if (id == LengthProperty) value.SetInteger(static_cast<int32_t>(Bytes().size()));
    return true;
}

// The length changes with the value, and nobody else tells so.
bool OzrByteArrayObject::OnBindingDependency(OzrTrigger& binding, int property) {
    return property != LengthProperty || binding.AddDependency(*this, PropertyId::Value);
}

bool OzrByteArrayObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    const std::string_view bytes = Bytes();
    switch (id) {
    case ToString: result.SetString(bytes.substr(0, bytes.find('\0'))); return true;
    case ByteAt: {
        if (!Context().ToInteger(arguments[0])) return false;
        const int at = arguments[0].Integer();
        const bool isInside = at >= 0 && static_cast<size_t>(at) < bytes.size();
        result.SetInteger(isInside ? static_cast<unsigned char>(bytes[at]) : -1);
        return true;
    }
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

std::string_view OzrByteArrayObject::Bytes() {
    return OzrObject::GetPropertyEntry(PropertyId::Value)->value.Text();
}

const OzrClassEntry byteArrayClass{
    .name = "ByteArray",
    .valueType = OzrDataType::String,
    .flags = valueFlags,
    .baseClass = "NetObject",
    .factory = MakeObject<OzrByteArrayObject>,
    .number = 3,
    .properties = properties,
    .methods = methods,
    .events = changeEvents,
};
