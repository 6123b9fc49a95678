#include "engine/vm/events/numbers_in_order.h"

#include <algorithm>

namespace {

constexpr size_t longestPart = 512;

} // namespace

std::ptrdiff_t NumbersInOrder::PositionIn(const Part& part, const OzrNode& object) {
    return std::ranges::find(part.objects, &object) - part.objects.begin();
}

double* NumbersInOrder::Find(const OzrNode* object) {
    const auto found = places_.find(object);
    if (found == places_.end()) return nullptr;
    Part& part = *found->second;
    return &part.numbers[static_cast<size_t>(PositionIn(part, *object))];
}

void NumbersInOrder::Append(const OzrNode& object, double number) {
    if (parts_.empty() || parts_.back().objects.size() >= longestPart) parts_.emplace_back();
    const auto last = std::prev(parts_.end());
    Insert(last, std::ssize(last->objects), object, number);
}

void NumbersInOrder::InsertBefore(const OzrNode& known, const OzrNode& object, double number) {
    const auto part = places_.at(&known);
    Insert(part, PositionIn(*part, known), object, number);
}

void NumbersInOrder::InsertAfter(const OzrNode& known, const OzrNode& object, double number) {
    const auto part = places_.at(&known);
    Insert(part, PositionIn(*part, known) + 1, object, number);
}

void NumbersInOrder::Insert(Parts::iterator part, std::ptrdiff_t position, const OzrNode& object,
                            double number) {
    part->objects.insert(part->objects.begin() + position, &object);
    part->numbers.insert(part->numbers.begin() + position, number);
    places_[&object] = part;
    if (part->objects.size() > longestPart) Split(part);
}

void NumbersInOrder::Split(Parts::iterator part) {
    constexpr std::ptrdiff_t half = longestPart / 2;
    const auto next = parts_.emplace(std::next(part));
    next->objects.assign(part->objects.begin() + half, part->objects.end());
    next->numbers.assign(part->numbers.begin() + half, part->numbers.end());
    part->objects.resize(half);
    part->numbers.resize(half);
    for (const OzrNode* each : next->objects) places_[each] = next;
}

void NumbersInOrder::Remove(const OzrNode& object) {
    const auto place = places_.find(&object);
    const auto part = place->second;
    const std::ptrdiff_t position = PositionIn(*part, object);
    places_.erase(place);
    part->objects.erase(part->objects.begin() + position);
    part->numbers.erase(part->numbers.begin() + position);
    if (part->objects.empty()) parts_.erase(part);
}

void NumbersInOrder::AppendTo(std::vector<double>& numbers) const {
    numbers.reserve(numbers.size() + Count());
    for (const Part& part : parts_) numbers.insert(numbers.end(), part.numbers.begin(), part.numbers.end());
}
