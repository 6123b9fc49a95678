#include "xml/xpath/xpath_walk.h"

#include "xml/dom/xml_document.h"
#include "xml/xpath/xpath_axis.h"

#include <algorithm>

using namespace xpath;

namespace {

using Reach = xmlXPathReach;

struct AxisTraits {
    Reach reach;
    bool isFlat; // from one node it finds no node below another
};

constexpr AxisTraits AXIS_TRAITS[] = {
    {Reach::ANYWHERE, false},    // ancestor
    {Reach::ANYWHERE, false},    // ancestor-or-self
    {Reach::BELOW, true},        // attribute
    {Reach::BELOW, true},        // child
    {Reach::BELOW, false},       // descendant
    {Reach::BELOW, false},       // descendant-or-self
    {Reach::ANYWHERE, false},    // following
    {Reach::BELOW_PARENT, true}, // following-sibling
    {Reach::BELOW, true},        // namespace
    {Reach::BELOW_PARENT, true}, // parent
    {Reach::ANYWHERE, false},    // preceding
    {Reach::BELOW_PARENT, true}, // preceding-sibling
    {Reach::BELOW, true},        // self
};

constexpr size_t MANY = 100'000;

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

void xmlXPathWalk::Widen(xmlXPathReach reach) {
    if (reach == Reach::ANYWHERE) scope_ = xmlXPathTop(scope_);
    // From nodes that all lie below the scope, a parent is no way out of it.
    bool leaves =
        reach == Reach::BELOW_PARENT && std::find(nodes_.begin(), nodes_.end(), scope_) != nodes_.end();
    if (leaves && scope_->GetParentNode()) scope_ = scope_->GetParentNode();
}

void xmlXPathWalk::Go(int32_t axis, const xmlXPathNodeTest& test, const Filter& filter) {
    if (nodes_.empty()) return;
    if (mayRepeat_) Arrange();
    const AxisTraits& traits = AXIS_TRAITS[axis - ANCESTOR];
    bool isOne = nodes_.size() == 1;
    bool goesDown = traits.reach == Reach::BELOW;
    bool goesDeep = axis == DESCENDANT || axis == DESCENDANT_OR_SELF;
    if (isOne) isOrdered_ = isFlat_ = true;
    Widen(traits.reach);
    if (goesDeep && !isFlat_ && !filter) order_.KeepOutermost(nodes_, scope_);
    nodes_ = Collect(axis, test, filter);
    mayRepeat_ = !isOne && (!goesDown || (goesDeep && !isFlat_));
    isOrdered_ = isOne ? axis != ANCESTOR : goesDown && isOrdered_ && isFlat_;
    isFlat_ = traits.isFlat && (isOne || (goesDown && isFlat_));
}

xmlXPathNodes xmlXPathWalk::Collect(int32_t axis, const xmlXPathNodeTest& test, const Filter& filter) {
    xmlXPathNodes all;
    size_t limit = MANY;
    for (xmlNode* node : nodes_) {
        if (filter) {
            xmlXPathNodes found;
            xmlXPathSelectAxis(axis, node, test, found);
            filter(found);
            all.insert(all.end(), found.begin(), found.end());
        } else {
            xmlXPathSelectAxis(axis, node, test, all);
        }
        if (nodes_.size() == 1 || all.size() < limit) continue;
        // Nodes found again and again must not fill the memory.
        order_.Sort(all, scope_);
        limit = 2 * all.size() + MANY;
    }
    return all;
}

xmlXPathNodes xmlXPathWalk::NodesInDocumentOrder() && {
    order_.KeepInDocument(nodes_);
    if (!isOrdered_ || mayRepeat_) Arrange();
    return std::move(nodes_);
}
