#include "engine/classes/arrays/ozr_iterator_object.h"

#include "engine/classes/arrays/array_elements.h"
#include "engine/classes/member_rows.h"

namespace {

enum : int { NextMethod = 20 };

constexpr OzrPropertyEntry properties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::Reference}};
constexpr OzrMethodEntry methods[] = {Reads("next", NextMethod, "boolean")};

} // namespace

void OzrIteratorObject::SetIndexRange(int32_t first, int32_t count) {
    mode_ = Mode::Positions;
    position_ = first - 1;
    count_ = count;
}

void OzrIteratorObject::SetIndexTexts(int32_t count) {
    SetIndexRange(0, count);
    mode_ = Mode::IndexTexts;
}

std::vector<OzrData>& OzrIteratorObject::UseValueList() {
    mode_ = Mode::Values;
    return values_;
}

void OzrIteratorObject::Iterate(OzrObject& array) {
    SetIndexRange(0, static_cast<int32_t>(array.CountLivingElements()));
}

OzrData OzrIteratorObject::TakeCurrent() {
    OzrData value;
    switch (mode_) {
    case Mode::None: value.SetNull(); break;
    case Mode::Positions: value.SetInteger(position_); break;
    case Mode::IndexTexts: value.SetString(OzrData::OfInteger(index_).GetText()); break;
    case Mode::Values: value = std::move(values_[position_]); break;
    }
    return value;
}

bool OzrIteratorObject::Next() {
    const int32_t count = mode_ == Mode::Values ? static_cast<int32_t>(values_.size()) : count_;
    if (mode_ == Mode::None || position_ + 1 >= count) return false;
    if (mode_ == Mode::IndexTexts && position_ >= 0) index_ = NextByText(index_, count);
    position_++;
    OzrObject::GetPropertyEntry(PropertyId::Value)->value = TakeCurrent();
    return true;
}

bool OzrIteratorObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id != NextMethod) return OzrObject::CallMethod(id, arguments, result);
    result.AssignBool(Next());
    return true;
}

void OzrIteratorObject::ReleaseReferences() {
    mode_ = Mode::None;
    values_.clear();
    OzrObject::ReleaseReferences();
}

const OzrClassEntry iteratorClass{
    .name = "_iterator",
    .valueType = OzrDataType::Reference,
    .flags = {.plainValue = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrIteratorObject>,
    .number = 0x8000,
    .properties = properties,
    .methods = methods,
};
