// Reads compiled code item by item. Code may come back from a cache file, so every length is checked.
#pragma once

#include "engine/core/value/ozr_data.h"

class CodeReader {
public:
    enum class Result : uint8_t {
        Item,
        End,
        Damaged, // error 101 of the machine: a payload beyond the end, or an address where a value belongs
    };

    explicit CodeReader(std::string_view code, size_t offset = 0) : code_(code), offset_(offset) {}

    // An instruction comes as a value of type Operator; nested code comes whole again, with its last byte.
    Result Next(OzrData& item);

    size_t Offset() const { return offset_; }
    void Seek(size_t offset) { offset_ = offset; }

private:
    Result ReadText(OzrDataType type, OzrData& item);
    template <class T>
    bool Take(T& value);

    std::string_view code_;
    size_t offset_;
};

// Whether a compiled script does anything at all.
bool HasStatements(std::string_view script);
