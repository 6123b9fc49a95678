// The ways to go through a tree of objects. A walker holds no counts: what it stands on must not leave the
// tree before the next step, except in the leave callback.
#pragma once

#include "engine/core/object/ozr_object.h"

class OzrNodeWalker {
public:
    // Hears of every object when nothing below it is left to visit.
    using LeaveCallback = std::function<void(OzrObject&)>;

    explicit OzrNodeWalker(OzrObject* start) : start_(start) {}
    virtual ~OzrNodeWalker() = default;

    OzrObject* Current() const { return current_; }
    void SetCurrent(OzrObject* object) { current_ = object; } // null: starts over
    void SetLeaveCallback(LeaveCallback callback) { leave_ = std::move(callback); }

    OzrObject* MoveNext();     // null at the end; then it starts over
    OzrObject* MovePrevious(); // from the first one to the last

protected:
    virtual OzrObject* First() = 0;
    virtual OzrObject* Step() = 0; // from the current object, whether accepted or not
    virtual bool Accept(const OzrObject&) const { return true; }
    void Leave(OzrObject& object) const {
        if (leave_) leave_(object);
    }

    OzrObject* start_;

private:
    OzrObject* current_ = nullptr;
    LeaveCallback leave_;
};

// The start with everything below it. An array's members come before its elements.
class OzrObjectWalker : public OzrNodeWalker {
public:
    using OzrNodeWalker::OzrNodeWalker;

protected:
    OzrObject* First() override { return start_; }
    OzrObject* Step() override;
    virtual OzrObject* FirstChildOf(const OzrObject& object) const { return AsObject(object.FirstChild()); }
    virtual OzrObject* NextSiblingOf(const OzrObject& object) const { return AsObject(object.NextSibling()); }
    virtual OzrObject* FirstElementOf(const OzrObject& object) const {
        return AsObject(object.FirstElement());
    }
    virtual OzrObject* NextElementOf(const OzrObject& object) const { return AsObject(object.NextElement()); }
};

// What waits for the synchronisation of views.
class OzrObjectSyncWalker : public OzrObjectWalker {
public:
    using OzrObjectWalker::OzrObjectWalker;

protected:
    OzrObject* FirstChildOf(const OzrObject& object) const override { return Skip(object.FirstChild()); }
    OzrObject* NextSiblingOf(const OzrObject& object) const override { return Skip(object.NextSibling()); }
    bool Accept(const OzrObject& object) const override { return object.IsChanged(); }

private:
    static OzrObject* Skip(OzrNode* child);
};

// Visible objects that take the focus, round and round.
class OzrObjectFocusWalker : public OzrObjectWalker {
public:
    using OzrObjectWalker::OzrObjectWalker;
    OzrObject* NextObject();
    OzrObject* PreviousObject();

protected:
    OzrObject* FirstChildOf(const OzrObject& object) const override;
    bool Accept(const OzrObject& object) const override;
};

// Visible objects as they were declared.
class OzrObjectNextWalker : public OzrObjectFocusWalker {
public:
    using OzrObjectFocusWalker::OzrObjectFocusWalker;

protected:
    bool Accept(const OzrObject& object) const override;
};

// Without what belongs to arrays.
class OzrObjectTypeWalker : public OzrObjectWalker {
public:
    using OzrObjectWalker::OzrObjectWalker;

protected:
    bool Accept(const OzrObject& object) const override { return !object.ArrayOwner(); }
};

// The visible parts of a tab page whose windows show.
class OzrTabFormWalker : public OzrObjectWalker {
public:
    using OzrObjectWalker::OzrObjectWalker;

protected:
    OzrObject* FirstChildOf(const OzrObject& object) const override { return Skip(object.FirstChild()); }
    OzrObject* NextSiblingOf(const OzrObject& object) const override { return Skip(object.NextSibling()); }
    OzrObject* NextElementOf(const OzrObject&) const override { return nullptr; }

private:
    static OzrObject* Skip(OzrNode* child);
};

// The children of the start; behind an array its elements.
class OzrObjectChildWalker : public OzrNodeWalker {
public:
    using OzrNodeWalker::OzrNodeWalker;

protected:
    OzrObject* First() override { return AsObject(start_->FirstChild()); }
    OzrObject* Step() override;
};

class OzrObjectClassWalker : public OzrObjectChildWalker {
public:
    OzrObjectClassWalker(OzrObject* parent, const NameKey& className);

protected:
    bool Accept(const OzrObject& object) const override { return class_ && object.IsKindOfClass(*class_); }

private:
    const OzrClassDescriptor* class_;
};

class OzrObjectChildTypeWalker : public OzrObjectChildWalker {
public:
    using OzrObjectChildWalker::OzrObjectChildWalker;

protected:
    bool Accept(const OzrObject& object) const override {
        return object.Kind() == NodeKind::Plain || object.IsArray();
    }
};

class OzrObjectVisualWalker : public OzrObjectChildWalker {
public:
    using OzrObjectChildWalker::OzrObjectChildWalker;

protected:
    bool Accept(const OzrObject& object) const override;
};

// The children that their parent paints.
class OzrObjectOwnerDrawWalker : public OzrObjectVisualWalker {
public:
    using OzrObjectVisualWalker::OzrObjectVisualWalker;

protected:
    bool Accept(const OzrObject& object) const override;
};

// The elements of an array; of an array inside an array, each instance with its elements.
class OzrObjectArrayWalker : public OzrNodeWalker {
public:
    using OzrNodeWalker::OzrNodeWalker;

protected:
    OzrObject* First() override;
    OzrObject* Step() override;
};

// The elements of the first array of a class under a visible object.
class OzrObjectClassArrayWalker : public OzrObjectArrayWalker {
public:
    OzrObjectClassArrayWalker(OzrObject* parent, const NameKey& className);
};

// The instances of a member that hang in living elements; of arrays, their elements.
class OzrObjectSubArrayWalker : public OzrObjectArrayWalker {
public:
    explicit OzrObjectSubArrayWalker(OzrObject* member);

protected:
    OzrObject* First() override { return AsObject(start_->FirstElement()); }
    bool Accept(const OzrObject& object) const override;

private:
    const OzrNode* enclosingArray_;
};

// What takes over what the array gets: its elements; for a member of an array all instances, with their
// elements where it is an array itself. False when one visit was, which is the last.
bool ForEachElement(const OzrObject& array, const std::function<bool(OzrObject&)>& visit);

// What is to the item as the partner is to the array or member that the item was made of: in the same
// element, or in the same place of another array. The partner itself when it has nothing to do with the
// array.
OzrObject& CounterpartOf(const OzrObject& item, const OzrObject& declared, OzrObject& partner);

// One property of all objects that a reference designates.
class OzrPropertyIterator {
public:
    explicit OzrPropertyIterator(const OzrData& reference);
    bool Next(OzrData& result);

private:
    void ListRows();
    OzrObject* NextObject();

    int property_ = 0;
    NodeRef<OzrObject> single_;
    NodeRef<OzrObject> array_;
    std::unique_ptr<OzrNodeWalker> walker_;
    std::vector<OzrObject*> listed_; // in place of a walker, the next one last
};
