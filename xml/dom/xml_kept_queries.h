#pragma once

#include "xml/dom/xml_node_list.h"

#include <optional>
#include <unordered_map>

// What loops ask of a tree again and again: its children, the one at a place, elements by their name or their
// id. The last answers are kept until the tree changes in a way that matters to them. They hold no nodes.
template <class Text>
class xmlBasicKeptQueries {
public:
    using Node = xmlBasicNode<Text>;
    using Element = xmlBasicElement<Text>;
    using NodeList = xmlBasicNodeList<Text>;

    NodeList ChildrenOf(const Node& parent);
    // The child at a place among those with this name, or among all when there is none. Null behind the last.
    Node* ChildAt(const Node& parent, const Text* name, size_t place);

    struct Search {
        const Node* top = nullptr;
        bool isByNamespace = false;
        Text name, namespaceURI;
        bool operator==(const Search&) const = default;
    };
    NodeList ElementsBelow(const Search& search);

    // The first of that name, for elements with many.
    Node* AttributeOf(const Node& element, const Text& name);

    // The first one whose attribute has this value.
    Element* ElementWith(const Text& attribute, const Text& value, Node& document);

    // The tree tells what happens to it. A child that comes behind all others leaves the places as they are.
    void OnLinked(const Node& parent, const Node& child, bool isLast) {
        OnMoved(parent, child);
        if (!isLast) ForgetPlacesIn(parent);
    }
    void OnUnlinked(const Node& parent, const Node& child) {
        OnMoved(parent, child);
        ForgetPlacesIn(parent);
    }
    void OnAttribute(const Text& name) {
        if (ids_ && ids_->attribute == name) ids_.reset();
    }
    void OnAttributeLinked(const Node& element, Node& attribute) {
        OnAttribute(attribute.NodeName());
        if (attributes_.element == &element) attributes_.byName.emplace(attribute.NodeName(), &attribute);
    }
    void OnAttributeUnlinked(const Node& element, const Node& attribute) {
        OnAttribute(attribute.NodeName());
        if (attributes_.element == &element) attributes_ = {};
    }
    void OnNameChanged();
    void OnFreed(const Node& top);

private:
    using Nodes = typename NodeList::Nodes;

    // The nodes of lists that somebody has must outlive the change that makes this forget them.
    class Answer {
    public:
        ~Answer() { Forget(); }
        Nodes& Begin() {
            Forget();
            nodes_ = std::make_shared<Nodes>();
            return *nodes_;
        }
        Nodes* Get() const { return nodes_.get(); }
        NodeList List(const Node& top) const { return {nodes_, const_cast<Node*>(&top)}; }
        void Forget() {
            if (nodes_.use_count() > 1) nodes_->Hold();
            nodes_.reset();
        }

    private:
        std::shared_ptr<Nodes> nodes_;
    };

    void OnMoved(const Node& parent, const Node& child) {
        if (parent.nodeType() == xmlNodeKinds::ATTRIBUTE_NODE) OnAttribute(parent.NodeName());
        if (!child.IsElement()) return;
        found_.Forget();
        ids_.reset();
    }
    void ForgetPlacesIn(const Node& parent) {
        if (listedParent_ == &parent) children_.Forget();
        if (counted_.parent == &parent) counted_.parent = nullptr;
    }

    const Node* listedParent_ = nullptr;
    Answer children_;
    Search search_;
    Answer found_;

    struct {
        const Node* parent = nullptr;
        std::optional<Text> name;
        std::vector<Node*> children;
        Node* last = nullptr; // that was looked at
    } counted_;

    struct {
        const Node* element = nullptr;
        std::unordered_map<Text, Node*> byName;
    } attributes_;

    struct Ids {
        Text attribute;
        std::unordered_map<Text, Element*> elements; // none before the second search
    };
    std::optional<Ids> ids_;
};

extern template class xmlBasicKeptQueries<std::string>;
extern template class xmlBasicKeptQueries<std::u16string>;
