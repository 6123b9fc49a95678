#include "engine/vm/events/reader_places.h"

#include "engine/vm/context/ozr_context.h"
#include "engine/vm/events/ozr_trigger.h"

#include <climits>

ReaderPlace::ReaderPlace(NameCounts& names, Ref parent, std::string_view name, uint32_t element)
    : names_(names), parent_(std::move(parent)), name_(name), hash_(HashName(name)), element_(element) {
    if (element_)
        parent_->elements_.emplace(element_, this);
    else if (parent_)
        parent_->children_.emplace(hash_, this);
    names_[hash_]++;
}

ReaderPlace::~ReaderPlace() {
    if (--names_[hash_] == 0) names_.erase(hash_);
    if (element_) {
        parent_->elements_.erase(element_);
    } else if (parent_) {
        auto each = parent_->children_.find(hash_);
        while (each->second != this) ++each;
        parent_->children_.erase(each);
    }
}

ReaderPlace* ReaderPlace::FindChild(const NameKey& name) const {
    const auto [first, behind] = children_.equal_range(name.hash);
    for (auto each = first; each != behind; ++each)
        if (name.Names(each->second->name_, each->second->hash_)) return each->second;
    return nullptr;
}

ReaderPlace* ReaderPlace::FindElement(uint32_t identity) const {
    const auto found = elements_.find(identity);
    return found == elements_.end() ? nullptr : found->second;
}

ReaderPlace::Ref ReaderPlace::Child(const NameKey& name) {
    if (ReaderPlace* known = FindChild(name)) return known->shared_from_this();
    return std::make_shared<ReaderPlace>(names_, shared_from_this(), name.text, 0);
}

ReaderPlace::Ref ReaderPlace::Element(uint32_t identity) {
    if (ReaderPlace* known = FindElement(identity)) return known->shared_from_this();
    return std::make_shared<ReaderPlace>(names_, shared_from_this(), name_, identity);
}

bool ReaderPlace::InOrder::operator()(const Reader& left, const Reader& right) const {
    return left.aspect != right.aspect ? left.aspect < right.aspect
                                       : left.trigger->IsOlderThan(*right.trigger);
}

void ReaderPlace::ForEachReader(int first, int behind, const Visit& visit) const {
    for (auto each = readers.lower_bound(first); each != readers.end() && each->aspect < behind; ++each)
        visit(*each->trigger);
}

// What all elements share is read there by those who read all of them.
void ReaderPlace::ForEachReaderBelow(bool isShared, int first, const Visit& visit) const {
    if (isShared)
        ForEachReader(Aspect::WithElements, Aspect::Position, visit);
    else
        ForEachReader(first, INT_MAX, visit);
    for (const auto& [hash, child] : children_) child->ForEachReaderBelow(isShared, first, visit);
    if (!isShared)
        for (const auto& [identity, element] : elements_) element->ForEachReaderBelow(false, first, visit);
}

ReaderPlaces::ReaderPlaces(OzrContext& context)
    : context_(context), top_(std::make_shared<ReaderPlace>(names_, nullptr, "//", 0)) {}

bool ReaderPlaces::IsTop(const OzrObject& object) const {
    return &object == context_.Root() || &object == context_.Global();
}

namespace {

const OzrObject* ArrayOf(const OzrObject& object) {
    return object.Kind() == NodeKind::Element ? AsObject(object.ArrayOwner()) : nullptr;
}

} // namespace

ReaderPlace::Ref ReaderPlaces::At(const OzrObject& object) {
    const OzrObject* array = ArrayOf(object);
    const OzrObject* parent = array ? array : object.ParentObject();
    if (!parent) return IsTop(object) ? top_->Child(object.Key()) : nullptr;
    const ReaderPlace::Ref above = At(*parent);
    if (!above) return nullptr;
    return array ? above->Element(object.Identity()) : above->Child(object.Key());
}

std::vector<ReaderPlaces::Found> ReaderPlaces::Find(const OzrObject& object) const {
    const OzrObject* array = ArrayOf(object);
    const OzrObject* parent = array ? array : object.ParentObject();
    std::vector<Found> found;
    const auto add = [&](const ReaderPlace* place, bool isShared) {
        if (place) found.push_back({place, isShared});
    };
    if (!parent) {
        if (IsTop(object)) add(top_->FindChild(object.Key()), false);
        return found;
    }
    for (const Found& above : Find(*parent)) {
        if (array) add(above.place, true);
        add(array ? above.place->FindElement(object.Identity()) : above.place->FindChild(object.Key()),
            above.isShared);
    }
    return found;
}

void ReaderPlaces::ForEachReader(const OzrObject& object, int property,
                                 const ReaderPlace::Visit& visit) const {
    for (const auto& [place, isShared] : Find(object)) {
        if (property == IOzrBindings::AllProperties) {
            place->ForEachReaderBelow(isShared, 0, visit);
            continue;
        }
        if (!isShared) place->ForEachReader(property, property + 1, visit);
        const int ofAll = Aspect::WithElements + property;
        place->ForEachReader(ofAll, ofAll + 1, visit);
    }
}

void ReaderPlaces::ForEachSeeker(const OzrObject& object, const ReaderPlace::Visit& visit) const {
    for (const auto& [place, isShared] : Find(object))
        place->ForEachReaderBelow(isShared, Aspect::Presence, visit);
}

void ReaderPlaces::ForEachReaderOfOrder(const OzrObject& element, const ReaderPlace::Visit& visit) const {
    const OzrObject* array = ArrayOf(element);
    if (!array) return;
    for (const auto& [place, isShared] : Find(*array)) {
        place->ForEachReader(PropertyId::Length, PropertyId::Length + 1, visit);
        if (place->readers.empty() || place->readers.rbegin()->aspect < Aspect::Position) continue;
        const int position = static_cast<int>(element.PositionInArray());
        place->ForEachReader(Aspect::Position + position, INT_MAX, visit);
    }
}
