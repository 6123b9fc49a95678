// Most texts are ASCII in long runs, which mean the same in nearly all encodings.
#pragma once

#include <cstdint>
#include <cstring>
#include <string_view>

namespace plat {

// The bytes of ASCII in a row from the offset.
inline size_t AsciiRun(std::string_view text, size_t offset) {
    size_t end = offset;
    for (uint64_t eight; end + sizeof eight <= text.size(); end += sizeof eight) {
        std::memcpy(&eight, text.data() + end, sizeof eight);
        if (eight & 0x8080808080808080) break;
    }
    while (end < text.size() && static_cast<unsigned char>(text[end]) < 0x80) ++end;
    return end - offset;
}

} // namespace plat
