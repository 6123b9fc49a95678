// The script objects that stand for the nodes of documents, one for each node: a node reached twice gives the
// same object as long as a script holds it. An object keeps its node's document alive, a node keeps nothing.
#pragma once

#include "engine/classes/xml/xml_members.h"
#include "xml/dom/xml_node.h"

class OzrxmlNode : public OzrxmlMemberObject<xmlNode> {
public:
    using OzrxmlMemberObject::OzrxmlMemberObject;
    ~OzrxmlNode() override { AttachNode(nullptr); }

    // Nobody can ask for the object any more, and its node gets a new one when it is needed again.
    void OnLastRelease() override;

    xmlNode* Node() const { return node_.get(); }
    void AttachNode(xmlNode* node);

protected:
    OzrxmlNode(const OzrxmlNode& source) : OzrxmlMemberObject(source) {} // stands for no node
    const XmlMembers<xmlNode>& Members() const override;
    xmlNode* GetTarget() override { return Node(); }

private:
    xmlRef<xmlNode> node_;
};

// Every one of its members is in a table.
template <const XmlMembers<xmlNode>& members>
class OzrxmlNodeOf : public OzrxmlNode {
public:
    using OzrxmlNode::OzrxmlNode;
    OzrNode* Clone() const override { return new OzrxmlNodeOf(*this); }

protected:
    OzrxmlNodeOf(const OzrxmlNodeOf&) = default;
    const XmlMembers<xmlNode>& Members() const override { return members; }
};

// Both throw XmlError.
NodeRef<OzrxmlNode> WrapXmlNode(IOzrContext& context, xmlNode& node);
OzrxmlNode& GetXmlNodeArgument(const OzrData& value); // without references that lead on

extern const XmlMembers<xmlNode> xmlNodeMembers;

constexpr OzrPropertyEntry XmlLink(const char* name,
                                   int id) { // leads to a node and forgets it when it is read
    OzrPropertyEntry row = ReadOnly(name, id, OzrDataType::Reference);
    row.flags |= PropertyFlag::Volatile;
    return row;
}
constexpr OzrPropertyEntry XmlText(const char* name, int id) {
    return {.name = name, .id = static_cast<int16_t>(id), .type = OzrDataType::String};
}
