#include "engine/classes/array_elements.h"

#include "engine/core/ozr_exception.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <numeric>

ArrayKey::ArrayKey(std::string_view text) : name(text) {
    int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    const bool isWritten = error == std::errc() && end == text.data() + text.size() && text[0] != '-';
    // The highest number has no length behind it.
    if (isWritten && (text[0] != '0' || text.size() == 1) && number < INT32_MAX) index = number;
}

// Undefined itself stands for a hole, so that value needs a box.
void ArrayElements::Element::Store(OzrData value) {
    if (IsBoxed())
        data_.HandleTarget() = std::move(value);
    else if (value.IsUndefined())
        data_.SetHandle(&value);
    else
        data_ = std::move(value);
}

const OzrData& ArrayElements::Element::Reference() {
    if (!IsBoxed()) {
        OzrData box;
        box.SetHandle(&data_);
        data_ = std::move(box);
    }
    return data_;
}

ArrayElements::ArrayElements(const ArrayElements& source)
    : length_(source.length_), row_(source.row_), far_(source.far_), named_(source.named_) {
    const auto unbox = [](Element& element) {
        if (element.IsBoxed()) element.data_.SetHandle(&OzrData(element.data_).HandleTarget());
    };
    for (Element& element : row_) unbox(element);
    for (auto& [index, element] : far_) unbox(element);
    for (auto& [name, element] : named_) unbox(element);
}

ArrayElements::Element* ArrayElements::Find(const ArrayKey& key) {
    if (!key.IsIndex()) {
        const auto found = named_.find(key.name);
        return found == named_.end() ? nullptr : &found->second;
    }
    if (static_cast<size_t>(key.index) < row_.size())
        return row_[key.index].IsHole() ? nullptr : &row_[key.index];
    const auto found = far_.find(key.index);
    return found == far_.end() ? nullptr : &found->second;
}

ArrayElements::Element& ArrayElements::Make(const ArrayKey& key) {
    const auto fill = [](Element& element) -> Element& {
        if (element.IsHole()) element.data_.SetNull();
        return element;
    };
    if (!key.IsIndex()) {
        const auto found = named_.lower_bound(key.name);
        if (found != named_.end() && found->first == key.name) return found->second;
        return fill(named_.emplace_hint(found, key.name, Element())->second);
    }
    length_ = std::max(length_, key.index + 1);
    const auto position = static_cast<size_t>(key.index);
    constexpr size_t allowedGap = 16, firstRoom = 4;
    if (position >= row_.size()) {
        if (position > row_.size() + row_.size() / 2 + allowedGap) return fill(far_[key.index]);
        if (row_.empty()) row_.reserve(firstRoom); // most lists are short, and grow one by one
        row_.resize(position + 1);
        while (!far_.empty() && static_cast<size_t>(far_.begin()->first) <= position) {
            row_[far_.begin()->first] = std::move(far_.begin()->second);
            far_.erase(far_.begin());
        }
    }
    return fill(row_[position]);
}

void ArrayElements::Resize(int32_t length) {
    constexpr int32_t most = 1 << 26; // beyond it memory ends, and nothing would tell
    if (length > most) throw OzrException("memory error", {}, 0, "OZR", 34);
    row_.resize(static_cast<size_t>(length));
    for (Element& element : row_) element.data_.SetNull();
    length_ = length;
}

size_t ArrayElements::CountIndexes() const {
    const auto isThere = [](const Element& element) { return !element.IsHole(); };
    return static_cast<size_t>(std::count_if(row_.begin(), row_.end(), isThere)) + far_.size();
}

void ArrayElements::Erase(const ArrayKey& key) {
    if (!Find(key)) return;
    if (!key.IsIndex()) {
        named_.erase(named_.find(key.name));
        return;
    }
    const auto dropNull = [](Element& element) {
        if (element.Value().IsNull()) element = {};
    };
    if (static_cast<size_t>(key.index) < row_.size()) {
        row_.erase(row_.begin() + key.index);
        std::for_each(row_.begin() + key.index, row_.end(), dropNull);
    }
    std::map<int32_t, Element> moved;
    for (auto& [index, element] : far_) {
        if (index == key.index || (index > key.index && element.Value().IsNull())) continue;
        moved.emplace_hint(moved.end(), index > key.index ? index - 1 : index, std::move(element));
    }
    far_ = std::move(moved);
    length_--;
}

void ArrayElements::Clear() {
    DropElements();
    length_ = 0;
}

// What the elements hold may lead back here while it goes.
void ArrayElements::DropElements() {
    const auto row = std::move(row_);
    const auto far = std::move(far_);
    const auto named = std::move(named_);
    row_.clear();
    far_.clear();
    named_.clear();
}

void ArrayElements::ForEachIndex(const std::function<void(int32_t, const Element&)>& visit) const {
    for (size_t i = 0; i < row_.size(); i++)
        if (!row_[i].IsHole()) visit(static_cast<int32_t>(i), row_[i]);
    for (const auto& [index, element] : far_) visit(index, element);
}

void ArrayElements::ForEachName(const std::function<void(const std::string&, const Element&)>& visit) const {
    for (const auto& [name, element] : named_) visit(name, element);
}

std::vector<std::string> ArrayElements::Keys() const {
    std::vector<std::string> keys;
    ForEachIndex([&](int32_t index, const Element&) { keys.push_back(std::to_string(index)); });
    std::sort(keys.begin(), keys.end());
    const auto indexes = static_cast<std::ptrdiff_t>(keys.size());
    ForEachName([&](const std::string& name, const Element&) { keys.push_back(name); });
    std::inplace_merge(keys.begin(), keys.begin() + indexes, keys.end());
    return keys;
}

// All elements with an index that hold something, in their order; the array has none afterwards.
std::vector<ArrayElements::Element> ArrayElements::TakeLiving(std::vector<int32_t>* indexes) {
    std::vector<Element> living;
    ForEachIndex([&](int32_t index, const Element& element) {
        if (element.Value().IsNull()) return;
        living.push_back(element);
        if (indexes) indexes->push_back(index);
    });
    row_.clear();
    far_.clear();
    return living;
}

void ArrayElements::Reverse() {
    std::vector<int32_t> indexes;
    std::vector<Element> living = TakeLiving(&indexes);
    for (size_t i = living.size(); i-- > 0;) Make(length_ - 1 - indexes[i]) = std::move(living[i]);
}

namespace {

// Texts by their place in an array, in the order of their bytes.
class SortedTexts {
public:
    void Add(const OzrData& value) {
        OzrData text = value;
        if (value.Type() == OzrDataType::String) return Add(value.Text(), text);
        const std::string written = value.GetText();
        if (written.size() > Beginning) text.SetString(written);
        Add(written, text);
    }
    void Sort() {
        std::sort(entries_.begin(), entries_.end(),
                  [this](const Entry& a, const Entry& b) { return IsLess(a, b); });
    }
    size_t Count() const { return entries_.size(); }
    uint32_t PlaceOf(size_t rank) const { return entries_[rank].place; }
    bool IsGreaterThanBefore(size_t rank) const { return IsLess(entries_[rank - 1], entries_[rank]); }

private:
    // The first bytes and the length, up to one more, as a number that orders like the texts: longer ones
    // alone have to be compared.
    static constexpr size_t Beginning = 7;
    struct Entry {
        uint64_t beginning;
        uint32_t place;
    };

    void Add(std::string_view text, OzrData& whole) {
        uint64_t beginning = 0;
        for (size_t i = 0; i < Beginning; i++)
            beginning = beginning << 8 | (i < text.size() ? static_cast<unsigned char>(text[i]) : 0);
        const size_t length = std::min(text.size(), Beginning + 1);
        entries_.push_back({beginning << 8 | length, static_cast<uint32_t>(entries_.size())});
        wholes_.push_back(length > Beginning ? std::move(whole) : OzrData());
    }
    bool IsLess(const Entry& a, const Entry& b) const {
        if (a.beginning != b.beginning) return a.beginning < b.beginning;
        return (a.beginning & 0xFF) > Beginning && wholes_[a.place].Text() < wholes_[b.place].Text();
    }

    std::vector<Entry> entries_;
    std::vector<OzrData> wholes_; // of the longer texts
};

// Scripts see the order of equal texts that a selection sort leaves: at each place the first of the smallest
// ones from there on changes places with what stands there. Equal ones are never moved by each other, so the
// places of each group are known when its turn comes. Gives what stands where in the end.
std::vector<uint32_t> SelectionOrder(const SortedTexts& texts) {
    std::vector<uint32_t> itemAt(texts.Count()), placeOf(texts.Count()), group;
    std::iota(itemAt.begin(), itemAt.end(), 0);
    std::iota(placeOf.begin(), placeOf.end(), 0);
    for (size_t next = 0; next < texts.Count();) {
        const size_t first = next;
        group.clear();
        do group.push_back(placeOf[texts.PlaceOf(next++)]);
        while (next < texts.Count() && !texts.IsGreaterThanBefore(next));
        std::sort(group.begin(), group.end());
        for (size_t i = 0; i < group.size(); i++) {
            std::swap(itemAt[first + i], itemAt[group[i]]);
            placeOf[itemAt[group[i]]] = group[i];
        }
    }
    return itemAt;
}

} // namespace

bool ArrayElements::Sort(const std::function<bool(OzrData& value)>& resolve) {
    SortedTexts texts;
    bool isDone = true;
    ForEachIndex([&](int32_t, const Element& element) {
        if (!isDone || element.Value().IsNull()) return;
        OzrData value = element.Value();
        isDone = value.IsPlain() || resolve(value);
        if (isDone) texts.Add(value);
    });
    if (!isDone) return false;
    texts.Sort();
    std::vector<Element> living = TakeLiving();
    row_.reserve(living.size());
    for (const uint32_t item : SelectionOrder(texts)) row_.push_back(std::move(living[item]));
    return true;
}
