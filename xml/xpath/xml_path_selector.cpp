#include "xml/xpath/xml_path_selector.h"

#include "xml/dom/xml_tree_walker.h"
#include "xml/text/xml_width.h"

#include <algorithm>
#include <functional>
#include <optional>

namespace {

template <class Text>
std::vector<Text> Tokenize(const Text& path) {
    const auto isLetterOrDigit = [](auto unit) {
        return (unit >= 'a' && unit <= 'z') || (unit >= 'A' && unit <= 'Z') || (unit >= '0' && unit <= '9') ||
               unit == '_';
    };
    // Units of the name character at the offset, 0 when there is none.
    const auto nameLength = [&](size_t at, std::string_view others) -> size_t {
        if (at >= path.size()) return 0;
        if (const size_t length = xmlWidth<Text>::WideLength(path, at)) return length;
        const bool isOther = std::find(others.begin(), others.end(), path[at]) != others.end();
        if (xmlEquals<Text>(xmlView<Text>(path).substr(at, 2), "::")) return 0;
        return isLetterOrDigit(path[at]) || isOther ? 1 : 0;
    };
    static constexpr std::string_view pairs[] = {"!=", "<=", ">=", "..", "//", "::"};

    std::vector<Text> tokens;
    for (size_t at = 0; at < path.size();) {
        size_t end = at;
        const auto quote = path[at];
        const xmlView<Text> two = xmlView<Text>(path).substr(at, 2);
        if (quote == '"' || quote == '\'') {
            for (end = ++at; end < path.size() && path[end] != quote;)
                end += xmlWidth<Text>::CharLength(path, end);
            tokens.push_back(path.substr(at, end - at));
            at = end + 1;
            continue;
        }
        if (const size_t first = nameLength(at, "#")) {
            end += first;
            while (const size_t next = nameLength(end, "-.:")) end += next;
        } else {
            end += std::any_of(std::begin(pairs), std::end(pairs),
                               [&](std::string_view pair) { return xmlEquals<Text>(two, pair); })
                       ? 2
                       : 1;
        }
        tokens.push_back(path.substr(at, end - at));
        at = end;
    }
    return tokens;
}

template <class Text>
bool IsPosition(const Text& token) {
    return !token.empty() &&
           std::all_of(token.begin(), token.end(), [](auto unit) { return unit >= '0' && unit <= '9'; });
}

template <class Text>
size_t PositionOf(const Text& digits) {
    constexpr size_t beyondAll = 1u << 31;
    size_t position = 0;
    for (const auto digit : digits) position = std::min<size_t>(position * 10 + (digit - '0'), beyondAll);
    return position;
}

// Maps the set of nodes from token to token.
template <class Text>
class Evaluation {
public:
    using Node = xmlBasicNode<Text>;
    using Nodes = std::vector<Node*>;

    explicit Evaluation(const Text& path) : tokens_(Tokenize(path)) {}

    bool Run(Node* context, Nodes& nodes) {
        if (tokens_.empty()) return true;
        nodes_.push_back(Is(0, "/") ? context->ownerDocument() : context);
        while (at_ < tokens_.size())
            if (!Step()) return false;
        nodes = std::move(nodes_);
        return true;
    }

private:
    using Keeps = std::function<bool(Node*)>;

    bool Is(size_t at, std::string_view token) const {
        return at < tokens_.size() && xmlEquals<Text>(tokens_[at], token);
    }
    bool Accept(std::string_view token) {
        if (!Is(at_, token)) return false;
        ++at_;
        return true;
    }
    const Text* Take() { return at_ < tokens_.size() ? &tokens_[at_++] : nullptr; }

    // Replaces each node by what the action finds from it.
    template <class Action>
    bool Map(Action action) {
        Nodes found;
        for (Node* node : nodes_) action(node, found);
        nodes_ = std::move(found);
        return true;
    }

    bool Step();
    bool Attributes();
    bool Descendants();
    bool Filter();
    std::optional<size_t> TakePlace();
    bool KeepPosition(size_t position);
    bool Comparison(std::function<bool(const Text&)>& compare);

    std::vector<Text> tokens_;
    size_t at_ = 0;
    Nodes nodes_;
};

template <class Text>
bool Evaluation<Text>::Step() {
    if (Accept("/") || Accept(".")) return true;
    if (Accept("@")) return Attributes();
    if (Accept("//")) return Descendants();
    if (Accept("[")) return Filter();
    if (Accept(".."))
        return Map([](Node* node, Nodes& found) {
            if (node->GetParentNode()) found.push_back(node->GetParentNode());
        });
    const bool all = Is(at_, "*");
    const Text& name = *Take();
    if (const auto place = TakePlace()) {
        Node* child = nodes_[0]->ChildAt(all ? nullptr : &name, *place);
        nodes_.clear();
        if (child) nodes_.push_back(child);
        return true;
    }
    return Map([&](Node* node, Nodes& found) {
        for (Node* child = node->firstChild(); child; child = child->nextSibling()) {
            const bool isNamed =
                child->nodeType() != xmlNodeKinds::PROCESSING_INSTRUCTION_NODE && child->NodeName() == name;
            if (all || isNamed) found.push_back(child);
        }
    });
}

// Of one node's children, so that loops over them need not collect them all each time.
template <class Text>
std::optional<size_t> Evaluation<Text>::TakePlace() {
    if (nodes_.size() != 1 || !Is(at_, "[") || !Is(at_ + 2, "]") || !IsPosition(tokens_[at_ + 1])) return {};
    const size_t place = PositionOf(tokens_[at_ + 1]);
    at_ += 3;
    return place;
}

template <class Text>
bool Evaluation<Text>::Attributes() {
    const bool all = Is(at_, "*");
    const Text* name = Take();
    return name && Map([&](Node* node, Nodes& found) {
               for (Node* attribute : node->Attributes())
                   if (all || attribute->NodeName() == *name) found.push_back(attribute);
           });
}

template <class Text>
bool Evaluation<Text>::Descendants() {
    const bool all = Is(at_, "*");
    const Text* name = Take();
    return name && Map([&](Node* top, Nodes& found) {
               for (Node* node = xmlNextNode(top, top); node; node = xmlNextNode(node, top))
                   if (node->IsElement() && (all || node->NodeName() == *name)) found.push_back(node);
           });
}

// The operator, the value and the closing bracket.
template <class Text>
bool Evaluation<Text>::Comparison(std::function<bool(const Text&)>& compare) {
    const Text* sign = Take();
    const Text* value = Take();
    if (!sign || !value || !Accept("]")) return false;
    const auto compareBy = [&](auto order) {
        compare = [=](const Text& text) { return order(text, *value); };
    };
    if (xmlEquals<Text>(*sign, "="))
        compareBy(std::equal_to<Text>());
    else if (xmlEquals<Text>(*sign, "!="))
        compareBy(std::not_equal_to<Text>());
    else if (xmlEquals<Text>(*sign, "<"))
        compareBy(std::less<Text>());
    else if (xmlEquals<Text>(*sign, "<="))
        compareBy(std::less_equal<Text>());
    else if (xmlEquals<Text>(*sign, ">"))
        compareBy(std::greater<Text>());
    else if (xmlEquals<Text>(*sign, ">="))
        compareBy(std::greater_equal<Text>());
    return compare != nullptr;
}

template <class Text>
bool Evaluation<Text>::Filter() {
    const bool byText = Accept(".");
    const bool byAttribute = !byText && Accept("@");
    const Text* name = byText ? nullptr : Take();
    if (!byText && !name) return false;
    if (!byText && !byAttribute && IsPosition(*name) && Accept("]")) return KeepPosition(PositionOf(*name));
    std::function<bool(const Text&)> compare;
    if (!Comparison(compare)) return false;
    std::erase_if(nodes_, [&](Node* node) {
        if (byText) return !compare(node->GetText());
        if (byAttribute) {
            const Node* attribute = node->GetAttributeNode(*name);
            return !attribute || !compare(attribute->GetNodeValue());
        }
        for (const Node* child = node->firstChild(); child; child = child->nextSibling())
            if (child->IsElement() && child->NodeName() == *name && compare(child->GetText())) return false;
        return true;
    });
    return true;
}

// From each run of nodes with one parent, the node at the position.
template <class Text>
bool Evaluation<Text>::KeepPosition(size_t position) {
    const Node* parent = nullptr;
    size_t inRun = 0;
    Nodes kept;
    for (Node* node : nodes_) {
        if (node->GetParentNode() != parent) inRun = 0;
        parent = node->GetParentNode();
        if (inRun++ == position) kept.push_back(node);
    }
    nodes_ = std::move(kept);
    return true;
}

} // namespace

template <class Text>
bool xmlBasicPathSelector<Text>::Select(xmlBasicNode<Text>* context, const Text& path) {
    results_.clear();
    cursor_ = 0;
    if (!context) return false;
    document_ = xmlRef<xmlBasicDocument<Text>>(context->ownerDocument());
    return Evaluation<Text>(path).Run(context, results_);
}

template <class Text>
xmlBasicNode<Text>* xmlBasicPathSelector<Text>::NextNode() {
    return cursor_ < results_.size() ? results_[cursor_++] : nullptr;
}

template class xmlBasicPathSelector<std::string>;
template class xmlBasicPathSelector<std::u16string>;
