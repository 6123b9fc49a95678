// Numbers and texts, as the earlier designer stored them.
#pragma once

#include "designer/base/files/encodings.h"

#include <utility>

// Little-endian. Behind the end there are zeros and empty texts.
class BinaryReader {
public:
    explicit BinaryReader(std::string_view bytes) : rest_(bytes) {}

    bool IsWhole() const { return isWhole_; }

    std::string_view Bytes(uint64_t count) {
        if (count > rest_.size()) isWhole_ = false;
        if (!isWhole_) return {};
        const std::string_view bytes = rest_.substr(0, count);
        rest_.remove_prefix(count);
        return bytes;
    }

    uint32_t Number(size_t size) {
        uint32_t number = 0;
        int shift = 0;
        for (const unsigned char byte : Bytes(size))
            number |= uint32_t{byte} << std::exchange(shift, shift + 8);
        return number;
    }

    QString Text() {
        constexpr uint32_t wideMark = 0xFFFE;
        const uint32_t length = Length();
        if (length != wideMark) return FromNarrow(Bytes(length));
        QString text;
        for (uint32_t left = Length(); left > 0 && isWhole_; left--) text += QChar(Number(2));
        return text;
    }

private:
    uint32_t Length() {
        uint32_t length = Number(1);
        if (length == 0xFF) length = Number(2);
        return length == 0xFFFF ? Number(4) : length;
    }

    std::string_view rest_;
    bool isWhole_ = true;
};
