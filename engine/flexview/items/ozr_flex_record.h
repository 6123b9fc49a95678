// FlexRecord: the columns of a grid, and the look of its rows.
#pragma once

#include "engine/core/object/ozr_object.h"

class OzrFlexRecord : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrFlexRecord(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool CanAddChild(OzrObject& child, int32_t arrayIndex) override;
    bool OnChildAdded(OzrNode& child) override;
    void OnDelete() override;

    bool HasDataColumn() const; // one that is no header

protected:
    OzrFlexRecord(const OzrFlexRecord&) = default;
};
