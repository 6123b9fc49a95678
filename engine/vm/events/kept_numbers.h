// The numbers that bindings read from all elements of an array, or from one member of all: SUM and its like
// read them once, and then they follow each change.
#pragma once

#include "engine/vm/events/numbers_in_order.h"
#include "engine/vm/events/reader_places.h"

#include <optional>

class KeptNumbers {
public:
    // Null for arguments whose numbers are not kept: single values, arrays inside of arrays, other
    // properties.
    static const OzrObject* ArrayOf(const OzrData& argument);

    KeptNumbers(const OzrObject& array, ReaderPlace::Ref place) : array_(array), place_(std::move(place)) {}

    // A few changes are as quickly followed by reading all anew.
    bool IsWorthwhile() const { return changes_ >= 4; }
    // Unless they are known. False: there are few, or other values than plain numbers.
    bool Read();
    void Follow(const OzrObject& item); // it may have another value
    void Add(const OzrObject& element);
    void Remove(const OzrObject& deleted); // an element or item
    bool HasReaders() const { return !place_->readers.empty(); }
    bool EndsWith(const OzrObject& deleted) const { return array_.IsBelow(deleted); }

    size_t Count() const { return numbers_.Count(); }
    void AppendTo(std::vector<double>& numbers) const { numbers_.AppendTo(numbers); } // in the items' order
    std::optional<double> WholeSum() const; // while it is exact whatever comes first

private:
    bool IsItem(const OzrObject& object) const;
    const OzrObject* ItemOf(const OzrObject& element) const; // null: it is none of this array
    std::optional<double> NumberOf(const OzrObject& item);
    void CountIn(double number, int sign);

    const OzrObject& array_;       // or the member
    const ReaderPlace::Ref place_; // for as long as it is known, every write to the items is told of
    NumbersInOrder numbers_;
    int changes_ = 0;      // that it has heard of
    int64_t wholeSum_ = 0; // of those that are counted so
    int64_t others_ = 0;   // that are not whole or too large
    bool isPlain_ = true, isRead_ = false;
};
