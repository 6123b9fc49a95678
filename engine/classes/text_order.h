// Puts values in the order of the bytes of their texts, the way scripts see arrays sorted.
#pragma once

#include "engine/core/ozr_data.h"

#include <vector>

class TextOrder {
public:
    explicit TextOrder(size_t count) { entries_.reserve(count); }

    void Add(const OzrData& value); // not a reference

    // Which of the values stands where in the end. Scripts see the order of equal texts that a selection sort
    // leaves, unless such values cannot be told apart.
    std::vector<uint32_t> Find(bool tellsEqualsApart);

private:
    // The first bytes and the length, up to one more, as a number that orders like the texts: longer ones
    // alone have to be compared.
    static constexpr size_t Beginning = 7;
    struct Entry {
        uint64_t beginning;
        uint32_t place;
        uint32_t whole; // of a longer text
        bool IsLong() const { return (beginning & 0xFF) > Beginning; }
    };
    using Entries = std::vector<Entry>;

    void Add(std::string_view text, const OzrData& value);
    void SortByBeginnings();
    void SortLongTexts();
    bool HasEquals() const;
    bool IsLess(const Entry& a, const Entry& b) const;
    std::vector<uint32_t> SelectionOrder() const;

    Entries entries_;
    std::vector<OzrData> wholes_;
};
