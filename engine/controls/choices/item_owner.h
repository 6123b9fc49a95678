// What lists, groups and tabbed frames share: their items are child objects, and their Value is the index of
// the chosen one among those that live. Which events a choice raises is each control's own business.
#pragma once

#include "engine/controls/control_members.h"
#include "engine/display/object/ozr_display_object_base.h"

class EventBatch;

class ItemOwner {
public:
    static constexpr int none = -1;

    virtual ~ItemOwner() = default;
    static ItemOwner* Of(OzrObject& item); // null: it is deleted, the head of an array, or stands alone

    // With `notify` the user has done it, else a script.
    virtual bool SelectItem(OzrObject& item, bool select, bool notify) = 0;

    std::vector<OzrObject*> Items() const;    // the living ones
    OzrObject* ItemAt(int index) const;       // null: there is none
    int IndexOf(const OzrObject& item) const; // how many live before it
    int ChosenIndex() const { return self_.IntegerOf(PropertyId::Value); }
    static bool IsSelected(OzrObject& item);
    // Who reads the item's Selected comes after a binding that sets the owner's Value. All else that changes
    // items tells so of each.
    static bool DependOnOwner(const OzrObject& item, OzrTrigger& binding);

protected:
    explicit ItemOwner(OzrDisplayObjectBase& self) : self_(self) {}
    ItemOwner(OzrDisplayObjectBase& self, const ItemOwner& source);

    virtual bool ClearSelection(bool notify) = 0;
    virtual bool SelectIndex(int index, bool notify);
    virtual bool AllowsSeveral() { return false; }
    virtual void FollowAdded(OzrObject& item); // Value stays with its item
    virtual void FollowRemoved(OzrObject& item);
    virtual void OnChosenRemoved(OzrObject& /*item*/) { StoreValue(none, false); }

    bool IsItem(const OzrNode& child) const; // deleted or not
    std::vector<OzrObject*> ItemsWithDeleted() const;
    OzrObject* FirstItemArray() const;
    bool HasSelected() const;
    bool CollectMarks(const OzrObject::ValueSink& sink) const; // "1" or "0" for each item
    bool RefuseIndex() const;
    bool SetValue(const OzrData& value, bool notify);
    void AdoptSelected(OzrObject& item);
    void FollowOrder(); // before their first view the children have been sorted
    void ForgetLastItem() { last_ = {}; }

    // The plain stores; the first says whether something changes.
    static bool StoreSelected(OzrObject& item, bool isSelected, bool notify = false);
    void StoreValue(int index, bool notify) const;
    // Both answer the items that change, in their order. The second is for controls with one choice: it looks
    // only at the item that Value names.
    std::vector<OzrObject*> SelectOnly(const OzrObject* item, bool notify = false) const;
    std::vector<OzrObject*> MoveSelection(OzrObject* item) const;

    // The two ways to select nothing: with Touch for the items that lose it, and without.
    bool ClearAndAnnounce(bool notify) const;
    bool ClearQuietly(bool notify) const;

    static void NoticeSelected(EventBatch& batch, std::span<OzrObject* const> changed);
    // Touch for every one, and before that the notices that a change by the user needs.
    void Announce(std::span<OzrObject* const> changed, bool hasStoredValue, bool notify) const;

private:
    bool HoldsItems(const OzrNode& child) const; // an item, or an array of them

    OzrDisplayObjectBase& self_;
    int inherited_ = none; // of a copy: the index that is to be chosen when its item comes

    // Items come and go in runs, so each index follows from the one before.
    struct {
        const OzrNode* item = nullptr;
        int index = 0;
    } last_;
    int IndexInRun(const OzrObject& item);
};

// A visible class with items.
template <class Base>
class OzrItemControl : public Base, public ItemOwner {
public:
    OzrItemControl(IOzrContext& context, const OzrClassDescriptor& itsClass, std::string_view name)
        : Base(context, itsClass, name), ItemOwner(static_cast<OzrDisplayObjectBase&>(*this)) {}

    bool SetProperty(int id, const OzrData& value, bool notify) override {
        return id == PropertyId::Value ? SetValue(value, notify) : Base::SetProperty(id, value, notify);
    }
    bool ClearValue() override { return ClearQuietly(false); } // 0 would be an item
    bool OnChildAdded(OzrNode& child) override {
        if (IsItem(child)) FollowAdded(*AsObject(&child));
        return Base::OnChildAdded(child);
    }
    bool OnChildRemoved(OzrNode& child) override {
        if (IsItem(child)) FollowRemoved(*AsObject(&child));
        return Base::OnChildRemoved(child);
    }
    bool Update() override { return ForgetLastItem(), Base::Update(); }

protected:
    OzrItemControl(const OzrItemControl& source)
        : Base(source), ItemOwner(static_cast<OzrDisplayObjectBase&>(*this), source) {}
};

// One of the items. Its owner decides what becomes of the others when it is selected.
template <class Base>
class OzrChoiceItem : public Base {
public:
    using Base::Base;

    bool SetProperty(int id, const OzrData& value, bool notify) override {
        ItemOwner* owner = id == ControlId::Selected ? ItemOwner::Of(*this) : nullptr;
        return owner ? owner->SelectItem(*this, value.ToBoolean(), notify)
                     : Base::SetProperty(id, value, notify);
    }
    bool OnBindingDependency(OzrTrigger& binding, int property) override {
        return property != ControlId::Selected || ItemOwner::DependOnOwner(*this, binding);
    }

protected:
    OzrChoiceItem(const OzrChoiceItem& source) : Base(source) {}
};
