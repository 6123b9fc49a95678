#include "engine/classes/arrays/named_elements.h"

#include <algorithm>
#include <bit>
#include <functional>
#include <numeric>
#include <utility>

namespace {

constexpr size_t fewNames = 8, firstRoom = 4;

// Most keys are constants of the script, whose bytes the entry shares.
bool IsSame(std::string_view name, std::string_view other) {
    return name.size() == other.size() && (name.data() == other.data() || name == other);
}

} // namespace

size_t NamedElements::SlotOf(std::string_view name) const {
    const size_t mask = slots_.size() - 1;
    size_t slot = std::hash<std::string_view>()(name) & mask;
    while (slots_[slot] != free && !IsSame(entries_[slots_[slot]].name.Text(), name))
        slot = (slot + 1) & mask;
    return slot;
}

size_t NamedElements::PositionOf(std::string_view name) const {
    if (!slots_.empty()) {
        const uint32_t position = slots_[SlotOf(name)];
        return position == free ? nowhere : position;
    }
    for (size_t i = 0; i < entries_.size(); i++)
        if (IsSame(entries_[i].name.Text(), name)) return i;
    return nowhere;
}

ArrayElement* NamedElements::Find(std::string_view name) {
    const size_t position = PositionOf(name);
    return position == nowhere ? nullptr : &entries_[position].element;
}

ArrayElement& NamedElements::Make(std::string_view name, const OzrData* value) {
    const size_t position = PositionOf(name);
    if (position != nowhere) return entries_[position].element;
    order_.clear();
    if (entries_.empty()) entries_.reserve(firstRoom); // most maps have some names, and get them one by one
    entries_.push_back({value ? *value : OzrData::OfText(name), {}});
    const size_t count = entries_.size();
    if (count > fewNames && count * 2 > slots_.size())
        FillSlots(count * 4);
    else if (!slots_.empty())
        slots_[SlotOf(name)] = static_cast<uint32_t>(count - 1);
    return entries_.back().element;
}

void NamedElements::FillSlots(size_t count) {
    slots_.assign(std::bit_ceil(count), free);
    for (size_t i = 0; i < entries_.size(); i++)
        slots_[SlotOf(entries_[i].name.Text())] = static_cast<uint32_t>(i);
}

// Those behind it that were kept from its place move up.
void NamedElements::FreeSlot(size_t slot) {
    const size_t mask = slots_.size() - 1;
    for (size_t next = (slot + 1) & mask; slots_[next] != free; next = (next + 1) & mask) {
        const size_t wanted = std::hash<std::string_view>()(entries_[slots_[next]].name.Text()) & mask;
        if (((next - wanted) & mask) < ((next - slot) & mask)) continue;
        slots_[slot] = slots_[next];
        slot = next;
    }
    slots_[slot] = free;
}

void NamedElements::Erase(std::string_view name) {
    const size_t position = PositionOf(name);
    if (position == nowhere) return;
    order_.clear();
    Entry& last = entries_.back();
    if (!slots_.empty()) {
        FreeSlot(SlotOf(name));
        if (position + 1 < entries_.size())
            slots_[SlotOf(last.name.Text())] = static_cast<uint32_t>(position);
    }
    const Entry gone = std::exchange(entries_[position], std::move(last)); // its value may lead back here
    entries_.pop_back();
}

std::vector<OzrData> NamedElements::Names() const {
    if (order_.size() != entries_.size()) {
        order_.resize(entries_.size());
        std::iota(order_.begin(), order_.end(), 0U);
        std::ranges::sort(order_, {}, [&](uint32_t each) { return entries_[each].name.Text(); });
    }
    std::vector<OzrData> names;
    names.reserve(order_.size());
    for (const uint32_t each : order_) names.push_back(entries_[each].name);
    return names;
}
