// The numbers that bindings read from all elements of an array, or from one member of all: SUM and its like
// read them once, and then they follow each change.
#pragma once

#include "engine/vm/events/reader_places.h"

#include <optional>
#include <span>

class KeptNumbers {
public:
    // Null for arguments whose numbers are not kept: single values, arrays inside of arrays, other
    // properties.
    static const OzrObject* ArrayOf(const OzrData& argument);

    KeptNumbers(const OzrObject& array, ReaderPlace::Ref place) : array_(array), place_(std::move(place)) {}

    // Lists that lose or insert an item each time are as quickly read anew.
    bool IsWorthwhile() const { return changes_ >= 4; }
    // Takes in what stands behind the last known item. False: there are few, or other values than plain
    // numbers.
    bool ReadOn();
    void Follow(const OzrObject& item); // it may have another value
    bool HasReaders() const { return !place_->readers.empty(); }
    bool MayLose(const OzrObject& deleted) const;

    std::span<const double> Values() const { return values_; } // in the order of the items
    std::optional<double> WholeSum() const;                    // while it is exact whatever comes first

private:
    bool IsItem(const OzrObject& object) const;
    void Take(const OzrData& number, double& value); // in place of the former value

    const OzrObject& array_;       // or the member
    const ReaderPlace::Ref place_; // for as long as it is known, every write to the items is told of
    std::vector<double> values_;
    std::unordered_map<const OzrObject*, size_t> positions_;
    const OzrNode* last_ = nullptr;
    int changes_ = 0; // that it has heard of
    int64_t wholeSum_ = 0;
    int64_t others_ = 0; // that are not whole or too large
    bool isPlain_ = true;
};
