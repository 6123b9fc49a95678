#include "xml/xpath/xpath_result.h"

#include "xml/expression/xpath_exception.h"

namespace {

void CheckType(bool fits) {
    if (!fits) throw xmlXPathException{xmlXPathException::TYPE_ERR, 0, 52};
}

int32_t TypeOf(const xmlXPathValue& value) {
    if (value.Number()) return xmlXPathResult::NUMBER_TYPE;
    if (value.String()) return xmlXPathResult::STRING_TYPE;
    return value.Boolean() ? xmlXPathResult::BOOLEAN_TYPE : xmlXPathResult::ORDERED_NODE_SNAPSHOT_TYPE;
}

xmlXPathValue Convert(xmlXPathValue value, int32_t type) {
    switch (type) {
    case xmlXPathResult::NUMBER_TYPE: return xmlXPathValue(value.ToNumber());
    case xmlXPathResult::STRING_TYPE: return xmlXPathValue(value.ToString());
    case xmlXPathResult::BOOLEAN_TYPE: return xmlXPathValue(value.ToBoolean());
    default: CheckType(value.Nodes()); return value;
    }
}

} // namespace

void xmlXPathResult::Assign(xmlXPathValue value, int32_t type) {
    bool isAsked = type > ANY_TYPE && type <= FIRST_ORDERED_NODE_TYPE;
    if (isAsked) value = Convert(std::move(value), type);
    xmlNodeList nodes;
    if (const xmlXPathNodes* found = value.Nodes())
        for (xmlNode* node : *found) nodes.Append(node);
    type_ = isAsked ? type : TypeOf(value);
    value_ = value.Nodes() ? xmlXPathValue() : std::move(value);
    nodes_ = std::move(nodes);
    cursor_ = 0;
}

double xmlXPathResult::GetNumberValue() const {
    CheckType(type_ == NUMBER_TYPE);
    int32_t number = value_.ToNumber();
    return number == xmlXPathValue::NOT_A_NUMBER ? 0 : number;
}

std::string xmlXPathResult::GetStringValue() const {
    CheckType(type_ == STRING_TYPE);
    return value_.ToString();
}

bool xmlXPathResult::GetBooleanValue() const {
    CheckType(type_ == BOOLEAN_TYPE);
    return value_.ToBoolean();
}

xmlNode* xmlXPathResult::GetSingleNodeValue() const {
    CheckType(IsSingleNode());
    return nodes_.Item(0);
}

int32_t xmlXPathResult::GetSnapshotLength() const {
    CheckType(IsSnapshot());
    return nodes_.GetLength();
}

xmlNode* xmlXPathResult::SnapshotItem(int32_t index) const {
    CheckType(IsSnapshot());
    return nodes_.Item(index);
}

xmlNode* xmlXPathResult::IterateNext() {
    CheckType(IsIterator());
    return cursor_ < nodes_.GetLength() ? nodes_.Item(cursor_++) : nullptr;
}
