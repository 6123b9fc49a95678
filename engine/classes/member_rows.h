// Short forms for the rows of classes, and what all classes that hold one value have in common.
#pragma once

#include "engine/core/classes/class_rows.h"
#include "engine/core/classes/property_ids.h"

struct ArgumentCount {
    int16_t least = 0, most = 0;
    constexpr ArgumentCount(int exactly) : least(static_cast<int16_t>(exactly)), most(least) {}
    constexpr ArgumentCount(int from, int to)
        : least(static_cast<int16_t>(from)), most(static_cast<int16_t>(to)) {}
};
constexpr int anyNumber = -1;

// A method that leaves its object as it is, and one that may change it.
constexpr OzrMethodEntry Reads(const char* name, int id, const char* returnType, ArgumentCount count = 0,
                               const char* arguments = "", OzrValueMethod valueMethod = nullptr) {
    return {.name = name,
            .id = static_cast<int16_t>(id),
            .returnType = returnType,
            .hasResult = std::string_view(returnType) != "void",
            .minArguments = count.least,
            .maxArguments = count.most,
            .keepsObject = true,
            .arguments = arguments,
            .valueMethod = valueMethod};
}
constexpr OzrMethodEntry Changes(const char* name, int id, const char* returnType, ArgumentCount count = 0,
                                 const char* arguments = "", OzrValueMethod valueMethod = nullptr) {
    OzrMethodEntry row = Reads(name, id, returnType, count, arguments, valueMethod);
    row.keepsObject = false;
    return row;
}
// No binding may call it, and it changes nothing that one reads, or does so by setting properties.
constexpr OzrMethodEntry Acts(const char* name, int id, const char* returnType, ArgumentCount count = 0,
                              const char* arguments = "", OzrValueMethod valueMethod = nullptr) {
    OzrMethodEntry row = Changes(name, id, returnType, count, arguments, valueMethod);
    row.changesAll = false;
    return row;
}

constexpr OzrMethodEntry OtherName(OzrMethodEntry row) {
    row.isOtherName = true;
    return row;
}

constexpr OzrPropertyEntry ReadOnly(const char* name, int id, OzrDataType type) {
    return {.name = name, .id = static_cast<int16_t>(id), .type = type, .flags = PropertyFlag::Readable};
}

inline constexpr OzrConstantEntry offOn[] = {{.name = "$FALSE", .integer = 0},
                                             {.name = "$TRUE", .integer = 1}};
inline constexpr OzrPropertyEntry useChange{
    .name = "UseChange", .id = PropertyId::UseChange, .type = OzrDataType::Boolean, .constants = offOn};
inline constexpr OzrEventEntry changeEvents[] = {
    {.name = "Change", .code = EventCode::Change, .handler = "OnChange"}};

// What `valueOf` answers for a plain value.
inline bool CopyValue(IOzrContext&, const OzrData& value, std::span<const OzrData>, OzrData& result) {
    result = value;
    return true;
}

// The methods of all value classes; they can be bound to data that comes over the net.
inline constexpr OzrClassEntry::Flags valueFlags{.attachable = true, .arrayedChildren = true};

template <class Made>
OzrObject* MakeObject(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name) {
    return new Made(context, itsClass, name);
}
