#include "xml/dom/xml_node.h"

#include "xml/dom/xml_document.h"
#include "xml/dom/xml_dom_exception.h"
#include "xml/dom/xml_dom_implementation.h"
#include "xml/dom/xml_names.h"
#include "xml/dom/xml_ref.h"
#include "xml/dom/xml_tree_walker.h"
#include "xml/text/xml_width.h"
#include "xml/xpath/xml_path_selector.h"

#include <sanitizer/asan_interface.h>

#include <cassert>

// Trees can be deeper than the stack: whatever visits a whole tree is a loop along the links.

template <class Text>
xmlBasicNode<Text>::xmlBasicNode(int16_t nodeType)
    : nodeType_(nodeType), name_(&xmlBasicName<Text>::OfKind(nodeType)) {}

template <class Text>
xmlBasicNode<Text>::~xmlBasicNode() {
    if (hasRareParts_) ownerDocument_->rareParts_.erase(this);
}

template <class Text>
void xmlBasicNode<Text>::operator delete(xmlBasicNode* node, std::destroying_delete_t) {
    const bool isInDocumentMemory = node->isInDocumentMemory_;
    node->~xmlBasicNode();
    if (isInDocumentMemory)
        ASAN_POISON_MEMORY_REGION(node, sizeof(xmlBasicNode));
    else
        ::operator delete(node);
}

template <class Text>
void xmlBasicParentNode<Text>::DeleteChildren() {
    xmlBasicParentNode* parent = this;
    for (;;) {
        xmlBasicNode<Text>* node = parent->children_.first;
        if (node && node->nodeType_ == xmlNodeKinds::ELEMENT_NODE) {
            parent = static_cast<xmlBasicParentNode*>(node); // what is below it goes first
            continue;
        }
        if (!node) {
            if (parent == this) break;
            node = parent;
            parent = static_cast<xmlBasicParentNode*>(node->container_);
        }
        parent->children_.first = node->next_;
        delete node;
    }
    children_.last = nullptr;
}

// Holders

template <class Text>
void xmlBasicNode<Text>::AddRef() {
    const bool wasHeld = IsHeld();
    ++this->refCount_;
    if (!wasHeld) ownerDocument_->AddHolder();
}

template <class Text>
void xmlBasicNode<Text>::Release() {
    assert(IsHeld());
    --this->refCount_;
    if (!IsHeld()) ownerDocument_->LetGo(this);
}

template <class Text>
bool xmlBasicNode<Text>::IsUnreferenced() const {
    return CountHeld() == 0;
}

// Counts in the whole tree below and including this node.
template <class Text>
int xmlBasicNode<Text>::CountHeld() const {
    int held = 0;
    for (const xmlBasicNode* node = this; node; node = xmlNextNode(node, this)) {
        held += node->IsHeld() + ownerDocument_->HasHeldMap(*node);
        for (const xmlBasicNode* attribute : node->Attributes()) held += attribute->CountHeld();
        if (node->nodeType_ == ATTRIBUTE_NODE &&
            !static_cast<const xmlBasicAttr<Text>*>(node)->HasTextNodes())
            break;
    }
    return held;
}

// Changes to the tree

template <class Text>
bool xmlBasicNode<Text>::CanHaveChild(const xmlBasicNode* child) const {
    constexpr auto kinds = [](auto... kind) { return ((1 << kind) | ...); };
    constexpr int content = kinds(ELEMENT_NODE, TEXT_NODE, CDATA_SECTION_NODE, ENTITY_REFERENCE_NODE,
                                  PROCESSING_INSTRUCTION_NODE, COMMENT_NODE);
    int allowed = 0;
    switch (nodeType_) {
    case ELEMENT_NODE: allowed = content | kinds(DOCUMENT_FRAGMENT_NODE); break;
    case ATTRIBUTE_NODE: allowed = kinds(TEXT_NODE, ENTITY_REFERENCE_NODE); break;
    case DOCUMENT_FRAGMENT_NODE: allowed = content; break;
    case DOCUMENT_NODE:
        allowed = kinds(ELEMENT_NODE, PROCESSING_INSTRUCTION_NODE, COMMENT_NODE, DOCUMENT_TYPE_NODE);
        break;
    }
    return (allowed >> child->nodeType_) & 1;
}

template <class Text>
void xmlBasicNode<Text>::CheckNewChild(const xmlBasicNode* newChild) const {
    using Error = xmlBasicDOMException<Text>;
    if (newChild->ownerDocument_ != ownerDocument_) throw Error(Error::WRONG_DOCUMENT_ERR);
    if (!CanHaveChild(newChild) || newChild == this) throw Error(Error::HIERARCHY_REQUEST_ERR);
    if (newChild->Children().empty()) return;
    for (const xmlBasicNode* above = container_; above; above = above->container_)
        if (above == newChild) throw Error(Error::HIERARCHY_REQUEST_ERR);
}

template <class Text>
void xmlBasicNode<Text>::Link(xmlBasicNode* child, xmlBasicNode* before) {
    if (nodeType_ == ATTRIBUTE_NODE) MakeTextOfAttribute();
    ownerDocument_->queries_.OnLinked(*this, *child, !before);
    child->container_ = this;
    static_cast<xmlBasicParentNode<Text>*>(this)->children_.Insert(child, before);
}

template <class Text>
void xmlBasicNode<Text>::Unlink(xmlBasicNode* child) {
    ownerDocument_->queries_.OnUnlinked(*this, *child);
    child->container_ = nullptr;
    static_cast<xmlBasicParentNode<Text>*>(this)->children_.Remove(child);
}

template <class Text>
void xmlBasicNode<Text>::MoveFragmentChildren(xmlBasicNode* fragment, xmlBasicNode* before) {
    while (xmlBasicNode* child = fragment->firstChild()) {
        fragment->Unlink(child);
        Link(child, before);
    }
    ownerDocument_->ForgetTrees();
}

// Moves the node here from wherever it is; the new link counts as a reference.
template <class Text>
void xmlBasicNode<Text>::Insert(xmlBasicNode* newChild, xmlBasicNode* before) {
    if (newChild->nodeType_ == DOCUMENT_FRAGMENT_NODE) {
        MoveFragmentChildren(newChild, before);
        return;
    }
    if (newChild->container_) {
        newChild->container_->Unlink(newChild);
    } else {
        ownerDocument_->ReleaseOrphan(newChild);
        ++newChild->refCount_;
    }
    Link(newChild, before);
    ownerDocument_->ForgetTrees();
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNode<Text>::Take(std::unique_ptr<xmlBasicNode> child) {
    Link(child.get(), nullptr);
    return child.release();
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNode<Text>::InsertBefore(xmlBasicNode* newChild, xmlBasicNode* refChild) {
    using Error = xmlBasicDOMException<Text>;
    if (!newChild || (refChild && refChild->parentNode() != this)) throw Error(Error::NOT_FOUND_ERR);
    CheckNewChild(newChild);
    if (newChild != refChild) Insert(newChild, refChild);
    return newChild;
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNode<Text>::AppendChild(xmlBasicNode* newChild) {
    return InsertBefore(newChild, nullptr);
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNode<Text>::RemoveChild(xmlBasicNode* oldChild) {
    using Error = xmlBasicDOMException<Text>;
    if (!oldChild || oldChild->parentNode() != this) throw Error(Error::NOT_FOUND_ERR);
    ownerDocument_->queries_.OnUnlinked(*this, *oldChild); // lists that need it hold it from now on
    const bool wasHeld = oldChild->IsHeld();
    Unlink(oldChild);
    ownerDocument_->AddOrphan(oldChild);
    if (!wasHeld) ownerDocument_->AddHolder();
    return oldChild;
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNode<Text>::ReplaceChild(xmlBasicNode* newChild, xmlBasicNode* oldChild) {
    using Error = xmlBasicDOMException<Text>;
    if (!newChild || !oldChild || oldChild->parentNode() != this) throw Error(Error::NOT_FOUND_ERR);
    CheckNewChild(newChild);
    if (newChild == oldChild) return newChild;
    Insert(newChild, oldChild);
    RemoveChild(oldChild)->Release();
    return newChild;
}

// Copies

template <class Text>
std::unique_ptr<xmlBasicNode<Text>> xmlBasicNode<Text>::CloneInto(xmlBasicDocument<Text>&) const {
    return nullptr;
}

template <class Text>
void xmlBasicNode<Text>::CopyChildren(const xmlBasicNode& source, xmlBasicDocument<Text>& document) {
    xmlBasicNode* target = this;
    const xmlBasicNode* node = source.firstChild();
    while (node) {
        std::unique_ptr<xmlBasicNode> made = node->CloneInto(document);
        xmlBasicNode* copy = made ? target->Take(std::move(made)) : nullptr;
        if (copy && node->firstChild()) {
            target = copy;
            node = node->firstChild();
            continue;
        }
        while (!node->next_) {
            node = node->container_;
            if (node == &source) return;
            target = target->container_;
        }
        node = node->next_;
    }
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNode<Text>::CloneNode(bool deep) const {
    std::unique_ptr<xmlBasicNode> copy = CloneInto(*ownerDocument_);
    if (!copy) throw xmlBasicDOMException<Text>(xmlDOMErrors::NOT_SUPPORTED_ERR);
    if (deep && nodeType_ != ATTRIBUTE_NODE) copy->CopyChildren(*this, *ownerDocument_);
    return ownerDocument_->HandOut(std::move(copy));
}

// Texts

template <class Text>
Text xmlBasicNode<Text>::GetNodeValue() const {
    return hasRareParts_ ? ownerDocument_->rareParts_[this].value : Text();
}

template <class Text>
void xmlBasicNode<Text>::SetNodeValue(const Text& value) {
    ownerDocument_->RarePartsOf(*this).value = value;
}

template <class Text>
void xmlBasicDataNode<Text>::SetNodeValue(const Text& value) {
    TellAttribute();
    this->ownerDocument()->Keep(value_, value);
}

template <class Text>
void xmlBasicDataNode<Text>::TellAttribute() const {
    const xmlBasicNode<Text>* above = this->GetParentNode();
    if (above && above->nodeType() == xmlNodeKinds::ATTRIBUTE_NODE)
        this->ownerDocument()->queries_.OnAttribute(above->NodeName());
}

template <class Text>
Text& xmlBasicDataNode<Text>::ChangeValue() {
    TellAttribute();
    this->ownerDocument()->isAllInMemory_ = false;
    return value_.Change();
}

template <class Text>
Text xmlBasicNode<Text>::GetText() const {
    Text text;
    for (const xmlBasicNode* node = firstChild(); node; node = xmlNextNode(node, this))
        if (node->nodeType_ != PROCESSING_INSTRUCTION_NODE) text += node->NodeValue();
    return text;
}

template <class Text>
Text xmlBasicNode<Text>::GetDocumentUrl() const {
    return ownerDocument_->documentURI;
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNode<Text>::Normalize() {
    const auto isBlank = [](View text) {
        return std::all_of(text.begin(), text.end(), [](auto unit) {
            return unit == ' ' || unit == '\t' || unit == '\n' || unit == '\r';
        });
    };
    std::vector<xmlBasicNode*> removed;
    xmlBasicTreeWalker<Text> walker(this);
    while (xmlBasicNode* node = walker.NextNode()) {
        if (node->nodeType_ != TEXT_NODE) continue;
        xmlBasicNode* next = node->next_;
        if (isBlank(node->NodeValue())) {
            removed.push_back(node);
        } else if (next && next->nodeType_ == TEXT_NODE) {
            // A long run grows in one buffer, which wanders along; a node that somebody holds keeps its text.
            Text& first = static_cast<xmlBasicText<Text>*>(node)->ChangeValue();
            Text& second = static_cast<xmlBasicText<Text>*>(next)->ChangeValue();
            Text joined = node->IsHeld() ? first : std::move(first);
            joined += second;
            second = std::move(joined);
            removed.push_back(node);
        }
    }
    for (xmlBasicNode* node : removed) node->container_->RemoveChild(node)->Release();
    return this;
}

template <class Text>
xmlBasicNodeList<Text> xmlBasicNode<Text>::GetChildNodes() const {
    return ownerDocument_->queries_.ChildrenOf(*this);
}

template <class Text>
xmlBasicNode<Text>* xmlBasicNode<Text>::ChildAt(const Text* name, size_t place) const {
    return ownerDocument_->queries_.ChildAt(*this, name, place);
}

template <class Text>
xmlBasicNodeList<Text> xmlBasicNode<Text>::ElementsNamed(const Text& name) {
    return ownerDocument_->queries_.ElementsBelow({.top = this, .name = name, .namespaceURI = {}});
}

template <class Text>
xmlBasicNodeList<Text> xmlBasicNode<Text>::ElementsNamedNS(const Text& namespaceURI, const Text& localName) {
    return ownerDocument_->queries_.ElementsBelow(
        {.top = this, .isByNamespace = true, .name = localName, .namespaceURI = namespaceURI});
}

// Attributes

template <class Text>
const xmlBasicNodeChain<Text>& xmlBasicNode<Text>::Attributes() const {
    static constexpr Chain none;
    return nodeType_ == ELEMENT_NODE ? static_cast<const xmlBasicElement<Text>*>(this)->attributes_ : none;
}

template <class Text>
xmlBasicAttr<Text>* xmlBasicNode<Text>::GetAttributeNode(const Text& name) const {
    int few = 16;
    for (xmlBasicNode* attribute : Attributes()) {
        if (few-- == 0) {
            attribute = ownerDocument_->queries_.AttributeOf(*this, name);
            return static_cast<xmlBasicAttr<Text>*>(attribute);
        }
        if (attribute->NodeName() == name) return static_cast<xmlBasicAttr<Text>*>(attribute);
    }
    return nullptr;
}

template <class Text>
xmlBasicAttributeMap<Text>* xmlBasicNode<Text>::GetAttributes() {
    auto& map = ownerDocument_->RarePartsOf(*this).attributes;
    if (!map) map = std::make_unique<xmlBasicAttributeMap<Text>>(*this);
    return map.get();
}

template <class Text>
void xmlBasicNode<Text>::MakeTextOfAttribute() const {
    static_cast<const xmlBasicAttr<Text>*>(this)->MakeTextNode();
}

// Namespaces

template <class Text>
Text xmlBasicNode<Text>::LookupNamespaceURI(const Text& prefix) const {
    for (const xmlBasicNode* node = this; node;) {
        if (!node->NamespaceURI().empty() && node->Prefix() == prefix) return node->NamespaceURI();
        switch (node->nodeType_) {
        case ELEMENT_NODE:
            for (const xmlBasicNode* attribute : node->Attributes()) {
                const bool declares =
                    xmlEquals<Text>(attribute->Prefix(), "xmlns")
                        ? attribute->LocalName() == prefix
                        : prefix.empty() && xmlEquals<Text>(attribute->LocalName(), "xmlns");
                if (declares) return attribute->GetNodeValue();
            }
            node = node->container_;
            if (node && node->nodeType_ == DOCUMENT_NODE) return Text();
            break;
        case DOCUMENT_NODE: node = ownerDocument_->GetDocumentElement(); break;
        case DOCUMENT_FRAGMENT_NODE: return Text();
        default: node = node->container_;
        }
    }
    return Text();
}

template <class Text>
Text xmlBasicNode<Text>::LookupPrefix(const Text& namespaceURI) const {
    // Attributes and texts answer for the element around them, a document for its document element.
    const xmlBasicNode* start = this;
    if (nodeType_ == DOCUMENT_NODE) start = ownerDocument_->GetDocumentElement();
    while (start && start->nodeType_ != ELEMENT_NODE) start = start->container_;
    const auto isBound = [&](const Text& prefix) {
        return start->LookupNamespaceURI(prefix) == namespaceURI;
    };
    for (const xmlBasicNode* node = start; node && node->nodeType_ == ELEMENT_NODE; node = node->container_) {
        const Text& own = node->Prefix();
        if (!node->NamespaceURI().empty() && node->NamespaceURI() == namespaceURI && !own.empty() &&
            isBound(own))
            return own;
        for (const xmlBasicNode* attribute : node->Attributes()) {
            if (xmlEquals<Text>(attribute->Prefix(), "xmlns") && attribute->GetNodeValue() == namespaceURI &&
                isBound(attribute->LocalName()))
                return attribute->LocalName();
        }
    }
    return Text();
}

template <class Text>
void xmlBasicNode<Text>::SetPrefix(const Text& prefix) {
    using Error = xmlBasicDOMException<Text>;
    if (nodeType_ != ELEMENT_NODE && nodeType_ != ATTRIBUTE_NODE) return;
    if (!IsValidXmlNCName(prefix)) throw Error(Error::INVALID_CHARACTER_ERR);
    const Text namespaceURI = LookupNamespaceURI(prefix);
    if (namespaceURI.empty()) throw Error(Error::NAMESPACE_ERR);
    Text qualified = prefix;
    qualified += ':';
    qualified += Prefix().empty() ? NodeName() : LocalName();
    name_ = &ownerDocument_->names_.Get(namespaceURI, qualified);
    ownerDocument_->queries_.OnNameChanged();
}

template <class Text>
bool xmlBasicNode<Text>::IsSupported(const Text& feature, const Text& version) const {
    return xmlBasicDOMImplementation<Text>::Instance().HasFeature(feature, version);
}

// Node paths

template <class Text>
xmlBasicNode<Text>* xmlBasicNode<Text>::SelectSingleNode(const Text& path) {
    xmlBasicPathSelector<Text> selector;
    return selector.Select(this, path) ? selector.NextNode() : nullptr;
}

template <class Text>
xmlBasicNodeList<Text> xmlBasicNode<Text>::SelectNodes(const Text& path) {
    xmlBasicNodeList<Text> nodes;
    xmlBasicPathSelector<Text> selector;
    if (!selector.Select(this, path)) return nodes;
    while (xmlBasicNode* node = selector.NextNode()) nodes.Append(node);
    return nodes;
}

// Markup

template <class Text>
Text xmlBasicNode<Text>::GetXML(int level) const {
    Text out;
    const xmlBasicNode* node = this;
    for (;;) {
        node->AppendStartMarkup(out, level);
        if (node->firstChild()) {
            node = node->firstChild();
            ++level;
            continue;
        }
        node->AppendEndMarkup(out, level);
        while (node != this && !node->next_) {
            node = node->container_;
            node->AppendEndMarkup(out, --level);
        }
        if (node == this) return out;
        node = node->next_;
    }
}

template <class Text>
Text xmlBasicNode<Text>::GetStartMarkup(int level) const {
    Text out;
    AppendStartMarkup(out, level);
    return out;
}

template <class Text>
Text xmlBasicNode<Text>::GetEndMarkup(int level) const {
    Text out;
    AppendEndMarkup(out, level);
    return out;
}

template <class Text>
void xmlBasicNode<Text>::AppendStartMarkup(Text&, int) const {}

template <class Text>
void xmlBasicNode<Text>::AppendEndMarkup(Text&, int) const {}

template class xmlBasicNode<std::string>;
template class xmlBasicParentNode<std::string>;
template class xmlBasicDataNode<std::string>;
template class xmlBasicNode<std::u16string>;
template class xmlBasicParentNode<std::u16string>;
template class xmlBasicDataNode<std::u16string>;
