// A node of an ordered tree that owns its children.
#pragma once

#include <functional>
#include <memory>
#include <vector>

class TTreeNode {
public:
    TTreeNode() = default;
    virtual ~TTreeNode() = default; // takes the children with it, without their hooks
    TTreeNode(const TTreeNode&) = delete;
    TTreeNode& operator=(const TTreeNode&) = delete;

    using Owned = std::unique_ptr<TTreeNode>;

    TTreeNode* Parent() const { return parent_; }
    const std::vector<Owned>& Children() const { return children_; }
    size_t IndexInParent() const;
    bool IsInside(const TTreeNode& top) const; // is it, or lies below it

    // They answer the linked node; a refused one is destroyed, and the answer is null.
    template <class Node>
    Node* AddChild(std::unique_ptr<Node> node) {
        return static_cast<Node*>(Append(std::move(node)));
    }
    TTreeNode* InsertBefore(Owned node);
    TTreeNode* InsertAfter(Owned node);
    TTreeNode* CreateChild();

    bool MoveTo(TTreeNode& newParent); // as its last child; never into the node's own subtree
    bool SwapWith(TTreeNode& other);
    bool ReplaceWith(Owned node); // this node and its subtree are gone afterwards

    // Asks nobody. OnDelete runs from the top down, OnUnlinked from the bottom up; then the node is gone,
    // unless it is a root, which its holder destroys.
    void Delete();

    // Children from the last to the first, each node after its descendants, until the visitor answers true.
    // The answer is the node at which it did.
    using Visitor = std::function<bool(TTreeNode&)>;
    TTreeNode* Broadcast(const Visitor& visit);

    // Asks CanDelete of each node after its descendants and its following siblings, until one refuses.
    bool SaveModifiedTree();

protected:
    virtual bool CanInsertBefore(const TTreeNode&) { return true; }
    virtual bool CanInsertAfter(const TTreeNode&) { return true; }
    virtual bool CanAddChild(const TTreeNode&) { return true; }
    virtual bool CanSwap(const TTreeNode&) { return true; }
    virtual bool CanReplace(const TTreeNode&) { return true; }
    virtual bool CanCreateChild() { return true; }
    virtual bool CanMoveTo(const TTreeNode&) { return true; }
    virtual bool CanDelete() { return true; }
    virtual void OnInserted() {}
    virtual void OnDelete() {}
    virtual void OnUnlinked() {} // Parent() still answers

private:
    bool Accepts(const TTreeNode& child);
    TTreeNode* Append(Owned node);
    TTreeNode* Link(size_t index, Owned node);
    Owned Unlink();

    TTreeNode* parent_ = nullptr;
    std::vector<Owned> children_;
};
