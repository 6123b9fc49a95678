#include "engine/core/value/ozr_text.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <mutex>
#include <new>
#include <unordered_map>
#include <utility>

namespace {

constexpr bool IsAsciiByte(char c) {
    return static_cast<signed char>(c) > 0;
}

// Eight bytes at a time: others than ASCII have the highest bit, and zero gets it when one is taken away.
bool IsAsciiStretch(const char* bytes, size_t length) {
    uint64_t found = 0;
    for (size_t at = 0; at < length; at += 8) {
        uint64_t word;
        std::memcpy(&word, bytes + at, 8);
        found |= word | (word - 0x0101010101010101);
    }
    return !(found & 0x8080808080808080);
}

size_t CountAscii(std::string_view bytes) {
    constexpr size_t stretch = 64;
    size_t count = 0;
    while (count + stretch <= bytes.size() && IsAsciiStretch(bytes.data() + count, stretch)) count += stretch;
    while (count < bytes.size() && IsAsciiByte(bytes[count])) count++;
    return count;
}

// Lengths and positions are whole numbers of 32 bits.
constexpr size_t mostBytes = INT32_MAX;

} // namespace

OzrText* OzrText::Create(std::string_view bytes, size_t room) {
    const size_t capacity = bytes.size() + room;
    void* memory = ::operator new(sizeof(OzrText) + capacity);
    auto* text = new (memory) OzrText(bytes.size(), capacity);
    std::copy(bytes.begin(), bytes.end(), text->Bytes());
    return text;
}

OzrText* OzrText::Join(std::string_view first, std::string_view second, size_t room) {
    const size_t left = mostBytes - first.size();
    if (second.size() > left) throw std::bad_alloc();
    OzrText* text = Create(first, std::min(left, second.size() + room));
    text->size_.store(static_cast<uint32_t>(first.size() + second.size()), std::memory_order_relaxed);
    std::copy(second.begin(), second.end(), text->Bytes() + first.size());
    return text;
}

struct OzrText::OneByte {
    OzrText text;
    char byte; // where the bytes of every text begin
};

struct OzrText::AllBytes {
    template <size_t... byte>
    static constexpr std::array<OneByte, sizeof...(byte)> Make(std::index_sequence<byte...>) {
        return {OneByte{OzrText(byte > 0 && byte < 0x80), static_cast<char>(byte)}...};
    }
    static constinit std::array<OneByte, 256> texts;
};

constinit std::array<OzrText::OneByte, 256> OzrText::AllBytes::texts = Make(std::make_index_sequence<256>());

OzrText* OzrText::OfByte(char byte) {
    return &AllBytes::texts[static_cast<unsigned char>(byte)].text;
}

OzrText* OzrText::Keep(std::string_view bytes) {
    constexpr size_t longest = 64, most = 16384; // code that is made while it runs may bring ever new ones
    static std::mutex lock;
    static auto& kept = *new std::unordered_map<std::string_view, OzrText*>;
    if (bytes.size() > longest) return nullptr;
    const std::lock_guard guard(lock);
    if (const auto known = kept.find(bytes); known != kept.end()) return known->second;
    if (kept.size() == most) return nullptr;
    OzrText* const text = Create(bytes);
    return kept[text->View(bytes.size())] = text;
}

void OzrText::Free() {
    this->~OzrText();
    ::operator delete(this);
}

bool OzrText::FindOutAscii(size_t length) const {
    const size_t known = ascii_.load(std::memory_order_relaxed) >> 1;
    if (length <= known) return true; // another thread has just found out
    const size_t count = known + CountAscii(View(length).substr(known));
    const bool isAscii = count == length;
    ascii_.store(static_cast<uint32_t>(count << 1) | (isAscii ? 0 : EndsThere), std::memory_order_relaxed);
    return isAscii;
}

bool OzrText::Claim(size_t from, size_t count) {
    if (count > capacity_ - from) return false;
    const auto end = static_cast<uint32_t>(from + count);
    const bool isAlone = count_.load(std::memory_order_acquire) == 1;
    if (isAlone) { // longer values are gone, and what was known of them
        ascii_.store(AsciiWithin(from), std::memory_order_relaxed);
        size_.store(end, std::memory_order_relaxed);
        return true;
    }
    auto size = static_cast<uint32_t>(from);
    return size_.compare_exchange_strong(size, end, std::memory_order_relaxed);
}

// Every value fills at least half of the room of its text, so that no short one keeps much memory.
OzrText* OzrText::Append(OzrText* text, size_t length, std::string_view more) {
    if (text->Claim(length, more.size())) {
        std::copy(more.begin(), more.end(), text->Bytes() + length);
        return text;
    }
    OzrText* const longer = Join(text->View(length), more, length / 2 + 16);
    longer->ascii_.store(text->AsciiWithin(length), std::memory_order_relaxed);
    text->Release(); // last: `more` may be a part of it
    return longer;
}
