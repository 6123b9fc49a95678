// The tree of counted nodes under every script object, and the manager that owns and sweeps them.
#pragma once

#include <atomic>
#include <cstdint>
#include <cstdio>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>

class OzrNodeManager;

// What a node is in a declared array.
enum class NodeKind : uint8_t {
    Plain = 0,
    Template = 1, // a member declared inside an array: every element gets an instance of it
    Array = 2,
    Element = 3,
};

class OzrNode {
public:
    explicit OzrNode(std::string_view name);
    virtual ~OzrNode();
    OzrNode& operator=(const OzrNode&) = delete;

    // A new node of the same class and state in the same manager; the caller holds its first count.
    virtual OzrNode* Clone() const { return nullptr; }
    virtual bool OnChildAdded(OzrNode&) { return true; }
    virtual bool OnChildRemoved(OzrNode&) { return true; }
    virtual void OnLastRelease() {}
    virtual void Dump(std::FILE*) const {}

    void AddRef() { count_.fetch_add(1, std::memory_order_relaxed); }
    void Release() {
        int32_t count = count_.load(std::memory_order_relaxed);
        while (count > 1)
            if (count_.compare_exchange_weak(count, count - 1, std::memory_order_acq_rel)) return;
        ReleaseLast();
    }
    int32_t RefCount() const { return count_.load(std::memory_order_relaxed); }

    const std::string& Name() const { return name_; }
    void SetName(std::string_view name);
    bool IsNamed(std::string_view name, uint32_t hash) const; // ignoring ASCII letter case

    // The number that stands for this node in dumps, paths and the debugger: given when first asked for.
    uint32_t Identity() const;

    OzrNode* Parent() const { return parent_; }
    OzrNode* NextSibling() const { return next_; }
    OzrNode* PreviousSibling() const { return previous_; }
    OzrNode* FirstChild() const { return firstChild_; }
    OzrNode* FirstElement() const { return firstElement_; }
    OzrNode* NextElement() const { return nextElement_; }
    OzrNode* ArrayOwner() const { return arrayOwner_; }
    NodeKind Kind() const { return kind_; }
    int32_t ArrayIndex() const { return arrayIndex_; }
    int32_t SequenceNumber() const { return sequence_; }
    OzrNodeManager* Manager() const { return manager_; }

    // Grows with every child that comes, goes or is renamed: caches of look-ups below this node compare it.
    uint32_t ChildrenVersion() const { return childrenVersion_; }

    OzrNode* FindChild(std::string_view name) const;
    bool InsertBefore(OzrNode& child, OzrNode* reference);
    bool AppendArrayElement(OzrNode& element, OzrNode* after);
    bool InsertArrayElement(OzrNode& element, OzrNode* before);
    bool RemoveChild(OzrNode& child);
    bool RemoveArrayElement(OzrNode& element);

    std::string GetPath() const;
    std::string GetPathOrDefault(std::string_view unnamed) const;

protected:
    OzrNode(const OzrNode& source); // for Clone: name and array place, no links

private:
    friend class OzrNodeManager;
    struct ChildIndex; // children by name, kept above a handful of them

    void ReleaseLast();

    std::string name_;
    uint32_t nameHash_ = 0;
    int32_t arrayIndex_ = -1;
    int32_t sequence_ = 0;
    int32_t childCounter_ = 0;
    uint32_t childrenVersion_ = 0;
    NodeKind kind_ = NodeKind::Plain;
    bool uncounted_ = false;
    std::atomic<int32_t> count_{0};
    mutable std::atomic<uint32_t> identity_{0};
    OzrNodeManager* manager_ = nullptr;
    OzrNode* nextInManager_ = nullptr;
    OzrNode* parent_ = nullptr;
    OzrNode* next_ = nullptr;
    OzrNode* previous_ = nullptr;
    OzrNode* firstChild_ = nullptr;
    OzrNode* lastChild_ = nullptr;
    OzrNode* firstElement_ = nullptr;
    OzrNode* lastElement_ = nullptr;
    OzrNode* nextElement_ = nullptr;
    OzrNode* arrayOwner_ = nullptr;
    std::unique_ptr<ChildIndex> childIndex_;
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

private:
    Node* node_ = nullptr;
};
