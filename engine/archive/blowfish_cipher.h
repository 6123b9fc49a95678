// The Blowfish block cipher over whole buffers: 8-byte blocks, each by itself, halves little-endian.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

class BlowfishCipher {
public:
    // The key must not be empty; its first 72 bytes count.
    explicit BlowfishCipher(std::string_view key) { SetKey(key); }

    void SetKey(std::string_view key);

    void EncryptBlock(uint32_t& left, uint32_t& right) const;
    void DecryptBlock(uint32_t& left, uint32_t& right) const;

    static constexpr size_t PaddedLength(size_t length) { return (length + 7) / 8 * 8; }

    // A last partial block is completed with zero bytes.
    std::string EncryptBuffer(std::string_view data) const;
    std::string DecryptBuffer(std::string_view data) const;

private:
    static const std::array<uint32_t, 18> initialSubkeys;
    static const std::array<std::array<uint32_t, 256>, 4> initialBoxes;

    uint32_t Mix(uint32_t half) const;
    template <void (BlowfishCipher::*Step)(uint32_t&, uint32_t&) const>
    std::string EachBlock(std::string_view data) const;

    std::array<uint32_t, 18> subkeys_;
    std::array<std::array<uint32_t, 256>, 4> boxes_;
};
