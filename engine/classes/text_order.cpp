#include "engine/classes/text_order.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <numeric>

void TextOrder::Add(const OzrData& value) {
    if (value.Type() == OzrDataType::String) return Add(value.Text(), value);
    if (value.Type() != OzrDataType::Integer) return Add(value.GetText(), value);
    char digits[12];
    Add({digits, std::to_chars(digits, std::end(digits), value.Integer()).ptr}, value);
}

void TextOrder::Add(std::string_view text, const OzrData& value) {
    uint64_t beginning = 0;
    for (size_t i = 0; i < Beginning; i++)
        beginning = beginning << 8 | (i < text.size() ? static_cast<unsigned char>(text[i]) : 0);
    const size_t length = std::min(text.size(), Beginning + 1);
    entries_.push_back({beginning << 8 | length, static_cast<uint32_t>(entries_.size()),
                        static_cast<uint32_t>(wholes_.size())});
    if (length > Beginning)
        wholes_.push_back(value.Type() == OzrDataType::String ? value : OzrData::OfText(text));
}

bool TextOrder::IsLess(const Entry& a, const Entry& b) const {
    if (a.beginning != b.beginning) return a.beginning < b.beginning;
    return a.IsLong() && wholes_[a.whole].Text() < wholes_[b.whole].Text();
}

// Many are distributed by one byte after the other, from the last to the first, each time in the order that
// they already have; that takes a quarter of the time of comparing them.
void TextOrder::SortByBeginnings() {
    constexpr size_t many = 2000;
    if (entries_.size() < many) {
        std::sort(entries_.begin(), entries_.end(),
                  [](const Entry& a, const Entry& b) { return a.beginning < b.beginning; });
        return;
    }
    Entries distributed(entries_.size());
    for (int shift = 0; shift < 64; shift += 8) {
        const auto byteOf = [&](const Entry& entry) { return entry.beginning >> shift & 0xFF; };
        std::array<uint32_t, 256> ends{};
        for (const Entry& entry : entries_) ends[byteOf(entry)]++;
        if (ends[byteOf(entries_[0])] == entries_.size()) continue; // all have the same
        std::exclusive_scan(ends.begin(), ends.end(), ends.begin(), 0U);
        for (const Entry& entry : entries_) distributed[ends[byteOf(entry)]++] = entry;
        entries_.swap(distributed);
    }
}

void TextOrder::SortLongTexts() {
    for (auto first = entries_.begin(); first != entries_.end();) {
        const auto isOther = [&](const Entry& entry) { return entry.beginning != first->beginning; };
        const auto end = std::find_if(first + 1, entries_.end(), isOther);
        if (first->IsLong())
            std::sort(first, end, [this](const Entry& a, const Entry& b) { return IsLess(a, b); });
        first = end;
    }
}

bool TextOrder::HasEquals() const {
    const auto areEqual = [this](const Entry& a, const Entry& b) { return !IsLess(a, b); };
    return std::adjacent_find(entries_.begin(), entries_.end(), areEqual) != entries_.end();
}

std::vector<uint32_t> TextOrder::Find(bool tellsEqualsApart) {
    SortByBeginnings();
    SortLongTexts();
    if (tellsEqualsApart && HasEquals()) return SelectionOrder();
    std::vector<uint32_t> order(entries_.size());
    std::transform(entries_.begin(), entries_.end(), order.begin(),
                   [](const Entry& each) { return each.place; });
    return order;
}

// At each place the first of the smallest ones from there on changes places with what stands there. Equal
// ones are never moved by each other, so the places of each group are known when its turn comes.
std::vector<uint32_t> TextOrder::SelectionOrder() const {
    std::vector<uint32_t> itemAt(entries_.size()), placeOf(entries_.size()), group;
    std::iota(itemAt.begin(), itemAt.end(), 0);
    std::iota(placeOf.begin(), placeOf.end(), 0);
    for (size_t next = 0; next < entries_.size();) {
        const size_t first = next;
        group.clear();
        do group.push_back(placeOf[entries_[next++].place]);
        while (next < entries_.size() && !IsLess(entries_[next - 1], entries_[next]));
        std::sort(group.begin(), group.end());
        for (size_t i = 0; i < group.size(); i++) {
            std::swap(itemAt[first + i], itemAt[group[i]]);
            placeOf[itemAt[group[i]]] = group[i];
        }
    }
    return itemAt;
}
