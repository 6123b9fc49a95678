#include "engine/classes/arrays/byte_values.h"

#include <bit>

namespace {

template <class Whole>
std::string LowestFirst(Whole number) {
    std::string bytes;
    for (size_t i = 0; i < sizeof number; i++) bytes += static_cast<char>(number >> 8 * i);
    return bytes;
}

} // namespace

std::optional<std::string> BytesOfValue(const OzrData& value) {
    if (value.HasByteContent() && value.Type() != OzrDataType::Bytecode) return std::string(value.Text());
    switch (value.Type()) {
    case OzrDataType::Undefined:
    case OzrDataType::Null: return std::string();
    case OzrDataType::Boolean:
    case OzrDataType::Integer: return LowestFirst(static_cast<uint32_t>(value.Integer()));
    case OzrDataType::Number:
    case OzrDataType::Date: return LowestFirst(std::bit_cast<uint64_t>(value.Number()));
    case OzrDataType::Fixed: return LowestFirst(static_cast<uint64_t>(value.Fixed()));
    default: return {};
    }
}

bool ToByteCount(IOzrContext& context, std::span<OzrData> arguments, std::optional<int32_t>& count) {
    if (arguments.empty()) return true;
    if (!context.ResolveReference(arguments[0])) return false;
    if (arguments[0].IsUndefined()) return true;
    if (!context.ToInteger(arguments[0])) return false;
    if (arguments[0].Integer() >= 0) count = arguments[0].Integer();
    return true;
}

bool MakeByteArray(IOzrContext& context, std::string_view bytes, OzrData& result) {
    const auto array = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName("ByteArray", {}));
    if (!array) return false;
    array->SetProperty(PropertyId::Value, OzrData::OfText(bytes), false);
    result.SetReference(array.get());
    return true;
}
