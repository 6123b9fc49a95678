// Numbers and texts, as the earlier designer's files and the clipboard's records hold them.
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

    // The bytes of a text, whatever their encoding. A wide text counts as damage.
    std::string_view TextBytes() {
        const std::optional<uint32_t> length = Length();
        isWhole_ &= length.has_value();
        return Bytes(length.value_or(0));
    }

    // In code page 932, or wide.
    QString Text() {
        if (const std::optional<uint32_t> length = Length()) return FromNarrow(Bytes(*length));
        QString text;
        for (uint32_t left = Length().value_or(0); left > 0 && isWhole_; left--) text += QChar(Number(2));
        return text;
    }

    // A length stands in one byte. These say that it follows in two, in four, and that the text is wide.
    static constexpr uint32_t longText = 0xFF, longerText = 0xFFFF, wideText = 0xFFFE;

private:
    std::optional<uint32_t> Length() {
        uint32_t length = Number(1);
        if (length == longText) length = Number(2);
        if (length == wideText) return {};
        return length == longerText ? Number(4) : length;
    }

    std::string_view rest_;
    bool isWhole_ = true;
};
