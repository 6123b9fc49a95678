// Bytes that values share by count. Each value knows how many of them are its own; who ends where the bytes
// end may write more behind them, and the others see nothing of it.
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
    // The one text of some bytes that stand in code. It stays for good, and nobody counts it either. Null: it
    // is too long, or there are too many.
    static OzrText* Keep(std::string_view bytes);

    void AddRef() { count_.fetch_add(1, std::memory_order_relaxed); }
    void Release() {
        if (count_.fetch_sub(1, std::memory_order_acq_rel) == 1) Free();
    }

    std::string_view View(size_t length) const { return {Bytes(), length}; }

    // Every one of the first bytes is from 1 to 0x7F, so byte and character positions are the same. Each byte
    // is looked at once, also while the text grows.
    bool IsAscii(size_t length) const {
        const uint32_t known = ascii_.load(std::memory_order_relaxed);
        return length <= known >> 1 || (!(known & EndsThere) && FindOutAscii(length));
    }

    // Appends to the first bytes: in place when the text ends there and has room, else to a copy with room
    // for more. The count that the caller held on the text moves to the result.
    static OzrText* Append(OzrText* text, size_t length, std::string_view more);

private:
    static constexpr uint32_t EndsThere = 1;

    struct OneByte;
    struct AllBytes;

    OzrText(size_t size, size_t capacity)
        : size_(static_cast<uint32_t>(size)), capacity_(static_cast<uint32_t>(capacity)) {}
    // Its value does not count it, so nobody appends to it.
    constexpr explicit OzrText(bool isAscii) : ascii_(isAscii ? 1 << 1 : EndsThere), size_(1), capacity_(1) {}
    bool FindOutAscii(size_t length) const;
    uint32_t AsciiWithin(size_t length) const { // what is known of the first bytes
        const uint32_t known = ascii_.load(std::memory_order_relaxed);
        return known >> 1 < length ? known : static_cast<uint32_t>(length << 1);
    }
    bool Claim(size_t from, size_t count); // the room behind the first bytes, for the caller alone
    void Free();
    char* Bytes() { return reinterpret_cast<char*>(this + 1); }
    const char* Bytes() const { return reinterpret_cast<const char*>(this + 1); }

    std::atomic<uint32_t> count_{1};
    mutable std::atomic<uint32_t> ascii_{
        0};                      // so many from the start, times 2, and whether another byte follows
    std::atomic<uint32_t> size_; // of the longest value
    const uint32_t capacity_;
};
