// Numbers in byte buffers, lowest byte first.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

template <class Number>
Number ReadLittle(std::string_view bytes, size_t offset) {
    Number number = 0;
    for (size_t i = 0; i < sizeof(Number); ++i)
        number |=
            static_cast<Number>(static_cast<Number>(static_cast<uint8_t>(bytes[offset + i])) << (8 * i));
    return number;
}

template <class Number>
void WriteLittle(std::string& bytes, size_t offset, Number number) {
    for (size_t i = 0; i < sizeof(Number); ++i) bytes[offset + i] = static_cast<char>(number >> (8 * i));
}

template <class Number>
void AppendLittle(std::string& bytes, Number number) {
    bytes.resize(bytes.size() + sizeof(Number));
    WriteLittle(bytes, bytes.size() - sizeof(Number), number);
}
