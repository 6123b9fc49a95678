// The elements of an Array whose keys are texts: found by their hash, gone through in the order of their
// bytes.
#pragma once

#include "engine/classes/arrays/array_element.h"
#include "engine/core/object/object_memory.h"

#include <cstdint>
#include <vector>

class NamedElements {
public:
    static void* operator new(size_t size) { return ObjectMemory::Take(size); }
    static void operator delete(void* memory, size_t size) { ObjectMemory::Give(memory, size); }

    size_t Count() const { return entries_.size(); }
    ArrayElement* Find(std::string_view name);
    // A hole when it was not there. It shares the bytes of the name's own value, where there is one.
    ArrayElement& Make(std::string_view name, const OzrData* value);
    void Erase(std::string_view name);
    std::vector<OzrData> Names() const; // sorted

    template <class Visit>
    void ForEach(const Visit& visit) { // in no particular order
        for (Entry& entry : entries_) visit(entry.element);
    }

private:
    struct Entry {
        OzrData name;
        ArrayElement element;
    };
    static constexpr size_t nowhere = SIZE_MAX;

    size_t PositionOf(std::string_view name) const;
    size_t
    SlotOf(std::string_view name) const; // the one that leads to it, or the free one where it would stand
    void FillSlots(size_t count);
    void FreeSlot(size_t slot);

    std::vector<Entry, ObjectMemory::Allocator<Entry>> entries_;
    // Positions in the list, by hash; `free` is none. A power of two, at most half used; empty while the
    // names are few.
    static constexpr uint32_t free = UINT32_MAX;
    std::vector<uint32_t> slots_;
    mutable std::vector<uint32_t> order_; // of the last walk, while the names are the same
};
