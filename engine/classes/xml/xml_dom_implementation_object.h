// The classes xmlDOMImplementation, which makes documents, and xmlDOMException.
#pragma once

#include "engine/classes/xml/xml_node_object.h"
#include "xml/dom/xml_dom_implementation.h"

class OzrxmlDOMImplementationObject : public OzrxmlMemberObject<xmlDOMImplementation> {
public:
    using OzrxmlMemberObject::OzrxmlMemberObject;
    OzrNode* Clone() const override { return new OzrxmlDOMImplementationObject(*this); }

protected:
    const XmlMembers<xmlDOMImplementation>& Members() const override;
    xmlDOMImplementation* GetTarget() override;
};
