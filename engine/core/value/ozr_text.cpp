#include "engine/core/value/ozr_text.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <new>
#include <utility>

namespace {

bool HasOnlyAscii(std::string_view bytes) {
    bool hasOther = false; // one pass without branches is faster than an early end
    for (const char c : bytes) hasOther |= static_cast<signed char>(c) <= 0;
    return !hasOther;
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
    text->Add(second);
    return text;
}

void OzrText::Add(std::string_view more) {
    std::copy(more.begin(), more.end(), Bytes() + size_);
    size_ += more.size();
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

void OzrText::Free() {
    this->~OzrText();
    ::operator delete(this);
}

bool OzrText::FindOutAscii() const {
    const bool isAscii = HasOnlyAscii(View());
    ascii_.store(isAscii ? AsciiYes : AsciiNo, std::memory_order_relaxed);
    return isAscii;
}

OzrText* OzrText::Append(OzrText* text, std::string_view more) {
    OzrText* result = text;
    if (text->IsShared() || text->size_ + more.size() > text->capacity_)
        result = Join(text->View(), more, text->size_ + 16);
    else
        text->Add(more);

    // What is known stays known: scripts ask for the length of texts that grow.
    uint8_t known = text->ascii_.load(std::memory_order_relaxed);
    if (known == AsciiYes && !HasOnlyAscii(more)) known = AsciiNo;
    result->ascii_.store(known, std::memory_order_relaxed);
    if (result != text) text->Release(); // last: `more` may be a part of it
    return result;
}
