// What an Array holds under its keys. Keys are texts; those that are written like whole numbers from 0 on are
// also indexes.
#pragma once

#include "engine/classes/arrays/element_row.h"
#include "engine/classes/arrays/named_elements.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

struct ArrayKey {
    ArrayKey(int32_t at) : index(at) {}
    ArrayKey(std::string_view text);
    explicit ArrayKey(const OzrData& text) : ArrayKey(text.Text()) { value = &text; }
    bool IsIndex() const { return index >= 0; }

    int32_t index = -1;
    std::string_view name;          // of other keys
    const OzrData* value = nullptr; // the name as one, if it lies in one
};

// The number whose text follows among those below the limit: 0, 1, 10, 100, 101, ... 11, 110; 0 at the end.
int32_t NextByText(int32_t number, int32_t limit);

class ArrayElements {
public:
    using Element = ArrayElement;

    ArrayElements() = default;
    ArrayElements(const ArrayElements& source); // with values of its own

    int32_t Length() const { return length_; }
    size_t CountIndexes() const;
    bool HasOnlyRow() const; // all indexes below the length, and no names
    size_t CountNames() const { return named_ ? named_->Count() : 0; }
    Element* Find(const ArrayKey& key);
    const Element* Find(const ArrayKey& key) const { return const_cast<ArrayElements*>(this)->Find(key); }
    // One that is not there yet holds null.
    Element& Make(const ArrayKey& key) {
        const auto position = static_cast<size_t>(key.index); // of a name: behind all
        if (position >= row_.size() || row_[position].IsHole()) return MakeAnywhere(key);
        if (reached_) NoteReached(key.index);
        return row_[position];
    }
    // Where the value of an element in the row lies; null when there is none.
    OzrData* PlaceOf(int32_t index) {
        if (static_cast<size_t>(index) >= row_.size()) return nullptr;
        OzrData* const plain = reached_ ? nullptr : row_[index].PlainPlace();
        return plain ? plain : SeekPlace(index);
    }
    OzrData* SeekPlace(const ArrayKey& key);
    void Resize(int32_t length); // of an empty array

    // Later indexes move up, and what holds null there is no element any more.
    void Erase(const ArrayKey& key);
    void Clear();
    void DropElements(); // the length stays

    template <class Visit>
    void ForEachIndex(const Visit& visit) const { // with the index and its element, until it answers false
        for (size_t i = 0; i < row_.size(); i++)
            if (!row_[i].IsHole() && !visit(static_cast<int32_t>(i), row_[i])) return;
        for (const auto& [index, element] : far_)
            if (!visit(index, element)) return;
    }
    std::vector<OzrData> Keys() const; // in the order of their bytes
    void Reverse();
    // The elements with an index, sorted by their texts; null ones go. `resolve` makes plain values of
    // references; when it fails, everything stays as it was.
    bool Sort(const std::function<bool(OzrData& value)>& resolve);

private:
    Element& MakeAnywhere(const ArrayKey& key);
    void NoteReached(int32_t index);
    void DropNullsInRow(int32_t from);
    void DropNullsBehind(int32_t erased);
    std::vector<Element> TakeLiving(std::vector<int32_t>* indexes = nullptr);

    int32_t length_ = 0;
    ElementRow row_;                 // from 0 on, with few holes
    std::map<int32_t, Element> far_; // behind the row
    std::unique_ptr<NamedElements> named_;
    // The places in the row that can hold null, once Erase has looked at all of them; else it looks anew.
    std::unique_ptr<std::vector<int32_t>> reached_;
};
