#include "engine/controls/choices/item_owner.h"

#include "engine/classes/errors/pkg_errors.h"
#include "engine/controls/event_batch.h"
#include "engine/vm/events/trigger_schedule.h"

#include <algorithm>

namespace {

bool IsHead(const OzrNode& node) {
    return node.IsArray() || node.Kind() == NodeKind::Template;
}

int CountLiving(const OzrNode& itemOrArray) {
    return itemOrArray.IsArray() ? static_cast<int>(itemOrArray.CountLivingElements())
                                 : !itemOrArray.IsDeleted();
}

} // namespace

// Its items are copied after it, one by one.
ItemOwner::ItemOwner(OzrDisplayObjectBase& self, const ItemOwner& source)
    : self_(self), inherited_(source.ChosenIndex()) {
    if (!IsHead(source.self_)) inherited_ = none; // the copied items say it themselves
    self_.OzrObject::GetPropertyEntry(PropertyId::Value)->value = OzrData::OfInteger(none);
}

ItemOwner* ItemOwner::Of(OzrObject& item) {
    return item.IsDeleted() || IsHead(item) ? nullptr : dynamic_cast<ItemOwner*>(item.Parent());
}

bool ItemOwner::IsItem(const OzrNode& child) const {
    return !IsHead(child) && AsObject(&child)->IsItemClassOf(self_.Class());
}

// The elements of an array are all of its class.
bool ItemOwner::HoldsItems(const OzrNode& child) const {
    return child.Kind() != NodeKind::Template && AsObject(&child)->IsItemClassOf(self_.Class());
}

std::vector<OzrObject*> ItemOwner::ItemsWithDeleted() const {
    std::vector<OzrObject*> items;
    for (OzrNode* child = self_.FirstChild(); child; child = child->NextSibling()) {
        if (!HoldsItems(*child)) continue;
        if (!child->IsArray()) items.push_back(AsObject(child));
        for (OzrNode* each = child->IsArray() ? child->FirstElement() : nullptr; each;
             each = each->NextElement())
            items.push_back(AsObject(each));
    }
    return items;
}

std::vector<OzrObject*> ItemOwner::Items() const {
    std::vector<OzrObject*> items = ItemsWithDeleted();
    std::erase_if(items, [](const OzrObject* item) { return item->IsDeleted(); });
    return items;
}

OzrObject* ItemOwner::ItemAt(int index) const {
    for (OzrNode* child = self_.FirstChild(); child && index >= 0; child = child->NextSibling()) {
        if (!HoldsItems(*child)) continue;
        if (index < CountLiving(*child))
            return AsObject(child->IsArray() ? child->LivingElement(index) : child);
        index -= CountLiving(*child);
    }
    return nullptr;
}

int ItemOwner::IndexOf(const OzrObject& item) const {
    int index = 0;
    for (OzrNode* child = self_.FirstChild(); child && child != &item; child = child->NextSibling()) {
        if (!HoldsItems(*child)) continue;
        if (child == item.ArrayOwner()) return index + static_cast<int>(item.PositionInArray());
        index += CountLiving(*child);
    }
    return index;
}

int ItemOwner::IndexInRun(const OzrObject& item) {
    const OzrNode* before =
        item.Kind() == NodeKind::Element ? item.PreviousElement() : item.PreviousSibling();
    const bool follows = before && before == last_.item;
    last_ = {&item, follows ? last_.index + !before->IsDeleted() : IndexOf(item)};
    return last_.index;
}

bool ItemOwner::IsSelected(OzrObject& item) {
    OzrData selected;
    return item.OzrObject::GetProperty(ControlId::Selected, selected) && selected.ToBoolean();
}

bool ItemOwner::DependOnOwner(const OzrObject& item, OzrTrigger& binding) {
    return !item.Parent() ||
           binding.AddDependency(*item.ParentObject(), TriggerSchedule::whenBound + PropertyId::Value);
}

bool ItemOwner::StoreSelected(OzrObject& item, bool isSelected, bool notify) {
    return IsSelected(item) != isSelected &&
           item.OzrObject::SetProperty(ControlId::Selected, OzrData::OfInteger(isSelected), notify);
}

void ItemOwner::StoreValue(int index, bool notify) const {
    self_.OzrDisplayObjectBase::SetProperty(PropertyId::Value, OzrData::OfInteger(index), notify);
}

void ItemOwner::NoticeSelected(EventBatch& batch, std::span<OzrObject* const> changed) {
    for (OzrObject* item : changed) batch.Notice(*item, ControlId::Selected);
}

void ItemOwner::Announce(std::span<OzrObject* const> changed, bool hasStoredValue, bool notify) const {
    EventBatch batch(self_.Context());
    if (notify && hasStoredValue) batch.Notice(self_, PropertyId::Value);
    if (notify) NoticeSelected(batch, changed);
    for (OzrObject* item : changed) batch.Add(*item, DisplayEvent::Touch);
}

std::vector<OzrObject*> ItemOwner::SelectOnly(const OzrObject* item, bool notify) const {
    std::vector<OzrObject*> changed;
    for (OzrObject* each : Items())
        if (StoreSelected(*each, each == item, notify)) changed.push_back(each);
    return changed;
}

std::vector<OzrObject*> ItemOwner::MoveSelection(OzrObject* item) const {
    std::vector<OzrObject*> both{ItemAt(ChosenIndex()), item};
    if (item && IndexOf(*item) < ChosenIndex()) std::swap(both[0], both[1]);
    std::erase_if(both, [item](OzrObject* each) { return !each || !StoreSelected(*each, each == item); });
    return both;
}

bool ItemOwner::ClearAndAnnounce(bool notify) const {
    const std::vector<OzrObject*> changed = SelectOnly(nullptr);
    StoreValue(none, false);
    Announce(changed, true, notify);
    return true;
}

bool ItemOwner::ClearQuietly(bool notify) const {
    SelectOnly(nullptr, notify);
    StoreValue(none, notify);
    return true;
}

bool ItemOwner::HasSelected() const {
    return std::ranges::any_of(Items(), [](OzrObject* item) { return IsSelected(*item); });
}

bool ItemOwner::CollectMarks(const OzrObject::ValueSink& sink) const {
    for (OzrObject* item : Items()) sink(self_.Name(), IsSelected(*item) ? "1" : "0");
    return true;
}

bool ItemOwner::RefuseIndex() const {
    self_.Context().Errors().SetError("PKG", PkgErrors::WrongValue);
    return false;
}

// The head of an array has no items of its own: it keeps the value for the elements to come.
bool ItemOwner::SetValue(const OzrData& value, bool notify) {
    const double index = value.ToDouble();
    if (!(index >= none && index <= INT32_MAX)) return RefuseIndex();
    if (IsHead(self_)) return StoreValue(static_cast<int>(index), notify), true;
    return SelectIndex(static_cast<int>(index), notify);
}

bool ItemOwner::SelectIndex(int index, bool notify) {
    if (index == none) return ClearSelection(notify);
    OzrObject* item = ItemAt(index);
    return item ? SelectItem(*item, true, notify) : RefuseIndex();
}

void ItemOwner::FollowAdded(OzrObject& item) {
    const int chosen = ChosenIndex();
    if (chosen == none)
        ForgetLastItem();
    else if (IndexInRun(item) <= chosen)
        StoreValue(chosen + 1, false);
    AdoptSelected(item);
}

// An item can come selected: as a copy, or from a script's hands.
void ItemOwner::AdoptSelected(OzrObject& item) {
    if (inherited_ != none && IndexOf(item) == inherited_) {
        inherited_ = none;
        StoreSelected(item, true);
    }
    if (!IsSelected(item)) return;
    if (ChosenIndex() == none)
        StoreValue(IndexOf(item), false);
    else if (!AllowsSeveral())
        StoreSelected(item, false);
}

void ItemOwner::FollowRemoved(OzrObject& item) {
    const int chosen = ChosenIndex();
    if (chosen == none) return ForgetLastItem();
    const int index = IndexInRun(item);
    if (index < chosen) StoreValue(chosen - 1, false);
    if (index == chosen) OnChosenRemoved(item);
}

void ItemOwner::FollowOrder() {
    const std::vector<OzrObject*> items = Items();
    const auto found = std::ranges::find_if(items, [](OzrObject* item) { return IsSelected(*item); });
    if (found != items.end()) StoreValue(static_cast<int>(found - items.begin()), true);
    inherited_ = none;
}

OzrObject* ItemOwner::FirstItemArray() const {
    for (OzrNode* child = self_.FirstChild(); child; child = child->NextSibling())
        if (child->IsArray() && HoldsItems(*child)) return AsObject(child);
    return nullptr;
}
