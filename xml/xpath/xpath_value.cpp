#include "xml/xpath/xpath_value.h"

#include "xml/dom/xml_node.h"
#include "xml/expression/xpath_token.h"

#include <algorithm>
#include <set>

using namespace xpath;

namespace {

template <class Operand>
bool Relate(int32_t operatorCode, const Operand& left, const Operand& right) {
    switch (operatorCode) {
    case OP_EQUAL: return left == right;
    case OP_NOT_EQUAL: return left != right;
    case OP_LESS: return left < right;
    case OP_LESS_EQUAL: return left <= right;
    case OP_GREATER: return left > right;
    default: return left >= right;
    }
}

// Not a number differs from everything, itself included, and is neither less nor greater.
bool RelateNumbers(int32_t operatorCode, int32_t left, int32_t right) {
    if (left == xmlXPathValue::NOT_A_NUMBER || right == xmlXPathValue::NOT_A_NUMBER)
        return operatorCode == OP_NOT_EQUAL;
    return Relate(operatorCode, left, right);
}

bool IsEquality(int32_t operatorCode) {
    return operatorCode == OP_EQUAL || operatorCode == OP_NOT_EQUAL;
}

// Nodes without text are neither equal to anything nor different from it (kept: docs/xml.md).
std::set<std::string> TextsOf(const xmlXPathNodes& nodes) {
    std::set<std::string> texts;
    for (const xmlNode* node : nodes) texts.insert(node->GetText());
    texts.erase(std::string());
    return texts;
}

std::set<int32_t> NumbersOf(const xmlXPathNodes& nodes) {
    std::set<int32_t> numbers;
    for (const xmlNode* node : nodes) numbers.insert(xmlXPathValue::ParseNumber(node->GetText()));
    numbers.erase(xmlXPathValue::NOT_A_NUMBER);
    return numbers;
}

// Whether some pair of nodes fits; only the extremes need a look.
bool CompareNodes(int32_t operatorCode, const xmlXPathNodes& leftNodes, const xmlXPathNodes& rightNodes) {
    if (IsEquality(operatorCode)) {
        std::set<std::string> left = TextsOf(leftNodes), right = TextsOf(rightNodes);
        if (left.empty() || right.empty()) return false;
        if (operatorCode == OP_NOT_EQUAL) return left.size() > 1 || right.size() > 1 || left != right;
        return std::any_of(left.begin(), left.end(),
                           [&](const std::string& text) { return right.count(text); });
    }
    std::set<int32_t> left = NumbersOf(leftNodes), right = NumbersOf(rightNodes);
    if (left.empty() || right.empty()) return false;
    bool isLess = operatorCode == OP_LESS || operatorCode == OP_LESS_EQUAL;
    return isLess ? Relate(operatorCode, *left.begin(), *right.rbegin())
                  : Relate(operatorCode, *left.rbegin(), *right.begin());
}

bool CompareWithText(int32_t operatorCode, const xmlXPathNodes& nodes, const std::string& text) {
    if (!IsEquality(operatorCode)) return false;
    return std::any_of(nodes.begin(), nodes.end(), [&](const xmlNode* node) {
        std::string own = node->GetText();
        return !own.empty() && Relate(operatorCode, own, text);
    });
}

} // namespace

bool xmlXPathValue::ToBoolean() const {
    if (auto number = Number()) return *number != 0 && *number != NOT_A_NUMBER;
    if (auto text = String()) return !text->empty();
    if (auto nodes = Nodes()) return !nodes->empty();
    return *Boolean();
}

int32_t xmlXPathValue::ToNumber() const {
    if (auto number = Number()) return *number;
    if (auto boolean = Boolean()) return *boolean;
    return ParseNumber(ToString());
}

std::string xmlXPathValue::ToString() const {
    if (auto number = Number()) return *number == NOT_A_NUMBER ? "XML_NaN" : std::to_string(*number);
    if (auto text = String()) return *text;
    if (auto nodes = Nodes()) return nodes->empty() ? std::string() : nodes->front()->GetText();
    return *Boolean() ? "true" : "false";
}

bool xmlXPathValue::Compare(int32_t operatorCode, const xmlXPathValue& right) const {
    const xmlXPathNodes* leftNodes = Nodes();
    const xmlXPathNodes* rightNodes = right.Nodes();
    if (!leftNodes && !rightNodes) return CompareSimple(operatorCode, right);
    if (leftNodes && rightNodes) return CompareNodes(operatorCode, *leftNodes, *rightNodes);
    const xmlXPathNodes& nodes = leftNodes ? *leftNodes : *rightNodes;
    const xmlXPathValue& other = leftNodes ? right : *this;
    if (other.Boolean())
        return xmlXPathValue(ToBoolean()).CompareSimple(operatorCode, xmlXPathValue(right.ToBoolean()));
    if (auto text = other.String()) return CompareWithText(operatorCode, nodes, *text);
    return std::any_of(nodes.begin(), nodes.end(), [&](const xmlNode* node) {
        int32_t own = ParseNumber(node->GetText());
        return leftNodes ? RelateNumbers(operatorCode, own, *other.Number())
                         : RelateNumbers(operatorCode, *other.Number(), own);
    });
}

bool xmlXPathValue::CompareSimple(int32_t operatorCode, const xmlXPathValue& right) const {
    if (IsEquality(operatorCode)) {
        if (Boolean() || right.Boolean()) return Relate(operatorCode, ToBoolean(), right.ToBoolean());
        if (!Number() && !right.Number()) return Relate(operatorCode, ToString(), right.ToString());
    }
    return RelateNumbers(operatorCode, ToNumber(), right.ToNumber());
}

int32_t xmlXPathValue::ParseNumber(std::string_view text) {
    auto cutDigits = [&text] {
        size_t length = std::min(text.find_first_not_of("0123456789"), text.size());
        std::string_view digits = text.substr(0, length);
        text.remove_prefix(length);
        return digits;
    };
    auto cutFirst = [&text](char expected) {
        bool isThere = !text.empty() && text.front() == expected;
        if (isThere) text.remove_prefix(1);
        return isThere;
    };
    text.remove_prefix(std::min(text.find_first_not_of(BLANKS), text.size()));
    bool isNegative = cutFirst('-');
    std::string_view digits = cutDigits();
    if (digits.empty() || (cutFirst('.') && cutDigits().empty())) return NOT_A_NUMBER;
    if (text.find_first_not_of(BLANKS) != text.npos) return NOT_A_NUMBER;
    uint32_t value = 0; // too many digits wrap around
    for (char digit : digits) value = value * 10 + static_cast<uint32_t>(digit - '0');
    return static_cast<int32_t>(isNegative ? 0 - value : value);
}
