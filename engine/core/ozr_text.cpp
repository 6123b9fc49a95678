#include "engine/core/ozr_text.h"

#include <algorithm>
#include <cstring>
#include <new>

OzrText* OzrText::Create(std::string_view bytes, size_t room) {
    const size_t capacity = bytes.size() + room;
    auto* text = new (::operator new(sizeof(OzrText) + capacity)) OzrText(bytes.size(), capacity);
    std::copy(bytes.begin(), bytes.end(), text->Bytes());
    return text;
}

void OzrText::Free() {
    this->~OzrText();
    ::operator delete(this);
}

bool OzrText::IsAscii() const {
    uint8_t known = ascii_.load(std::memory_order_relaxed);
    if (known == AsciiUnknown) {
        const auto view = View();
        const bool ascii =
            std::all_of(view.begin(), view.end(), [](char c) { return static_cast<uint8_t>(c) < 0x80; });
        known = ascii ? AsciiYes : AsciiNo;
        ascii_.store(known, std::memory_order_relaxed);
    }
    return known == AsciiYes;
}

OzrText* OzrText::Append(OzrText* text, std::string_view more) {
    if (text->IsShared() || text->size_ + more.size() > text->capacity_) {
        // `more` may be a part of the text itself, so the old one is let go last.
        OzrText* longer = Create(text->View(), std::max(more.size(), text->size_ + 16));
        std::memcpy(longer->Bytes() + longer->size_, more.data(), more.size());
        longer->size_ += more.size();
        text->Release();
        return longer;
    }
    std::memmove(text->Bytes() + text->size_, more.data(), more.size());
    text->size_ += more.size();
    text->ascii_.store(AsciiUnknown, std::memory_order_relaxed);
    return text;
}
