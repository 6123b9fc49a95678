#include "engine/archive/blowfish_cipher.h"

#include "engine/archive/little_endian.h"

#include <utility>

void BlowfishCipher::SetKey(std::string_view key) {
    subkeys_ = initialSubkeys;
    boxes_ = initialBoxes;
    size_t at = 0;
    for (uint32_t& subkey : subkeys_) {
        uint32_t word = 0;
        for (int i = 0; i < 4; ++i, at = (at + 1) % key.size())
            word = word << 8 | static_cast<uint8_t>(key[at]);
        subkey ^= word;
    }
    uint32_t left = 0, right = 0;
    auto fill = [&](auto& table) {
        for (size_t i = 0; i < table.size(); i += 2) {
            EncryptBlock(left, right);
            table[i] = left;
            table[i + 1] = right;
        }
    };
    fill(subkeys_);
    for (auto& box : boxes_) fill(box);
}

uint32_t BlowfishCipher::Mix(uint32_t half) const {
    return ((boxes_[0][half >> 24] + boxes_[1][half >> 16 & 0xFF]) ^ boxes_[2][half >> 8 & 0xFF]) +
           boxes_[3][half & 0xFF];
}

void BlowfishCipher::EncryptBlock(uint32_t& left, uint32_t& right) const {
    for (size_t round = 0; round < 16; ++round) {
        left ^= subkeys_[round];
        right ^= Mix(left);
        std::swap(left, right);
    }
    std::swap(left, right);
    right ^= subkeys_[16];
    left ^= subkeys_[17];
}

void BlowfishCipher::DecryptBlock(uint32_t& left, uint32_t& right) const {
    for (size_t round = 17; round > 1; --round) {
        left ^= subkeys_[round];
        right ^= Mix(left);
        std::swap(left, right);
    }
    std::swap(left, right);
    right ^= subkeys_[1];
    left ^= subkeys_[0];
}

template <void (BlowfishCipher::*Step)(uint32_t&, uint32_t&) const>
std::string BlowfishCipher::EachBlock(std::string_view data) const {
    std::string out(data);
    out.resize(PaddedLength(data.size()));
    for (size_t at = 0; at < out.size(); at += 8) {
        auto left = ReadLittle<uint32_t>(out, at);
        auto right = ReadLittle<uint32_t>(out, at + 4);
        (this->*Step)(left, right);
        WriteLittle(out, at, left);
        WriteLittle(out, at + 4, right);
    }
    return out;
}

std::string BlowfishCipher::EncryptBuffer(std::string_view data) const {
    return EachBlock<&BlowfishCipher::EncryptBlock>(data);
}

std::string BlowfishCipher::DecryptBuffer(std::string_view data) const {
    return EachBlock<&BlowfishCipher::DecryptBlock>(data);
}
