#include "engine/vm/events/ozr_trigger.h"

#include "engine/core/object/object_walkers.h"

#include <algorithm>
#include <tuple>

OzrTrigger::OzrTrigger(ReaderPlaces& places, std::shared_ptr<const BoundExpression> expression,
                       OzrObject& target, uint64_t number)
    : places_(places),
      expression_(std::move(expression)),
      target_(&target),
      number_(number),
      place_(places.At(target)) {
    if (place_) place_->writers++;
}

void OzrTrigger::End() {
    if (!place_) return;
    Replace({});
    former_.clear();
    place_->writers--;
    place_ = nullptr;
}

bool OzrTrigger::IsOlderThan(const OzrTrigger& other) const {
    return std::tie(expression_->number, number_) < std::tie(other.expression_->number, other.number_);
}

// Of two arrays that stand side by side, the elements at the same position belong together.
OzrObject& OzrTrigger::Self() {
    OzrObject& owner = *expression_->owner;
    if (target_.get() == expression_->target.get()) return owner;
    const OzrNode* array = target_->Kind() == NodeKind::Element ? target_->ArrayOwner() : nullptr;
    if (array && owner.IsArray() && array != &owner) {
        const int position = static_cast<int>(target_->PositionInArray());
        ReadPosition(*AsObject(array), position);
        ReadPosition(owner, position);
    }
    return CounterpartOf(*target_, *expression_->target, owner);
}

void OzrTrigger::Add(const OzrObject& object, int aspect) {
    if (ReaderPlace::Ref place = places_.At(object)) running_.push_back({std::move(place), aspect});
}

void OzrTrigger::Read(const OzrData& value, int aspect) {
    const bool names = value.IsReference(ReferenceKind::Object) || value.IsReference(ReferenceKind::Property);
    if (!names || !value.Node()) return;
    OzrObject& object = *AsObject(value.Node());
    const int property = value.Index();
    if (property == PropertyId::Index && object.Kind() == NodeKind::Element)
        return ReadPosition(*AsObject(object.ArrayOwner()), static_cast<int>(object.PositionInArray()));
    readsItself_ |= &object == target_.get() && property == Property();
    object.OnBindingDependency(*this, property);
    Add(object, aspect + property);
}

void OzrTrigger::ReadPosition(const OzrObject& array, int position) {
    Add(array, Aspect::Position + std::max(position, 0));
}

void OzrTrigger::SeekName(const OzrObject& object, const NameKey& name) {
    if (const ReaderPlace::Ref place = places_.At(object))
        running_.push_back({place->Child(name), Aspect::Presence});
}

// The object that serves global functions never changes.
bool OzrTrigger::AddDependency(OzrObject& object, int property) {
    const bool isGlobal = &object == object.Context().Global();
    if (!isGlobal) Add(object, Aspect::WithElements + property);
    return true;
}

void OzrTrigger::Replace(Readings readings) {
    const auto isIn = [](const Readings& all, const Reading& sought) {
        return std::ranges::find(all, sought) != all.end();
    };
    for (const Reading& each : readings) each.place->readers.insert({each.aspect, this});
    for (const Reading& each : readings_)
        if (!isIn(readings, each)) each.place->readers.erase({each.aspect, this});
    former_ = std::exchange(readings_, std::move(readings));
}

bool OzrTrigger::KeepReadings() {
    Readings readings = std::exchange(running_, {});
    if (HasEnded() || readings == readings_) return false;
    Replace(std::move(readings));
    const bool readsAnew = std::ranges::any_of(readings_, [&](const Reading& each) {
        return each.place->writers > 0 && std::ranges::find(former_, each) == former_.end();
    });
    if (!readsAnew) former_.clear(); // else they may have to come back
    return readsAnew;
}

void OzrTrigger::RestoreReadings() {
    Replace(std::exchange(former_, {}));
    former_.clear();
}
