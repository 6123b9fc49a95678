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
    // What stands in the same place of the array's counterpart.
    virtual OzrObject* CurrentItem() const { return Current(); }

protected:
    OzrObject* First() override;
    OzrObject* Step() override;
};

// The elements of the first array of a class under a visible object.
class OzrObjectClassArrayWalker : public OzrObjectArrayWalker {
public:
    OzrObjectClassArrayWalker(OzrObject* parent, const NameKey& className);
};

// All instances of a member of an array, and beside each that instance of another member which belongs to the
// same element.
class OzrObjectSymmetryWalker : public OzrObjectArrayWalker {
public:
    OzrObjectSymmetryWalker(OzrObject* member, OzrObject* partner)
        : OzrObjectArrayWalker(member), partner_(partner) {}
    OzrObject* CurrentItem() const override;

protected:
    OzrObject* First() override { return AsObject(start_->FirstElement()); }
    bool Accept(const OzrObject& object) const override { return !object.IsArray(); }

private:
    OzrObject* partner_;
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

// For a binding on an array or a member of one, and the object whose script binds it; null for plain objects.
std::unique_ptr<OzrObjectArrayWalker> NewArrayWalker(OzrObject& array, OzrObject* partner);

// One property of all objects that a reference designates.
class OzrPropertyIterator {
public:
    explicit OzrPropertyIterator(const OzrData& reference);
    bool Next(OzrData& result);

private:
    int property_ = 0;
    NodeRef<OzrObject> single_;
    NodeRef<OzrObject> array_;
    std::unique_ptr<OzrNodeWalker> walker_;
};
