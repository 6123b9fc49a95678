#include "xml/xpath_walk.h"

#include "xml/xml_document.h"
#include "xml/xpath_axis.h"

#include <algorithm>

using namespace xpath;

namespace {

struct AxisTraits {
    bool goesDown; // stays at or below the node
    bool isFlat;   // finds no node below another
};

constexpr AxisTraits AXIS_TRAITS[] = {
    {false, false}, // ancestor
    {false, false}, // ancestor-or-self
    {true, true},   // attribute
    {true, true},   // child
    {true, false},  // descendant
    {true, false},  // descendant-or-self
    {false, false}, // following
    {false, true},  // following-sibling
    {true, true},   // namespace
    {false, true},  // parent
    {false, false}, // preceding
    {false, true},  // preceding-sibling
    {true, true},   // self
};

} // namespace

xmlXPathWalk::xmlXPathWalk(xmlXPathNodes from, xmlXPathNodeOrder& order)
    : order_(order), nodes_(std::move(from)) {
    if (!nodes_.empty()) scope_ = nodes_.size() == 1 ? nodes_.front() : xmlXPathTop(nodes_.front());
}

void xmlXPathWalk::GoToRoot() {
    scope_ = scope_->ownerDocument();
    nodes_ = {scope_};
}

void xmlXPathWalk::Arrange() {
    order_.Sort(nodes_, scope_);
    isOrdered_ = true;
    mayRepeat_ = false;
}

void xmlXPathWalk::Go(int32_t axis, const xmlXPathNodeTest& test, const Filter& filter) {
    if (nodes_.empty()) return;
    const AxisTraits& traits = AXIS_TRAITS[axis - ANCESTOR];
    bool isOne = nodes_.size() == 1;
    if (isOne) isOrdered_ = isFlat_ = true;
    if (mayRepeat_) Arrange();
    if (!traits.goesDown) scope_ = xmlXPathTop(scope_);
    bool goesDeep = axis == DESCENDANT || axis == DESCENDANT_OR_SELF;
    if (goesDeep && !isFlat_ && !filter) order_.KeepOutermost(nodes_, scope_);

    xmlXPathNodes next;
    size_t limit = 100'000;
    for (xmlNode* node : nodes_) {
        if (filter) {
            xmlXPathNodes found;
            xmlXPathSelectAxis(axis, node, test, found);
            filter(found);
            next.insert(next.end(), found.begin(), found.end());
        } else {
            xmlXPathSelectAxis(axis, node, test, next);
        }
        if (isOne || next.size() < limit) continue;
        // Nodes found again and again must not fill the memory.
        order_.Sort(next, scope_);
        limit = 2 * next.size() + 100'000;
    }
    nodes_ = std::move(next);
    mayRepeat_ = !isOne && (!traits.goesDown || (goesDeep && !isFlat_));
    isOrdered_ = isOne ? axis != ANCESTOR : traits.goesDown && isOrdered_ && isFlat_;
    isFlat_ = traits.isFlat && (isOne || (traits.goesDown && isFlat_));
}

xmlXPathNodes xmlXPathWalk::NodesInDocumentOrder() && {
    order_.KeepInDocument(nodes_);
    if (!isOrdered_ || mayRepeat_) Arrange();
    return std::move(nodes_);
}
