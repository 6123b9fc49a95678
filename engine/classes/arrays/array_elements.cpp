#include "engine/classes/arrays/array_elements.h"

#include "engine/classes/strings/text_order.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <new>

ArrayKey::ArrayKey(std::string_view text) : name(text) {
    if (text.empty() || text[0] < '0' || text[0] > '9') return;
    int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    const bool isWritten = error == std::errc() && end == text.data() + text.size();
    // The highest number has no length behind it.
    if (isWritten && (text[0] != '0' || text.size() == 1) && number < INT32_MAX) index = number;
}

ArrayElements::ArrayElements(const ArrayElements& source)
    : length_(source.length_), row_(source.row_), far_(source.far_) {
    for (Element& element : row_) element.Unshare();
    for (auto& [index, element] : far_) element.Unshare();
    if (!source.named_) return;
    named_ = std::make_unique<NamedElements>(*source.named_);
    named_->ForEach([](Element& element) { element.Unshare(); });
}

ArrayElements::Element* ArrayElements::Find(const ArrayKey& key) {
    if (!key.IsIndex()) return named_ ? named_->Find(key.name) : nullptr;
    if (static_cast<size_t>(key.index) < row_.size()) {
        if (reached_) NoteReached(key.index);
        return row_[key.index].IsHole() ? nullptr : &row_[key.index];
    }
    const auto found = far_.find(key.index);
    return found == far_.end() ? nullptr : &found->second;
}

OzrData* ArrayElements::SeekPlace(const ArrayKey& key) {
    Element* const element = Find(key);
    return element ? &element->Place() : nullptr;
}

ArrayElements::Element& ArrayElements::MakeAnywhere(const ArrayKey& key) {
    const auto fill = [](Element& element) -> Element& {
        element.Fill();
        return element;
    };
    if (!key.IsIndex()) {
        if (!named_) named_ = std::make_unique<NamedElements>();
        return fill(named_->Make(key.name, key.value));
    }
    length_ = std::max(length_, key.index + 1);
    const auto position = static_cast<size_t>(key.index);
    constexpr size_t allowedGap = 16, firstRoom = 4;
    if (position >= row_.size()) {
        if (position > row_.size() + row_.size() / 2 + allowedGap) return fill(far_[key.index]);
        if (row_.empty()) row_.reserve(firstRoom); // most lists are short, and grow one by one
        row_.resize(position + 1);
        if (!far_.empty()) reached_.reset();
        while (!far_.empty() && static_cast<size_t>(far_.begin()->first) <= position) {
            row_[far_.begin()->first] = std::move(far_.begin()->second);
            far_.erase(far_.begin());
        }
    }
    if (reached_) NoteReached(key.index);
    return fill(row_[position]);
}

void ArrayElements::Resize(int32_t length) {
    constexpr int32_t most = 1 << 26; // beyond it memory ends, and nothing would tell
    if (length > most) throw std::bad_alloc();
    row_.resize(static_cast<size_t>(length));
    for (Element& element : row_) element.Fill();
    reached_.reset();
    length_ = length;
}

size_t ArrayElements::CountIndexes() const {
    const auto isThere = [](const Element& element) { return !element.IsHole(); };
    return static_cast<size_t>(std::count_if(row_.begin(), row_.end(), isThere)) + far_.size();
}

void ArrayElements::NoteReached(int32_t index) {
    constexpr size_t few = 16;
    if (!reached_->empty() && reached_->back() == index) return;
    if (reached_->size() < few + row_.size() / 8)
        reached_->push_back(index);
    else
        reached_.reset();
}

// Others can write into a box, so its place stays among those to look at.
void ArrayElements::DropNullsInRow(int32_t from) {
    reached_ = std::make_unique<std::vector<int32_t>>();
    for (int32_t i = 0; i < static_cast<int32_t>(row_.size()); i++) {
        if (i >= from && row_[i].Value().IsNull()) row_[i] = {};
        if (reached_ && (row_[i].IsBoxed() || row_[i].Value().IsNull())) NoteReached(i);
    }
}

void ArrayElements::DropNullsBehind(int32_t erased) {
    size_t kept = 0;
    for (int32_t index : *reached_) {
        if (index == erased) continue;
        if (index > erased) {
            Element& element = row_[--index];
            if (element.Value().IsNull()) element = {};
            if (!element.IsBoxed()) continue;
        }
        (*reached_)[kept++] = index;
    }
    reached_->resize(kept);
}

void ArrayElements::Erase(const ArrayKey& key) {
    if (!Find(key)) return;
    if (!key.IsIndex()) {
        named_->Erase(key.name);
        return;
    }
    Element erased; // it goes last, since its value may lead back here
    if (static_cast<size_t>(key.index) < row_.size()) {
        erased = row_.Take(key.index);
        if (reached_)
            DropNullsBehind(key.index);
        else
            DropNullsInRow(key.index);
    }
    std::map<int32_t, Element> moved;
    for (auto& [index, element] : far_) {
        if (index == key.index || (index > key.index && element.Value().IsNull())) continue;
        moved.emplace_hint(moved.end(), index > key.index ? index - 1 : index, std::move(element));
    }
    far_.swap(moved); // which goes last for the same reason
    length_--;
}

void ArrayElements::Clear() {
    DropElements();
    length_ = 0;
}

// What the elements hold may lead back here while it goes.
void ArrayElements::DropElements() {
    reached_.reset();
    const auto row = std::move(row_);
    const auto far = std::move(far_);
    const auto named = std::move(named_);
    row_.clear();
    far_.clear();
}

int32_t NextByText(int32_t number, int32_t limit) {
    if (number > 0 && number <= (limit - 1) / 10) return number * 10;
    while (number % 10 == 9 || number + 1 >= limit) {
        number /= 10;
        if (number == 0) return 0;
    }
    return number + 1;
}

bool ArrayElements::HasOnlyRow() const {
    const auto isHole = [](const Element& element) { return element.IsHole(); };
    return static_cast<size_t>(length_) == row_.size() && CountNames() == 0 &&
           std::none_of(row_.begin(), row_.end(), isHole);
}

std::vector<OzrData> ArrayElements::Keys() const {
    std::vector<OzrData> keys;
    if (row_.empty() && far_.empty()) return named_ ? named_->Names() : keys;
    keys.reserve(row_.size() + far_.size() + CountNames());
    const auto limit = static_cast<int32_t>(row_.size());
    for (int32_t left = limit, index = 0; left > 0; left--, index = NextByText(index, limit))
        if (!row_[index].IsHole()) keys.push_back(OzrData::OfText(std::to_string(index)));
    const auto add = [&](std::vector<OzrData> others) {
        const auto middle = static_cast<std::ptrdiff_t>(keys.size());
        std::ranges::move(others, std::back_inserter(keys));
        std::ranges::inplace_merge(keys, keys.begin() + middle, {}, &OzrData::Text);
    };
    std::vector<OzrData> far;
    for (const auto& [index, element] : far_) far.push_back(OzrData::OfText(std::to_string(index)));
    std::ranges::sort(far, {}, &OzrData::Text);
    add(std::move(far));
    if (named_) add(named_->Names());
    return keys;
}

// All elements with an index that hold something, in their order; the array has none afterwards.
std::vector<ArrayElements::Element> ArrayElements::TakeLiving(std::vector<int32_t>* indexes) {
    reached_.reset();
    std::vector<Element> living;
    living.reserve(row_.size() + far_.size());
    const auto take = [&](int32_t index, Element& element) {
        if (element.IsHole() || element.Value().IsNull()) return;
        living.push_back(std::move(element));
        if (indexes) indexes->push_back(index);
    };
    for (size_t i = 0; i < row_.size(); i++) take(static_cast<int32_t>(i), row_[i]);
    for (auto& [index, element] : far_) take(index, element);
    row_.clear();
    far_.clear();
    return living;
}

void ArrayElements::Reverse() {
    std::vector<int32_t> indexes;
    std::vector<Element> living = TakeLiving(&indexes);
    for (size_t i = living.size(); i-- > 0;) Make(length_ - 1 - indexes[i]) = std::move(living[i]);
}

bool ArrayElements::Sort(const std::function<bool(OzrData& value)>& resolve) {
    TextOrder texts(row_.size() + far_.size());
    bool isDone = true;
    uint32_t types = 0; // a bit for each
    ForEachIndex([&](int32_t, const Element& element) {
        const OzrData& value = element.Value();
        if (value.IsNull()) return true;
        types |= 1U << static_cast<int>(element.KeptType());
        if (value.IsPlain()) return texts.Add(value), true;
        OzrData resolved = value;
        isDone = resolve(resolved);
        if (isDone) texts.Add(resolved);
        return isDone;
    });
    if (!isDone) return false;
    const auto haveOnly = [&](OzrDataType type) { return types == 1U << static_cast<int>(type); };
    const bool areAlike = haveOnly(OzrDataType::Integer) || haveOnly(OzrDataType::String);
    const std::vector<uint32_t> order = texts.Find(!areAlike);
    std::vector<Element> living = TakeLiving();
    row_.reserve(living.size());
    for (const uint32_t item : order) row_.push_back(std::move(living[item]));
    return true;
}
