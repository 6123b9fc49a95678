#include "xml/dom/xml_kept_queries.h"

#include "xml/dom/xml_element.h"
#include "xml/dom/xml_tree_walker.h"

template <class Text>
void xmlBasicKeptQueries<Text>::OnNameChanged() {
    found_.Forget();
    counted_.parent = nullptr;
    attributes_ = {};
    ids_.reset();
}

template <class Text>
void xmlBasicKeptQueries<Text>::OnFreed(const Node& top) {
    const bool hasChildren = !top.Children().empty();
    const bool hasNodes = hasChildren || !top.Attributes().empty(); // attributes have children, too
    const auto isGone = [&](const Node* asked, bool mayBeBelow) {
        return asked == &top || (asked && mayBeBelow);
    };
    if (isGone(listedParent_, hasNodes)) children_.Forget();
    if (isGone(counted_.parent, hasNodes)) counted_.parent = nullptr;
    if (isGone(search_.top, hasChildren)) found_.Forget();
    if (isGone(attributes_.element, hasChildren)) attributes_ = {};
}

template <class Text>
xmlBasicNodeList<Text> xmlBasicKeptQueries<Text>::ChildrenOf(const Node& parent) {
    Nodes* known = listedParent_ == &parent ? children_.Get() : nullptr;
    std::vector<Node*>& all = (known ? *known : children_.Begin()).all;
    listedParent_ = &parent;
    for (Node* child = all.empty() ? parent.firstChild() : all.back()->nextSibling(); child;
         child = child->nextSibling())
        all.push_back(child);
    return children_.List(parent);
}

template <class Text>
xmlBasicNode<Text>* xmlBasicKeptQueries<Text>::ChildAt(const Node& parent, const Text* name, size_t place) {
    auto& [known, knownName, children, last] = counted_;
    const bool isKnown =
        known == &parent && knownName.has_value() == (name != nullptr) && (!name || *knownName == *name);
    if (!isKnown) {
        counted_ = {.parent = &parent};
        if (name) knownName = *name;
    }
    while (children.size() <= place) {
        Node* next = last ? last->nextSibling() : parent.firstChild();
        if (!next) return nullptr;
        last = next;
        const bool isNamed = !name || (next->nodeType() != xmlNodeKinds::PROCESSING_INSTRUCTION_NODE &&
                                       next->NodeName() == *name);
        if (isNamed) children.push_back(next);
    }
    return children[place];
}

template <class Text>
xmlBasicNode<Text>* xmlBasicKeptQueries<Text>::AttributeOf(const Node& element, const Text& name) {
    auto& [known, byName] = attributes_;
    if (known != &element) {
        attributes_ = {.element = &element, .byName = {}};
        for (Node* attribute : element.Attributes()) byName.emplace(attribute->NodeName(), attribute);
    }
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

template <class Text>
xmlBasicNodeList<Text> xmlBasicKeptQueries<Text>::ElementsBelow(const Search& search) {
    if (search_ == search && found_.Get()) return found_.List(*search.top);
    std::vector<Node*>& all = found_.Begin().all;
    search_ = search;
    for (Node* node = search.top->firstChild(); node; node = xmlNextNode(node, search.top)) {
        if (!node->IsElement()) continue;
        const bool matches = search.isByNamespace ? node->LocalName() == search.name &&
                                                        node->NamespaceURI() == search.namespaceURI
                                                  : node->NodeName() == search.name;
        if (matches) all.push_back(node);
    }
    return found_.List(*search.top);
}

template <class Text>
xmlBasicElement<Text>* xmlBasicKeptQueries<Text>::ElementWith(const Text& attribute, const Text& value,
                                                              Node& document) {
    const bool isFirstSearch = !ids_ || ids_->attribute != attribute;
    if (!isFirstSearch && !ids_->elements.empty()) {
        const auto found = ids_->elements.find(value);
        return found == ids_->elements.end() ? nullptr : found->second;
    }
    if (isFirstSearch) ids_ = Ids{.attribute = attribute, .elements = {}};
    Element* first = nullptr;
    xmlBasicTreeWalker<Text> walker(&document);
    while (Node* node = walker.NextNode()) {
        if (!node->IsElement()) continue;
        auto* element = static_cast<Element*>(node);
        Text id = element->GetAttribute(attribute);
        if (!first && id == value) first = element;
        if (first && isFirstSearch) break;
        if (!isFirstSearch) ids_->elements.emplace(std::move(id), element);
    }
    return first;
}

template class xmlBasicKeptQueries<std::string>;
template class xmlBasicKeptQueries<std::u16string>;
