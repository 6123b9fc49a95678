#include "engine/lang/code_reader.h"

#include "engine/lang/opcodes.h"

#include <algorithm>
#include <bit>
#include <cstring>

static_assert(std::endian::native == std::endian::little, "items are little-endian");

template <class T>
bool CodeReader::Take(T& value) {
    if (code_.size() - offset_ < sizeof(T)) return false;
    std::memcpy(&value, code_.data() + offset_, sizeof(T));
    offset_ += sizeof(T);
    return true;
}

CodeReader::Result CodeReader::Next(OzrData& item) {
    if (offset_ >= code_.size()) return Result::End;
    int16_t tag = 0, half = 0;
    int32_t integer = 0;
    int64_t fixed = 0;
    double number = 0;
    if (!Take(tag)) return Result::Damaged;
    if (tag < 0 || tag > int(OzrDataType::Operator)) {
        item.SetOperator(tag);
        return Result::Item;
    }

    const auto type = static_cast<OzrDataType>(tag);
    switch (type) {
    case OzrDataType::Undefined: item.SetUndefined(); break;
    case OzrDataType::Null: item.SetNull(); break;
    case OzrDataType::Boolean:
        if (!Take(half)) return Result::Damaged;
        item.SetBoolean(half != 0);
        break;
    case OzrDataType::Operator:
        if (!Take(half)) return Result::Damaged;
        item.SetOperator(half);
        break;
    case OzrDataType::Integer:
        if (!Take(integer)) return Result::Damaged;
        item.SetInteger(integer);
        break;
    case OzrDataType::Number:
    case OzrDataType::Date:
        if (!Take(number)) return Result::Damaged;
        type == OzrDataType::Date ? item.SetDateSerial(number) : item.SetDouble(number);
        break;
    case OzrDataType::Fixed:
        if (!Take(fixed)) return Result::Damaged;
        item.SetFixed(fixed);
        break;
    case OzrDataType::String:
    case OzrDataType::Object:
    case OzrDataType::Bytecode: return ReadText(type, item);
    default: return Result::Damaged; // pointer, handle, reference
    }
    return Result::Item;
}

CodeReader::Result CodeReader::ReadText(OzrDataType type, OzrData& item) {
    uint32_t size = 0;
    if (!Take(size) || size > code_.size() - offset_) return Result::Damaged;
    const std::string_view bytes = code_.substr(offset_, size);
    offset_ += size;
    if (type == OzrDataType::Bytecode)
        item.SetBytecode(std::string(bytes) + '\0');
    else
        item.SetTextTyped(bytes, type);
    return Result::Item;
}

bool HasStatements(std::string_view script) {
    constexpr Op frame[] = {Op::Link, Op::Unlink, Op::SrcPos, Op::SrcRes, Op::SrcRid, Op::SrcEos};
    CodeReader reader(script);
    OzrData item;
    while (reader.Next(item) == CodeReader::Result::Item)
        if (item.Type() == OzrDataType::Operator &&
            std::ranges::find(frame, static_cast<Op>(item.Integer())) == std::end(frame))
            return true;
    return false;
}
