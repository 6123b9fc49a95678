// The class xmlDocument. A script's own object gets its document from a text, once.
#pragma once

#include "engine/classes/xml/xml_node_object.h"

class OzrxmlDocumentObject : public OzrxmlNode {
public:
    using OzrxmlNode::OzrxmlNode;
    OzrNode* Clone() const override { return new OzrxmlDocumentObject(*this); }
    bool Initialize(std::span<OzrData> arguments) override;

    using Maker = std::function<xmlRef<xmlDocument>()>;
    bool Fill(const Maker& make); // one that has no document yet

protected:
    OzrxmlDocumentObject(const OzrxmlDocumentObject&) = default;
    const XmlMembers<xmlNode>& Members() const override;
    void CheckEmptyRead(int) const override;

private:
    bool Attach(const Maker& make);
};

// What xml <<- ... ->> makes, and what document << does with it and with another document.
OzrObject* BuildXmlDocumentLiteral(IOzrContext& context, const OzrLiteralTypeEntry& type,
                                   const OzrData& literal);
bool StoreXmlLiteral(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& target,
                     const OzrData& literal, OzrData& result);
bool StoreXmlDocument(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& target,
                      const OzrData& source, OzrData& result);
