#include "engine/classes/array_elements.h"

#include "engine/core/ozr_exception.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <numeric>
#include <queue>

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
    constexpr size_t allowedGap = 16;
    if (position >= row_.size()) {
        if (position > row_.size() + row_.size() / 2 + allowedGap) return fill(far_[key.index]);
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
    if (length > most) throw OzrException("memory error");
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

// A text's first bytes as a number that orders like them: most comparisons need no more.
uint64_t Beginning(std::string_view text) {
    uint64_t bytes = 0;
    for (size_t i = 0; i < sizeof bytes; i++)
        bytes = bytes << 8 | (i < text.size() ? static_cast<unsigned char>(text[i]) : 0);
    return bytes;
}

// Numbers in the order of the texts; equal texts have one number.
std::vector<uint32_t> RankTexts(const std::vector<OzrData>& texts) {
    struct Entry {
        uint64_t beginning;
        uint32_t position;
    };
    std::vector<Entry> order;
    order.reserve(texts.size());
    for (const OzrData& text : texts)
        order.push_back({Beginning(text.Text()), static_cast<uint32_t>(order.size())});
    const auto isLess = [&](const Entry& a, const Entry& b) {
        if (a.beginning != b.beginning) return a.beginning < b.beginning;
        return texts[a.position].Text() < texts[b.position].Text();
    };
    std::sort(order.begin(), order.end(), isLess);
    std::vector<uint32_t> ranks(texts.size());
    uint32_t rank = 0;
    for (size_t i = 0; i < order.size(); i++) {
        if (i > 0 && isLess(order[i - 1], order[i])) rank++;
        ranks[order[i].position] = rank;
    }
    return ranks;
}

// Scripts see the order of equal texts that a selection sort leaves: at each place the first of the smallest
// ones from there on changes places with what stands there. The heap finds it without a scan.
template <class Item>
void SelectionSort(std::vector<Item>& items, std::vector<uint32_t> ranks) {
    using Place = std::pair<uint32_t, size_t>; // rank and position
    std::vector<Place> places;
    for (size_t i = 0; i < items.size(); i++) places.emplace_back(ranks[i], i);
    std::priority_queue heap(std::greater<Place>(), std::move(places));
    for (size_t i = 0; i < items.size(); i++) {
        while (heap.top().second < i) heap.pop(); // has been moved away from there
        const size_t smallest = heap.top().second;
        heap.pop();
        if (smallest == i) continue;
        std::swap(items[i], items[smallest]);
        std::swap(ranks[i], ranks[smallest]);
        heap.emplace(ranks[smallest], smallest);
    }
}

} // namespace

bool ArrayElements::Sort(const std::function<bool(const OzrData&, OzrData&)>& textOf) {
    std::vector<OzrData> texts;
    bool isDone = true;
    ForEachIndex([&](int32_t, const Element& element) {
        if (isDone && !element.Value().IsNull()) isDone = textOf(element.Value(), texts.emplace_back());
    });
    if (!isDone) return false;
    row_ = TakeLiving();
    SelectionSort(row_, RankTexts(texts));
    return true;
}
