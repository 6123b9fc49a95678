// What parts of an XPath expression come to: a truth value, a whole number, a text or nodes.
#pragma once

#include "xml/dom/xml_forward.h"

#include <cstdint>
#include <limits>
#include <string_view>
#include <variant>
#include <vector>

using xmlXPathNodes = std::vector<xmlNode*>;

constexpr std::string_view BLANKS = " \t\r\n"; // what expressions take for white space

class xmlXPathValue {
public:
    // The smallest number stands for "not a number".
    static constexpr int32_t NOT_A_NUMBER = std::numeric_limits<int32_t>::min();

    xmlXPathValue() = default; // false
    explicit xmlXPathValue(bool value) : value_(value) {}
    explicit xmlXPathValue(int32_t value) : value_(value) {}
    explicit xmlXPathValue(std::string value) : value_(std::move(value)) {}
    explicit xmlXPathValue(xmlXPathNodes value) : value_(std::move(value)) {}
    explicit xmlXPathValue(const char*) = delete; // it would become a truth value

    const bool* Boolean() const { return std::get_if<bool>(&value_); }
    const int32_t* Number() const { return std::get_if<int32_t>(&value_); }
    const std::string* String() const { return std::get_if<std::string>(&value_); }
    const xmlXPathNodes* Nodes() const { return std::get_if<xmlXPathNodes>(&value_); }
    xmlXPathNodes* Nodes() { return std::get_if<xmlXPathNodes>(&value_); }

    // Nodes convert through the text of the first one, and are true when there is one.
    bool ToBoolean() const;
    int32_t ToNumber() const;
    std::string ToString() const;

    // A program's comparison code, with this value on the left.
    bool Compare(int32_t operatorCode, const xmlXPathValue& right) const;

    // Digits with an optional minus and a fraction, which is cut off; blanks may stand around them.
    static int32_t ParseNumber(std::string_view text);

private:
    bool CompareSimple(int32_t operatorCode, const xmlXPathValue& right) const;

    std::variant<bool, int32_t, std::string, xmlXPathNodes> value_;
};
