#include "engine/core/object/ozr_node.h"

#include "engine/core/object/child_index.h"
#include "engine/core/object/ozr_node_manager.h"
#include "engine/core/value/ozr_exception.h"

#include <algorithm>

namespace {

constexpr int ManyChildren = 8; // up to here a look-up walks the list

uint32_t IdentityOf(const OzrNode* node) {
    return node ? node->Identity() : 0;
}

} // namespace

OzrNode::ChildList::ChildList() = default;
OzrNode::ChildList::~ChildList() = default;

OzrNode::OzrNode(std::string_view name) : name_(name), nameHash_(HashName(name)) {}

OzrNode::OzrNode(const OzrNode& source)
    : name_(source.name_),
      nameHash_(source.nameHash_),
      arrayIndex_(source.arrayIndex_),
      kind_(source.kind_),
      isDeleted_(source.isDeleted_) {
    if (source.manager_) source.manager_->Register(*this);
}

OzrNode::~OzrNode() {
    if (manager_) manager_->Withdraw(*this); // a constructor has failed
    while (LetGoOfOne()) {
    }
    ForgetNamesAround(); // another node may get this memory
}

void OzrNode::ReleaseLast() {
    if (manager_)
        manager_->ReleaseLast(*this);
    else if (count_.load(std::memory_order_relaxed) > 0)
        ReleaseOrphan();
}

void OzrNode::ReleaseOrphan() {
    if (count_.fetch_sub(1, std::memory_order_acq_rel) == 1 && isOrphan_) delete this;
}

// Who still holds an element keeps all that is in it, also when its array goes: the instances of a member
// stay in their elements, and only the member forgets them.
bool OzrNode::LetGoOfOne() {
    if (isFolded_) return ForgetFolded(), true;
    if (OzrNode* element = FirstElement()) {
        if (kind_ != NodeKind::Template) return RemoveArrayElement(*element);
        UnlinkElement(*element);
        element->Release();
    } else if (OzrNode* child = FirstChild()) {
        if (child->isInElementList_) return child->arrayOwner_->RemoveArrayElement(*child);
        child->LeaveParent();
    } else {
        return false;
    }
    return true;
}

void OzrNode::SetName(std::string_view name) {
    UnfoldParent();
    name_ = NodeName(name);
    nameHash_ = HashName(name);
    ForgetNamesAround();
    if (isInChildList_) parent_->ForgetChildNames();
}

// Arrays and their elements have members of their own.
void OzrNode::SetKind(NodeKind kind) {
    if (std::exchange(kind_, kind) != kind) ChildrenChanged();
}

void OzrNode::ForgetChildNames() {
    if (children_) children_->index.reset();
    ChildrenChanged();
}

OzrNode* OzrNode::FindChild(const NameKey& name) const {
    Unfold();
    if (!children_) return nullptr;
    ChildList& children = *children_;
    if (children.index) return children.index->Find(name);
    int passed = 0;
    OzrNode* child = children.first;
    for (; child && !child->IsNamed(name); child = child->next_) passed++;
    if (passed > ManyChildren) {
        children.index = std::make_unique<ChildIndex>();
        for (OzrNode* each = children.first; each; each = each->next_) children.index->Append(*each);
    }
    return child;
}

OzrNode* OzrNode::FindNextNamesake(const OzrNode& child) const {
    Unfold();
    const NameKey name = child.Key();
    const bool isIndexed = children_ && children_->index;
    OzrNode* next = isIndexed ? child.nextNamesake_ : child.next_;
    while (next && !next->IsNamed(name)) next = isIndexed ? next->nextNamesake_ : next->next_;
    return next;
}

void OzrNode::LinkChild(OzrNode& child, OzrNode* before) {
    ChildList& children = Children();
    OzrNode* previous = before ? before->previous_ : children.last;
    child.previous_ = previous;
    child.next_ = before;
    (previous ? previous->next_ : children.first) = &child;
    (before ? before->previous_ : children.last) = &child;
    child.SetParent(this);
    child.isInChildList_ = true;
    if (before)
        children.index.reset();
    else if (children.index)
        children.index->Append(child);
    ChildrenChanged();
}

void OzrNode::UnlinkChild(OzrNode& child) {
    if (children_->index) children_->index->Remove(child);
    (child.previous_ ? child.previous_->next_ : children_->first) = child.next_;
    (child.next_ ? child.next_->previous_ : children_->last) = child.previous_;
    child.previous_ = child.next_ = nullptr;
    child.isInChildList_ = false;
    ChildrenChanged();
}

void OzrNode::LeaveParent() {
    // The elements of an array have its parent as theirs.
    if (IsArray())
        for (OzrNode* element = FirstElement(); element; element = element->nextElement_)
            element->SetParent(nullptr);
    OzrNode* parent = parent_;
    SetParent(nullptr);
    if (!isInChildList_) return;
    parent->UnlinkChild(*this);
    Release();
}

void OzrNode::LinkElement(OzrNode& element, OzrNode* before) {
    ElementList& all = Elements();
    if (all.living && !element.isDeleted_ && (!before || KeepsLivingElements())) {
        const size_t position = before ? before->PositionAmong(*all.living) : all.living->size();
        all.living->insert(all.living->begin() + static_cast<ptrdiff_t>(position), &element);
        element.lastPosition_ = static_cast<uint32_t>(position);
    }
    OzrNode* previous = before ? before->previousElement_ : all.last;
    element.previousElement_ = previous;
    element.nextElement_ = before;
    (previous ? previous->nextElement_ : all.first) = &element;
    (before ? before->previousElement_ : all.last) = &element;
    element.arrayOwner_ = this;
    element.isInElementList_ = true;
    element.AddRef();
}

const std::vector<OzrNode*>& OzrNode::LivingElements() const {
    ElementList& all = Elements();
    all.wereAsked = true;
    if (!all.living) {
        auto living = std::make_unique<std::vector<OzrNode*>>();
        for (OzrNode* element = all.first; element; element = element->nextElement_) {
            element->lastPosition_ = static_cast<uint32_t>(living->size());
            if (!element->isDeleted_) living->push_back(element);
        }
        all.living = std::move(living);
    }
    return *all.living;
}

// For a change in the middle. The list follows while somebody looks at it in between; else it is made anew.
bool OzrNode::KeepsLivingElements() {
    ElementList& all = Elements();
    if (!std::exchange(all.wereAsked, false)) all.living.reset();
    return all.living != nullptr;
}

size_t OzrNode::PositionInArray() const {
    if (!isInElementList_) return 0;
    return PositionAmong(arrayOwner_->LivingElements());
}

// An element is sought from where it last stood, in both directions.
size_t OzrNode::PositionAmong(const std::vector<OzrNode*>& living) const {
    const OzrNode* sought = this;
    while (sought && sought->isDeleted_) sought = sought->nextElement_;
    if (!sought) return living.size();
    const size_t start = std::min<size_t>(sought->lastPosition_, living.size() - 1);
    for (size_t distance = 0;; distance++)
        for (const size_t position : {start + distance, start - distance})
            if (position < living.size() && living[position] == sought)
                return sought->lastPosition_ = static_cast<uint32_t>(position);
}

void OzrNode::SetDeleted(bool deleted) {
    UnfoldParent();
    if (isInElementList_ && deleted != isDeleted_) {
        auto& living = arrayOwner_->Elements().living;
        if (deleted && arrayOwner_->KeepsLivingElements())
            living->erase(living->begin() + static_cast<ptrdiff_t>(PositionAmong(*living)));
        else
            living.reset();
    }
    isDeleted_ = deleted;
    if (isInChildList_) parent_->ChildrenChanged();
}

void OzrNode::UnlinkElement(OzrNode& element) {
    ElementList& all = Elements();
    if (!element.isDeleted_) all.living.reset();
    (element.previousElement_ ? element.previousElement_->nextElement_ : all.first) = element.nextElement_;
    (element.nextElement_ ? element.nextElement_->previousElement_ : all.last) = element.previousElement_;
    element.previousElement_ = element.nextElement_ = element.arrayOwner_ = nullptr;
    element.isInElementList_ = false;
}

bool OzrNode::InsertBefore(OzrNode& child, OzrNode* reference) {
    Unfold();
    child.Unfold(); // only what stands alone is folded
    if (reference && (reference->parent_ != this || !reference->isInChildList_))
        throw OzrException("node: insertBefore faild");
    child.AddRef();
    LinkChild(child, reference);
    OnChildAdded(child);
    return true;
}

bool OzrNode::AppendArrayElement(OzrNode& element, OzrNode* after) {
    if (after && after->arrayOwner_ != this) throw OzrException("node: appendArray faild");
    LinkElement(element, after ? after->nextElement_ : FirstElement());
    element.SetParent(parent_);
    return !parent_ || parent_->OnChildAdded(element);
}

bool OzrNode::InsertArrayElement(OzrNode& element, OzrNode* before) {
    if (before && before->arrayOwner_ != this) throw OzrException("node: appendArray faild");
    LinkElement(element, before);
    element.SetParent(parent_);
    if (!parent_ || parent_->OnChildAdded(element)) return true;
    RemoveArrayElement(element);
    return false;
}

bool OzrNode::RemoveChild(OzrNode& child) {
    Unfold();
    if (child.parent_ != this || !child.isInChildList_) return false;
    if (child.kind_ == NodeKind::Template)
        for (OzrNode* instance = child.FirstElement(); instance; instance = instance->nextElement_)
            instance->LeaveParent();
    child.LeaveParent();
    return true;
}

bool OzrNode::RemoveArrayElement(OzrNode& element) {
    if (element.arrayOwner_ != this || !element.isInElementList_) return false;
    element.LeaveParent();
    UnlinkElement(element);
    element.Release();
    return true;
}

bool OzrNode::IsBelow(const OzrNode& other) const {
    const OzrNode* node = this;
    while (node && node != &other) node = node->parent_;
    return node != nullptr;
}

const OzrNode* OzrNode::LivingTop() const {
    const OzrNode* node = this;
    while (!node->isDeleted_ && node->parent_) node = node->parent_;
    return node->isDeleted_ ? nullptr : node;
}

std::string OzrNode::GetPathOrDefault(std::string_view unnamed) const {
    std::vector<const OzrNode*> line;
    for (const OzrNode* node = this; node; node = node->parent_) line.push_back(node);
    std::string path;
    for (auto node = line.rbegin(); node != line.rend(); ++node) {
        if (node != line.rbegin()) path += '.';
        path += (*node)->Name().empty() ? unnamed : std::string_view((*node)->Name());
    }
    return path;
}

void OzrNode::Dump(std::FILE* file) const {
    std::fprintf(file, "node:\tname:%s addr:%8.8x rc:%d tp:%d s:%d sc:%d\n", Name().c_str(), Identity(),
                 RefCount(), static_cast<int>(kind_), sequence_, children_ ? children_->counter : 0);
    std::fprintf(file, "link:\tpa:%8.8x nx:%8.8x pr:%8.8x ch:%8.8x\n", IdentityOf(parent_), IdentityOf(next_),
                 IdentityOf(previous_), IdentityOf(children_ ? children_->first : nullptr));
    std::fprintf(file, "type:\ttp:%8.8x bg:%8.8x nx:%8.8x\n", IdentityOf(arrayOwner_),
                 IdentityOf(FirstElement()), IdentityOf(nextElement_));
}
