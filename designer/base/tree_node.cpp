#include "designer/base/tree_node.h"

#include <algorithm>

size_t TTreeNode::IndexInParent() const {
    if (!parent_) return 0;
    const auto& siblings = parent_->children_;
    return static_cast<size_t>(std::ranges::find(siblings, this, &Owned::get) - siblings.begin());
}

bool TTreeNode::IsInside(const TTreeNode& top) const {
    const TTreeNode* node = this;
    while (node && node != &top) node = node->parent_;
    return node != nullptr;
}

bool TTreeNode::Accepts(const TTreeNode& child) {
    return CanAddChild(child) && (children_.empty() || children_.back()->CanInsertAfter(child));
}

TTreeNode* TTreeNode::Link(size_t index, Owned node) {
    node->parent_ = this;
    return children_.insert(children_.begin() + static_cast<ptrdiff_t>(index), std::move(node))->get();
}

TTreeNode::Owned TTreeNode::Unlink() {
    const auto place = parent_->children_.begin() + static_cast<ptrdiff_t>(IndexInParent());
    Owned self = std::move(*place);
    parent_->children_.erase(place);
    return self;
}

TTreeNode* TTreeNode::Append(Owned node) {
    return Accepts(*node) ? Link(children_.size(), std::move(node)) : nullptr;
}

TTreeNode* TTreeNode::InsertBefore(Owned node) {
    return parent_ && CanInsertBefore(*node) ? parent_->Link(IndexInParent(), std::move(node)) : nullptr;
}

TTreeNode* TTreeNode::InsertAfter(Owned node) {
    return parent_ && CanInsertAfter(*node) ? parent_->Link(IndexInParent() + 1, std::move(node)) : nullptr;
}

TTreeNode* TTreeNode::CreateChild() {
    TTreeNode* child = CanCreateChild() ? Append(std::make_unique<TTreeNode>()) : nullptr;
    if (child) child->OnInserted();
    return child;
}

bool TTreeNode::MoveTo(TTreeNode& newParent) {
    if (!parent_ || newParent.IsInside(*this) || !CanMoveTo(newParent) || !newParent.Accepts(*this))
        return false;
    Owned self = Unlink();
    newParent.Link(newParent.children_.size(), std::move(self));
    return true;
}

bool TTreeNode::SwapWith(TTreeNode& other) {
    if (!parent_ || !other.parent_ || IsInside(other) || other.IsInside(*this) || !CanSwap(other))
        return false;
    std::swap(parent_->children_[IndexInParent()], other.parent_->children_[other.IndexInParent()]);
    std::swap(parent_, other.parent_);
    return true;
}

bool TTreeNode::ReplaceWith(Owned node) {
    if (!parent_ || !CanReplace(*node) || !SaveModifiedTree()) return false;
    node->parent_ = parent_;
    std::swap(parent_->children_[IndexInParent()], node);
    return true;
}

void TTreeNode::Delete() {
    OnDelete();
    while (!children_.empty()) children_.front()->Delete();
    const Owned self = parent_ ? Unlink() : nullptr;
    OnUnlinked();
}

// Both walks count instead of iterating: saving under a new name adds a node on the way.
TTreeNode* TTreeNode::Broadcast(const Visitor& visit) {
    for (size_t index = children_.size(); index-- > 0;) {
        if (index >= children_.size()) continue;
        if (TTreeNode* consumer = children_[index]->Broadcast(visit)) return consumer;
    }
    return visit(*this) ? this : nullptr;
}

bool TTreeNode::SaveModifiedTree() {
    const auto askBelow = [](const auto& self, TTreeNode& node) -> bool {
        for (size_t index = 0; index < node.children_.size(); ++index) {
            if (!self(self, *node.children_[index])) return false;
        }
        for (size_t index = node.children_.size(); index-- > 0;) {
            if (index < node.children_.size() && !node.children_[index]->CanDelete()) return false;
        }
        return true;
    };
    return askBelow(askBelow, *this) && CanDelete();
}
