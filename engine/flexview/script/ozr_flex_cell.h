// FlexCell and its kinds: a script's handle on one cell of the row that a FlexRow stands on.
#pragma once

#include "engine/core/object/ozr_object.h"

struct FlexColumn;
struct FlexRowPlace;

class OzrFlexCell : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrFlexCell(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool ReadProperty(int id, OzrData& value) override;
    void OnLastRelease() override { ReleaseReferences(); }
    void ReleaseReferences() override;

    void Bind(std::shared_ptr<FlexRowPlace> place); // once, while its value is the number of its column
    const FlexColumn* Column() const;               // null: it is stale, or belongs to no row

protected:
    OzrFlexCell(const OzrFlexCell& source) : OzrObject(source) {}

private:
    const FlexColumn* ColumnOnRow() const; // null with an error pending

    std::shared_ptr<FlexRowPlace> place_;
    std::optional<size_t> slot_; // none in a layout: the number is the cell's value there
};
