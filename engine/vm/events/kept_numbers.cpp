#include "engine/vm/events/kept_numbers.h"

#include <cmath>

namespace {

constexpr size_t few = 16; // are as quickly read anew

bool IsWhole(double value) {
    return value >= INT32_MIN && value <= INT32_MAX && std::trunc(value) == value;
}

bool IsOutermostArray(const OzrNode* node) {
    return node && node->IsArray() && !node->ArrayOwner();
}

} // namespace

const OzrObject* KeptNumbers::ArrayOf(const OzrData& argument) {
    const bool isValue =
        argument.IsReference(ReferenceKind::Object) || argument.IsReference(ReferenceKind::Property);
    if (!isValue || !argument.Node() || argument.Index() != PropertyId::Value) return nullptr;
    const OzrObject& object = *AsObject(argument.Node());
    const bool isMember =
        object.Kind() == NodeKind::Template && object.ArrayIndex() < 0 && IsOutermostArray(object.Parent());
    return isMember || IsOutermostArray(&object) ? &object : nullptr;
}

// Of a member, the objects that stand for it in the elements.
bool KeptNumbers::IsItem(const OzrObject& object) const {
    const OzrNode* element = array_.IsArray() ? &object : object.Parent();
    return !object.IsArray() && element &&
           element->ArrayOwner() == (array_.IsArray() ? &array_ : array_.Parent());
}

bool KeptNumbers::ReadOn() {
    const OzrNode* next = last_ ? last_->NextElement() : array_.FirstElement();
    for (; next && isPlain_; next = next->NextElement()) {
        const OzrObject& item = *AsObject(next);
        if (!item.LivingTop()) continue;
        const OzrData* const number = item.PlainNumber();
        isPlain_ = number && IsItem(item);
        if (!isPlain_) break;
        positions_.emplace(&item, values_.size());
        values_.push_back(0);
        last_ = next;
        Take(*number, values_.back());
    }
    return isPlain_ && values_.size() >= few;
}

void KeptNumbers::Follow(const OzrObject& item) {
    changes_ += !IsWorthwhile();
    const auto known = positions_.find(&item);
    if (known == positions_.end()) return; // not read yet
    const OzrData* const number = item.PlainNumber();
    isPlain_ &= number != nullptr;
    if (number) Take(*number, values_[known->second]);
}

void KeptNumbers::Take(const OzrData& number, double& value) {
    const auto count = [this](double each, int sign) {
        if (IsWhole(each))
            wholeSum_ += sign * static_cast<int64_t>(each);
        else
            others_ += sign;
    };
    count(value, -1);
    value = number.ToDouble();
    count(value, 1);
}

bool KeptNumbers::MayLose(const OzrObject& deleted) const {
    const OzrNode* const array = deleted.ArrayOwner();
    return array_.IsBelow(deleted) || (array && (array == &array_ || array == array_.Parent()));
}

std::optional<double> KeptNumbers::WholeSum() const {
    constexpr size_t most = 1 << 21; // so many of 32 bits have an exact sum
    if (others_ > 0 || values_.size() > most) return {};
    return static_cast<double>(wholeSum_);
}
