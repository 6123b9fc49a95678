// The tree of counted nodes under every script object, and the manager that owns and sweeps them.
#pragma once

#include "engine/core/classes/name_key.h"
#include "engine/core/object/identity.h"
#include "engine/core/object/node_name.h"
#include "engine/core/object/shape.h"

#include <cstdio>
#include <memory>
#include <utility>
#include <vector>

class ChildIndex;
class OzrNodeManager;

// What a node is in a declared array.
enum class NodeKind : uint8_t {
    Plain = 0,
    Template = 1, // a member declared inside an array: every element gets an instance of it
    Array = 2,
    Element = 3,
};

// Each place in a child list and in an element list holds one count on the node in it.
class OzrNode {
public:
    explicit OzrNode(std::string_view name);
    virtual ~OzrNode();
    OzrNode& operator=(const OzrNode&) = delete;

    // A new node of the same class and state in the same manager; the caller holds its first count. Null for
    // classes whose objects cannot be copied.
    virtual OzrNode* Clone() const { return nullptr; }
    virtual bool OnChildAdded(OzrNode&) { return true; }
    virtual bool OnChildRemoved(OzrNode&) { return true; }
    virtual void OnLastRelease() {}
    // Lets go of every node that this one holds in its values. Nodes that hold each other are freed by it
    // when their manager ends.
    virtual void ForgetNodes() {}
    virtual void Dump(std::FILE* file) const;

    void AddRef() { count_.fetch_add(1, std::memory_order_relaxed); }
    void Release() {
        int32_t count = count_.load(std::memory_order_relaxed);
        while (count > 1)
            if (count_.compare_exchange_weak(count, count - 1, std::memory_order_acq_rel)) return;
        ReleaseLast();
    }
    int32_t RefCount() const { return count_.load(std::memory_order_relaxed); }

    const std::string& Name() const { return name_.Text(); }
    NameKey Key() const { return {Name(), nameHash_}; }
    void SetName(std::string_view name);
    bool IsNamed(const NameKey& name) const {
        return name.hash == nameHash_ && name.Names(Name(), nameHash_);
    }

    // The number that stands for this node in dumps, paths and the debugger.
    uint32_t Identity() const { return identity_.Get(); }

    OzrNode* Parent() const { return parent_; }
    OzrNode* NextSibling() const { return UnfoldParent(), next_; }
    OzrNode* PreviousSibling() const { return UnfoldParent(), previous_; }
    OzrNode* FirstChild() const { return Unfold(), children_ ? children_->first : nullptr; }
    OzrNode* LastChild() const { return Unfold(), children_ ? children_->last : nullptr; }
    OzrNode* FirstElement() const { return elements_ ? elements_->first : nullptr; }
    OzrNode* LastElement() const { return elements_ ? elements_->last : nullptr; }
    OzrNode* NextElement() const { return nextElement_; }
    OzrNode* PreviousElement() const { return previousElement_; }
    OzrNode* ArrayOwner() const { return arrayOwner_; }
    NodeKind Kind() const { return kind_; }
    bool IsArray() const { return kind_ == NodeKind::Array; }
    int32_t ArrayIndex() const { return arrayIndex_; }
    int32_t SequenceNumber() const { return sequence_; }
    OzrNodeManager* Manager() const { return manager_; }

    // Deleted by a script: stays linked until the views have followed.
    bool IsDeleted() const { return isDeleted_; }

    // The elements of an array that are not deleted, by position.
    OzrNode* LivingElement(size_t position) const {
        const auto& living = LivingElements();
        return position < living.size() ? living[position] : nullptr;
    }
    size_t CountLivingElements() const { return LivingElements().size(); }
    size_t PositionInArray() const; // of an element

    // Another one with every child that comes, goes, is renamed or deleted.
    Shape GetShape() const { return shape_; }

    // Somebody remembers what names mean from here, by this node's address: whatever may change that makes a
    // new shape from now on, also the node's end.
    void RememberNamesAround() {
        for (OzrNode* each = this; each; each = each->parent_) each->areNamesKnown_ = true;
    }

    OzrNode* FindChild(const NameKey& name) const;
    OzrNode* FindNextNamesake(const OzrNode& child) const;      // the next child that has that child's name
    bool InsertBefore(OzrNode& child, OzrNode* reference);      // at the end without a reference
    bool AppendArrayElement(OzrNode& element, OzrNode* after);  // at the front without one
    bool InsertArrayElement(OzrNode& element, OzrNode* before); // at the end without one
    bool RemoveChild(OzrNode& child);
    bool RemoveArrayElement(OzrNode& element);

    bool IsBelow(const OzrNode& other) const; // true for the node itself
    // The topmost node above, or the node itself. Null when anything on the way there is deleted.
    const OzrNode* LivingTop() const;
    std::string GetPath() const { return GetPathOrDefault({}); }
    std::string GetPathOrDefault(std::string_view unnamed) const;

protected:
    OzrNode(const OzrNode& source); // for Clone: name and array place, no links
    void SetDeleted(bool deleted);
    void SetShape(Shape shape) { shape_ = shape; }

    // A folded node makes its children when somebody looks at them. Some may be there before: they know their
    // parent, and are not in its list yet.
    void SetFolded(bool isFolded) { isFolded_ = isFolded; }
    virtual void MakeChildren() {}
    virtual void ForgetFolded() {}
    void SetParentOfUnlisted(OzrNode& child, OzrNode* parent) { child.SetParent(parent); }

private:
    friend class ChildIndex;
    friend class OzrNodeManager;

    void Unfold() const {
        if (isFolded_) const_cast<OzrNode*>(this)->MakeChildren();
    }
    void UnfoldParent() const {
        if (parent_) parent_->Unfold();
    }
    void ReleaseLast();
    void ReleaseOrphan();
    bool LetGoOfOne(); // element or child; false when there is none

    void LinkChild(OzrNode& child, OzrNode* before);
    void UnlinkChild(OzrNode& child);
    void LeaveParent(); // the child list too, when the node is in one
    void LinkElement(OzrNode& element, OzrNode* before);
    void UnlinkElement(OzrNode& element);
    void ForgetChildNames();
    void ChildrenChanged() { shape_ = NewShape(); }
    void SetParent(OzrNode* parent) {
        parent_ = parent;
        ForgetNamesAround();
    }
    void ForgetNamesAround() const {
        if (areNamesKnown_) NewShape();
    }
    void SetKind(NodeKind kind);
    const std::vector<OzrNode*>& LivingElements() const;
    bool KeepsLivingElements();
    size_t PositionAmong(const std::vector<OzrNode*>& living) const;

    // Most nodes have no children, and are no arrays.
    struct ChildList {
        OzrNode* first = nullptr;
        OzrNode* last = nullptr;
        int32_t counter = 0;
        std::unique_ptr<ChildIndex> index; // made by a look-up among many children
        ChildList();
        ~ChildList();
    };
    struct ElementList {
        OzrNode* first = nullptr;
        OzrNode* last = nullptr;
        std::unique_ptr<std::vector<OzrNode*>> living;
        bool wereAsked = false; // the living ones, since they last changed
    };
    ChildList& Children() const {
        if (!children_) children_ = std::make_unique<ChildList>();
        return *children_;
    }
    ElementList& Elements() const {
        if (!elements_) elements_ = std::make_unique<ElementList>();
        return *elements_;
    }

    NodeName name_;
    Shape shape_ = 0;
    OzrNodeManager* manager_ = nullptr;
    OzrNode* nextInManager_ = nullptr;
    OzrNode* previousInManager_ = nullptr;
    OzrNode* parent_ = nullptr;
    OzrNode* next_ = nullptr;
    OzrNode* previous_ = nullptr;
    OzrNode* nextElement_ = nullptr;
    OzrNode* previousElement_ = nullptr;
    OzrNode* arrayOwner_ = nullptr;
    OzrNode* nextNamesake_ = nullptr;
    mutable std::unique_ptr<ChildList> children_;
    mutable std::unique_ptr<ElementList> elements_;

    uint32_t nameHash_;
    int32_t arrayIndex_ = -1; // of an array, its instances and elements: the declared count
    int32_t sequence_ = 0;
    std::atomic<int32_t> count_{0};
    IdentityNumber identity_;
    mutable uint32_t lastPosition_ = 0; // among the living elements, when it was last asked for
    NodeKind kind_ = NodeKind::Plain;
    bool isInChildList_ = false;
    bool isInElementList_ = false;
    bool isDeleted_ = false;
    bool isFolded_ = false;
    bool awaitsSweep_ = false;
    bool isOrphan_ = false; // outlived its manager: deletes itself
    bool areNamesKnown_ = false;
};

// A counted handle on a node.
template <class Node = OzrNode>
class NodeRef {
public:
    NodeRef() = default;
    explicit NodeRef(Node* node) : node_(node) {
        if (node_) node_->AddRef();
    }
    // Takes over the count that a factory or Clone handed out.
    static NodeRef Adopt(Node* node) {
        NodeRef ref;
        ref.node_ = node;
        return ref;
    }
    NodeRef(const NodeRef& other) : NodeRef(other.node_) {}
    NodeRef(NodeRef&& other) noexcept : node_(std::exchange(other.node_, nullptr)) {}
    NodeRef& operator=(NodeRef other) noexcept {
        std::swap(node_, other.node_);
        return *this;
    }
    ~NodeRef() {
        if (node_) node_->Release();
    }

    Node* get() const { return node_; }
    Node* operator->() const { return node_; }
    Node& operator*() const { return *node_; }
    explicit operator bool() const { return node_ != nullptr; }
    Node* Detach() { return std::exchange(node_, nullptr); } // hands the count to the caller

private:
    Node* node_ = nullptr;
};
