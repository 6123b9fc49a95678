// What a step of a path asks of a node, besides its place.
#pragma once

#include "xml/dom/xml_node.h"
#include "xml/expression/xpath_program.h"

#include <memory>

class xmlXPathNodeTest {
public:
    virtual ~xmlXPathNodeTest() = default;
    virtual bool Matches(const xmlNode& node) const = 0;

    // Reads a test from a program, which must outlive it.
    static std::unique_ptr<xmlXPathNodeTest> Read(xmlXPathReader& program);
};

class xmlXPathTypeTest : public xmlXPathNodeTest {
public:
    explicit xmlXPathTypeTest(int nodeType) : nodeType_(nodeType) {}
    bool Matches(const xmlNode& node) const override {
        return nodeType_ == 0 || nodeType_ == node.nodeType();
    }

private:
    int nodeType_; // 0 for every node
};

// An empty local name stands for every name, and then for comments and the document too, but never for texts.
// Without a namespace, a name finds those of all namespaces (kept: docs/xml.md).
class xmlXPathNameTest : public xmlXPathNodeTest {
public:
    xmlXPathNameTest(const std::string& localName, const std::string& namespaceURI)
        : localName_(localName), namespaceURI_(namespaceURI) {}
    bool Matches(const xmlNode& node) const override;

private:
    const std::string& localName_;
    const std::string& namespaceURI_;
};
