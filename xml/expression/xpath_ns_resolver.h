// Tells which namespace a prefix in an expression means.
#pragma once

#include "xml/dom/xml_document.h"
#include "xml/dom/xml_ref.h"

// Counted from 0: the first holder takes the first reference.
class xmlXPathNSResolver {
public:
    xmlXPathNSResolver() = default;
    virtual ~xmlXPathNSResolver() = default;
    xmlXPathNSResolver(const xmlXPathNSResolver&) = delete;
    xmlXPathNSResolver& operator=(const xmlXPathNSResolver&) = delete;

    void AddRef() { ++refCount_; }
    void Release() {
        if (--refCount_ == 0) delete this;
    }

    // Empty for an unbound prefix; the empty prefix asks for the default namespace.
    virtual std::string LookupNamespaceURI(const std::string& prefix) const = 0;
    // The only document that expressions with this resolver may search, or null.
    virtual const xmlDocument* Document() const { return nullptr; }

private:
    int32_t refCount_ = 0;
};

// Answers with the declarations in scope at a node, which it keeps alive: the node may leave its tree.
class xmlXPathNodeNSResolver : public xmlXPathNSResolver {
public:
    explicit xmlXPathNodeNSResolver(xmlNode* node) : node_(node) {}

    std::string LookupNamespaceURI(const std::string& prefix) const override {
        return node_ ? node_->LookupNamespaceURI(prefix) : std::string();
    }
    const xmlDocument* Document() const override { return node_ ? node_->ownerDocument() : nullptr; }

private:
    xmlRef<xmlNode> node_;
};
