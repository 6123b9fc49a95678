// The result of an evaluated XPath expression, in the manner of DOM Level 3. It holds its nodes.
#pragma once

#include "xml/dom/xml_node_list.h"
#include "xml/xpath/xpath_value.h"

class xmlXPathResult {
public:
    enum Type : int32_t {
        ANY_TYPE,
        NUMBER_TYPE,
        STRING_TYPE,
        BOOLEAN_TYPE,
        UNORDERED_NODE_ITERATOR_TYPE,
        ORDERED_NODE_ITERATOR_TYPE,
        UNORDERED_NODE_SNAPSHOT_TYPE,
        ORDERED_NODE_SNAPSHOT_TYPE,
        ANY_UNORDERED_NODE_TYPE,
        FIRST_ORDERED_NODE_TYPE
    };

    // Converts the value to the type; ANY_TYPE and unknown types leave it as it is. Throws TYPE_ERR when a
    // value other than nodes is to become nodes.
    void Assign(xmlXPathValue value, int32_t type);

    int32_t GetResultType() const { return type_; }

    // Each answers for its own types only and throws TYPE_ERR for the others.
    double GetNumberValue() const; // 0 when it is not a number
    std::string GetStringValue() const;
    bool GetBooleanValue() const;
    xmlNode* GetSingleNodeValue() const;
    int32_t GetSnapshotLength() const;
    xmlNode* SnapshotItem(int32_t index) const; // null outside of the snapshot
    xmlNode* IterateNext();                     // null after the last

    // True for everything but an iterator; changes to the document are not noticed.
    bool GetInvalidIteratorState() const { return !IsIterator(); }

private:
    bool IsIterator() const {
        return type_ == UNORDERED_NODE_ITERATOR_TYPE || type_ == ORDERED_NODE_ITERATOR_TYPE;
    }
    bool IsSnapshot() const {
        return type_ == UNORDERED_NODE_SNAPSHOT_TYPE || type_ == ORDERED_NODE_SNAPSHOT_TYPE;
    }
    bool IsSingleNode() const { return type_ == ANY_UNORDERED_NODE_TYPE || type_ == FIRST_ORDERED_NODE_TYPE; }

    int32_t type_ = ANY_TYPE;
    xmlXPathValue value_;
    xmlNodeList nodes_;
    int32_t cursor_ = 0;
};
