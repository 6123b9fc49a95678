// The class xmlNodeList: nodes as they were found, whatever becomes of their document.
#pragma once

#include "engine/classes/xml/xml_members.h"

class OzrxmlNodeListObject : public OzrxmlMemberObject<OzrxmlNodeListObject> {
public:
    using OzrxmlMemberObject::OzrxmlMemberObject;
    OzrNode* Clone() const override { return new OzrxmlNodeListObject(*this); }
    OzrObject* CreateIterator() override; // over the positions
    void OnLastRelease() override { nodes = {}; }

    // What list[index] does; null outside of the list.
    static bool GetItem(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& list,
                        const OzrData& index, OzrData& result);

    xmlNodeList nodes;
    int32_t cursor = 0; // of the next nextNode

protected:
    OzrxmlNodeListObject(const OzrxmlNodeListObject&) = default;
    const XmlMembers<OzrxmlNodeListObject>& Members() const override;
    OzrxmlNodeListObject* GetTarget() override { return this; }
};
