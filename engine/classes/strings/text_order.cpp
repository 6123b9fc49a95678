#include "engine/classes/strings/text_order.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <numeric>

namespace {

// Texts are compared seven bytes at a time, with the length in the last byte: how many there are, or one more
// when others follow.
constexpr size_t pieceLength = 7;

uint64_t PieceOf(std::string_view text) {
    uint64_t piece = 0;
    for (size_t i = 0; i < pieceLength; i++)
        piece = piece << 8 | (i < text.size() ? static_cast<unsigned char>(text[i]) : 0);
    return piece << 8 | std::min(text.size(), pieceLength + 1);
}

bool IsLast(uint64_t piece) {
    return (piece & 0xFF) <= pieceLength;
}

} // namespace

void TextOrder::Add(const OzrData& value) {
    if (value.Type() == OzrDataType::String) return Add(value.Text(), value);
    if (value.Type() != OzrDataType::Integer) return Add(value.GetText(), value);
    char digits[12];
    Add({digits, std::to_chars(digits, std::end(digits), value.Integer()).ptr}, value);
}

void TextOrder::Add(std::string_view text, const OzrData& value) {
    const uint64_t piece = PieceOf(text);
    entries_.push_back(
        {piece, static_cast<uint32_t>(entries_.size()), static_cast<uint32_t>(wholes_.size())});
    if (!IsLast(piece))
        wholes_.push_back(value.Type() == OzrDataType::String ? value : OzrData::OfText(text));
}

// Many are distributed by one byte after the other, from the last to the first, each time in the order that
// they already have; that takes a quarter of the time of comparing them.
void TextOrder::SortByPieces(std::span<Entry> entries) {
    constexpr size_t many = 2000;
    if (entries.size() < many) {
        std::sort(entries.begin(), entries.end(),
                  [](const Entry& a, const Entry& b) { return a.piece < b.piece; });
        return;
    }
    Entries others(entries.size());
    std::span<Entry> from = entries, to = others;
    for (int shift = 0; shift < 64; shift += 8) {
        const auto byteOf = [&](const Entry& entry) { return entry.piece >> shift & 0xFF; };
        std::array<uint32_t, 256> places{};
        for (const Entry& entry : from) places[byteOf(entry)]++;
        if (places[byteOf(from[0])] == from.size()) continue; // all have the same
        std::exclusive_scan(places.begin(), places.end(), places.begin(), 0U);
        for (const Entry& entry : from) to[places[byteOf(entry)]++] = entry;
        std::swap(from, to);
    }
    if (from.data() != entries.data()) std::copy(from.begin(), from.end(), entries.begin());
}

// By the first pieces, then those with the same piece by their next ones.
void TextOrder::Sort() {
    struct Part {
        std::span<Entry> entries;
        size_t known; // so many bytes are the same
    };
    std::vector<Part> open{{entries_, 0}};
    while (!open.empty()) {
        const Part part = open.back();
        open.pop_back();
        SortByPieces(part.entries);
        for (auto first = part.entries.begin(); first != part.entries.end();) {
            const auto isOther = [&](const Entry& entry) { return entry.piece != first->piece; };
            const auto end = std::find_if(first + 1, part.entries.end(), isOther);
            const std::span<Entry> same(first, end);
            first = end;
            if (same.size() > 1 && !IsLast(same[0].piece)) {
                const size_t known = part.known + pieceLength;
                for (Entry& entry : same) entry.piece = PieceOf(wholes_[entry.whole].Text().substr(known));
                open.push_back({same, known});
                continue;
            }
            hasEquals_ |= same.size() > 1;
            for (Entry& entry : same) entry.whole = static_cast<uint32_t>(&same[0] - &entries_[0]);
        }
    }
}

std::vector<uint32_t> TextOrder::Find(bool tellsEqualsApart) {
    Sort();
    if (tellsEqualsApart && hasEquals_) return SelectionOrder();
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
        while (next < entries_.size() && entries_[next].whole == first)
            group.push_back(placeOf[entries_[next++].place]);
        std::sort(group.begin(), group.end());
        for (size_t i = 0; i < group.size(); i++) {
            std::swap(itemAt[first + i], itemAt[group[i]]);
            placeOf[itemAt[group[i]]] = group[i];
        }
    }
    return itemAt;
}
