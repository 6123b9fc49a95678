// The class xmlNamedNodeMap: the attributes of a node as they are now.
#pragma once

#include "engine/classes/xml/xml_members.h"
#include "xml/dom/xml_named_node_map.h"

class OzrxmlNamedNodeMapObject : public OzrxmlMemberObject<xmlNamedNodeMap> {
public:
    using OzrxmlMemberObject::OzrxmlMemberObject;
    OzrNode* Clone() const override { return new OzrxmlNamedNodeMapObject(*this); }
    OzrObject* CreateIterator() override; // over the names
    void OnLastRelease() override { owner_ = {}; }

    // What map[name] does. A number is a name too.
    static bool GetItem(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& map,
                        const OzrData& name, OzrData& result);

    static NodeRef<OzrObject> Make(xmlNode& owner, IOzrContext* context);

protected:
    OzrxmlNamedNodeMapObject(const OzrxmlNamedNodeMapObject& source) = default;
    const XmlMembers<xmlNamedNodeMap>& Members() const override;
    xmlNamedNodeMap* GetTarget() override { return owner_ ? owner_->GetAttributes() : nullptr; }

private:
    xmlRef<xmlNode> owner_;
};
