#include "engine/core/object/object_walkers.h"

#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/object/element_members.h"

#include <algorithm>

namespace {

// The nearest array of the object's line, itself included.
const OzrNode* EnclosingArray(const OzrNode* node) {
    while (node && !node->IsArray()) node = node->Parent();
    return node;
}

bool IsFreeOrElement(const OzrObject& object) {
    return object.Kind() == NodeKind::Plain || object.Kind() == NodeKind::Element;
}

bool IsMember(const OzrNode& node) {
    return node.IsArray() || node.Kind() == NodeKind::Template;
}

} // namespace

OzrObject* OzrNodeWalker::MoveNext() {
    do {
        current_ = current_ ? Step() : First();
    } while (current_ && !Accept(*current_));
    return current_;
}

OzrObject* OzrNodeWalker::MovePrevious() {
    const OzrObject* from = current_;
    if (!from) return nullptr;
    current_ = nullptr;
    OzrObject* last = nullptr;
    for (OzrObject* each = MoveNext(); each && (each != from || !last); each = MoveNext()) last = each;
    return current_ = last;
}

OzrObject* OzrObjectWalker::Step() {
    OzrObject* at = Current();
    if (OzrObject* child = FirstChildOf(*at)) return child;
    if (OzrObject* element = at->IsArray() ? FirstElementOf(*at) : nullptr) return element;
    while (at && at != start_) {
        // Looked up first: the callback may take the object out of the tree.
        OzrObject* next;
        OzrObject* above;
        if (at->Kind() == NodeKind::Element) {
            next = NextElementOf(*at);
            above = AsObject(at->ArrayOwner());
        } else {
            next = NextSiblingOf(*at);
            above = at->ParentObject();
            if (!next && above && above->IsArray()) next = FirstElementOf(*above);
        }
        Leave(*at);
        if (next) return next;
        at = above;
    }
    if (at) Leave(*at);
    return nullptr;
}

OzrObject* OzrObjectSyncWalker::Skip(OzrNode* child) {
    while (child && !IsMember(*child) && !AsObject(child)->IsChanged()) child = child->NextSibling();
    return AsObject(child);
}

OzrObject* OzrObjectFocusWalker::FirstChildOf(const OzrObject& object) const {
    OzrNode* child = object.FirstChild();
    while (child && !AsObject(child)->Class().IsDisplay()) child = child->NextSibling();
    return AsObject(child);
}

bool OzrObjectFocusWalker::Accept(const OzrObject& object) const {
    const OzrClassDescriptor& itsClass = object.Class();
    if (!itsClass.IsDisplay() || !itsClass.Flags().focusable || !IsFreeOrElement(object)) return false;
    if (!object.IsShown() || object.IsDeleted() || !object.IsCreated()) return false;
    for (const OzrObject* above = object.ParentObject(); above; above = above->ParentObject()) {
        if (!above->IsShown() || IsMember(*above)) return false;
        if (above->Class().Flags().topLevel) break;
    }
    return true;
}

OzrObject* OzrObjectFocusWalker::NextObject() {
    OzrObject* next = MoveNext();
    return next ? next : MoveNext();
}

OzrObject* OzrObjectFocusWalker::PreviousObject() {
    OzrObject* previous = MovePrevious();
    return previous ? previous : MovePrevious();
}

bool OzrObjectNextWalker::Accept(const OzrObject& object) const {
    if (!object.Class().IsDisplay() || object.ArrayOwner()) return false;
    return object.Kind() == NodeKind::Plain || (object.IsArray() && object.FirstElement());
}

OzrObject* OzrTabFormWalker::Skip(OzrNode* child) {
    while (child && (!AsObject(child)->Class().IsDisplay() || AsObject(child)->IsWindowHidden()))
        child = child->NextSibling();
    return AsObject(child);
}

OzrObject* OzrObjectChildWalker::Step() {
    OzrObject* at = Current();
    if (OzrNode* element = at->IsArray() ? at->FirstElement() : nullptr) return AsObject(element);
    if (at->Kind() == NodeKind::Element) {
        OzrNode* next = at->NextElement();
        OzrObject* array = AsObject(at->ArrayOwner());
        Leave(*at);
        if (next) return AsObject(next);
        at = array;
    }
    if (OzrNode* next = at->NextSibling()) return AsObject(next);
    Leave(*start_);
    return nullptr;
}

OzrObjectClassWalker::OzrObjectClassWalker(OzrObject* parent, const NameKey& className)
    : OzrObjectChildWalker(parent), class_(parent->Context().Classes().FindClass(className)) {}

bool OzrObjectVisualWalker::Accept(const OzrObject& object) const {
    return IsFreeOrElement(object) && object.Class().IsDisplay();
}

bool OzrObjectOwnerDrawWalker::Accept(const OzrObject& object) const {
    return OzrObjectVisualWalker::Accept(object) && object.IsCreated() && !object.IsDeleted() &&
           object.IsWindowless();
}

OzrObject* OzrObjectArrayWalker::First() {
    const bool hasElements =
        start_ && (start_->IsArray() || (start_->Kind() == NodeKind::Template && start_->ArrayIndex() >= 0));
    return hasElements ? AsObject(start_->FirstElement()) : nullptr;
}

OzrObject* OzrObjectArrayWalker::Step() {
    OzrObject* at = Current();
    if (OzrNode* element = at->IsArray() ? at->FirstElement() : nullptr) return AsObject(element);
    while (at && at != start_) {
        OzrNode* next = at->NextElement();
        OzrObject* owner = AsObject(at->ArrayOwner());
        if (!next && owner == start_) Leave(*at);
        if (next) return AsObject(next);
        at = owner;
    }
    return nullptr;
}

OzrObjectClassArrayWalker::OzrObjectClassArrayWalker(OzrObject* parent, const NameKey& className)
    : OzrObjectArrayWalker(nullptr) {
    const OzrClassDescriptor* wanted = parent->Context().Classes().FindClass(className);
    for (OzrNode* child = wanted ? parent->FirstChild() : nullptr; child && !start_;
         child = child->NextSibling())
        if (child->IsArray() && AsObject(child)->IsKindOfClass(*wanted)) start_ = AsObject(child);
}

namespace {

// Whether the node is the declared one or was made from it.
bool StandsFor(const OzrNode& node, const OzrNode& declared) {
    const OzrNode* owner = node.ArrayOwner();
    return &node == &declared || (owner && (owner == &declared || owner->ArrayOwner() == &declared));
}

// From an object down to what was made there of the last of the declared members.
const OzrNode* Descend(const OzrNode* from, std::span<const OzrNode* const> innermostFirst,
                       const OzrNode& current) {
    for (size_t i = innermostFirst.size(); from && i-- > 0;) {
        const OzrNode* child = from->FindChild(innermostFirst[i]->Key());
        while (child && !StandsFor(*child, *innermostFirst[i])) child = from->FindNextNamesake(*child);
        const bool isPaired = child && child->IsArray() && current.Kind() == NodeKind::Element;
        from = isPaired ? child->LivingElement(current.PositionInArray()) : child;
    }
    return from;
}

} // namespace

bool ForEachElement(const OzrObject& array, const std::function<bool(OzrObject&)>& visit) {
    if (!IsMember(array)) return true;
    if (StandsForRows(array))
        return ForEachElement(*array.ParentObject(), [&](OzrObject& row) {
            OzrObject* item =
                row.Kind() == NodeKind::Element ? AsObject(row.FindChild(array.Key())) : nullptr;
            return !item || (visit(*item) && ForEachElement(*item, visit));
        });
    for (OzrNode* each = array.FirstElement(); each; each = each->NextElement())
        if (!visit(*AsObject(each)) || !ForEachElement(*AsObject(each), visit)) return false;
    return true;
}

OzrObject& CounterpartOf(const OzrObject& item, const OzrObject& declared, OzrObject& partner) {
    const bool isPaired =
        declared.IsArray() || (IsMember(partner) && EnclosingArray(&partner) == EnclosingArray(&declared));
    std::vector<const OzrNode*> below; // the partner and its parents up to what both have in common
    for (const OzrNode* shared = isPaired ? &partner : nullptr; shared; shared = shared->Parent()) {
        for (const OzrNode* above = &item; above; above = above->Parent())
            if (StandsFor(*above, *shared)) {
                const OzrNode* found = Descend(above, below, item);
                return found ? *const_cast<OzrObject*>(AsObject(found)) : partner;
            }
        below.push_back(shared);
    }
    return partner;
}

OzrObjectSubArrayWalker::OzrObjectSubArrayWalker(OzrObject* member)
    : OzrObjectArrayWalker(member), enclosingArray_(EnclosingArray(member)) {}

bool OzrObjectSubArrayWalker::Accept(const OzrObject& object) const {
    if (object.IsArray()) return false;
    const OzrNode* above = object.Parent();
    while (above && above->ArrayOwner() != enclosingArray_) above = above->Parent();
    return above && enclosingArray_;
}

OzrPropertyIterator::OzrPropertyIterator(const OzrData& reference) {
    const bool hasNode =
        reference.IsReference(ReferenceKind::Property) || reference.IsReference(ReferenceKind::Object);
    OzrObject* object = hasNode ? AsObject(reference.Node()) : nullptr;
    if (!object || object->Class().IsFunction()) return;
    property_ = reference.Index();
    if (!IsMember(*object)) {
        single_ = NodeRef<OzrObject>(object);
        return;
    }
    array_ = NodeRef<OzrObject>(object);
    if (object->IsArray())
        walker_ = std::make_unique<OzrObjectArrayWalker>(object);
    else if (StandsForRows(*object))
        ListRows();
    else
        walker_ = std::make_unique<OzrObjectSubArrayWalker>(object);
}

void OzrPropertyIterator::ListRows() {
    ForEachElement(*array_, [this](OzrObject& each) {
        if (!each.IsArray()) listed_.push_back(&each);
        return true;
    });
    std::ranges::reverse(listed_);
}

OzrObject* OzrPropertyIterator::NextObject() {
    if (walker_) return walker_->MoveNext();
    if (listed_.empty()) return nullptr;
    OzrObject* next = listed_.back();
    listed_.pop_back();
    return next;
}

bool OzrPropertyIterator::Next(OzrData& result) {
    if (const NodeRef<OzrObject> single = std::exchange(single_, {}))
        return single->GetProperty(property_, result);
    while (OzrObject* object = NextObject())
        if (object->LivingTop() && object->GetProperty(property_, result)) return true;
    walker_.reset();
    return false;
}
