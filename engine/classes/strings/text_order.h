// Puts values in the order of the bytes of their texts, the way scripts see arrays sorted.
#pragma once

#include "engine/core/value/ozr_data.h"

#include <span>
#include <vector>

class TextOrder {
public:
    explicit TextOrder(size_t count) { entries_.reserve(count); }

    void Add(const OzrData& value); // not a reference

    // Which of the values stands where in the end. Scripts see the order of equal texts that a selection sort
    // leaves, unless such values cannot be told apart.
    std::vector<uint32_t> Find(bool tellsEqualsApart);

private:
    struct Entry {
        uint64_t piece; // of the text, as a number that orders like it
        uint32_t place;
        uint32_t whole; // a text of more than one piece; once sorted, the first one with the same text
    };
    using Entries = std::vector<Entry>;

    void Add(std::string_view text, const OzrData& value);
    void Sort();
    static void SortByPieces(std::span<Entry> entries);
    std::vector<uint32_t> SelectionOrder() const;

    Entries entries_;
    std::vector<OzrData> wholes_;
    bool hasEquals_ = false;
};
