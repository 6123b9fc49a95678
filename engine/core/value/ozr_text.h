// Bytes that values share by count: copied on change, with room to append.
#pragma once

#include <atomic>
#include <cstdint>
#include <string_view>

class OzrText {
public:
    // The caller holds one count.
    static OzrText* Create(std::string_view bytes, size_t room = 0);
    static OzrText* Join(std::string_view first, std::string_view second, size_t room = 0);
    // The one text of a single byte: it is always there, and nobody counts it.
    static OzrText* OfByte(char byte);

    void AddRef() { count_.fetch_add(1, std::memory_order_relaxed); }
    void Release() {
        if (count_.fetch_sub(1, std::memory_order_acq_rel) == 1) Free();
    }
    bool IsShared() const { return count_.load(std::memory_order_acquire) != 1; }

    std::string_view View() const { return {Bytes(), size_}; }

    // Every byte is from 1 to 0x7F, so byte and character positions are the same; found out once.
    bool IsAscii() const {
        const uint8_t known = ascii_.load(std::memory_order_relaxed);
        return known == AsciiUnknown ? FindOutAscii() : known == AsciiYes;
    }

    // Appends in place when nobody else holds the text and the room suffices, else to a copy; the count that
    // the caller held on the text moves to the result.
    static OzrText* Append(OzrText* text, std::string_view more);

private:
    enum : uint8_t { AsciiUnknown, AsciiYes, AsciiNo };

    struct OneByte;
    struct AllBytes;

    OzrText(size_t size, size_t capacity) : size_(size), capacity_(capacity) {}
    // Shared by many from the start, so that nobody appends to it.
    constexpr explicit OzrText(bool isAscii)
        : count_(UINT32_MAX), ascii_(isAscii ? AsciiYes : AsciiNo), size_(1), capacity_(1) {}
    bool FindOutAscii() const;
    void Add(std::string_view more); // there is room for it
    void Free();
    char* Bytes() { return reinterpret_cast<char*>(this + 1); }
    const char* Bytes() const { return reinterpret_cast<const char*>(this + 1); }

    std::atomic<uint32_t> count_{1};
    mutable std::atomic<uint8_t> ascii_{AsciiUnknown};
    size_t size_;
    size_t capacity_;
};
