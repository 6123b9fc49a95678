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

const OzrObject* KeptNumbers::ItemOf(const OzrObject& element) const {
    if (element.ArrayOwner() == &array_) return &element;
    if (array_.IsArray() || !element.ArrayOwner() || element.ArrayOwner() != array_.Parent()) return nullptr;
    const OzrNode* item = element.FirstChild();
    while (item && item->ArrayOwner() != &array_) item = item->NextSibling();
    return AsObject(item);
}

std::optional<double> KeptNumbers::NumberOf(const OzrObject& item) {
    const OzrData* const number = IsItem(item) ? item.PlainNumber() : nullptr;
    isPlain_ &= number != nullptr;
    return number ? std::optional(number->ToDouble()) : std::nullopt;
}

void KeptNumbers::CountIn(double number, int sign) {
    if (IsWhole(number))
        wholeSum_ += sign * static_cast<int64_t>(number);
    else
        others_ += sign;
}

bool KeptNumbers::Read() {
    for (const OzrNode* next = isRead_ ? nullptr : array_.FirstElement(); next && isPlain_;
         next = next->NextElement()) {
        const OzrObject& item = *AsObject(next);
        if (!item.LivingTop()) continue;
        const std::optional<double> number = NumberOf(item);
        if (!number) break;
        numbers_.Append(item, *number);
        CountIn(*number, 1);
    }
    isRead_ = true;
    return isPlain_ && Count() >= few;
}

void KeptNumbers::Follow(const OzrObject& item) {
    changes_ += !IsWorthwhile();
    double* const known = numbers_.Find(&item);
    const std::optional<double> number = known ? NumberOf(item) : std::nullopt;
    if (!number) return;
    CountIn(*known, -1);
    CountIn(*known = *number, 1);
}

void KeptNumbers::Add(const OzrObject& element) {
    const OzrObject* const item = ItemOf(element);
    if (!item) return;
    changes_ += !IsWorthwhile();
    if (!isRead_ || numbers_.Has(item)) return;
    const std::optional<double> number = NumberOf(*item);
    if (!number) return;
    const OzrNode *const before = item->PreviousElement(), *const behind = item->NextElement();
    if (!behind) {
        numbers_.Append(*item, *number);
    } else if (numbers_.Has(before)) {
        numbers_.InsertAfter(*before, *item, *number);
    } else if (numbers_.Has(behind)) {
        numbers_.InsertBefore(*behind, *item, *number);
    } else { // between deleted ones, or before others that are new, too
        numbers_ = {};
        wholeSum_ = others_ = 0;
        isRead_ = false;
        return;
    }
    CountIn(*number, 1);
}

void KeptNumbers::Remove(const OzrObject& deleted) {
    const OzrObject* const item = ItemOf(deleted);
    if (!item) return;
    changes_ += !IsWorthwhile();
    const double* const known = numbers_.Find(item);
    if (!known) return;
    CountIn(*known, -1);
    numbers_.Remove(*item);
}

std::optional<double> KeptNumbers::WholeSum() const {
    constexpr size_t most = 1 << 21; // so many of 32 bits have an exact sum
    if (others_ > 0 || Count() > most) return {};
    return static_cast<double>(wholeSum_);
}
