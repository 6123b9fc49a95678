// FlexRow: a script's handle on one row of a grid, with a FlexCell child for each column.
#pragma once

#include "engine/core/object/object_layout.h"
#include "engine/flexview/view/ozr_flex_view.h"

// Where a row object stands. Its cells share it: they move with the row object, and can outlive it.
struct FlexRowPlace {
    bool IsValid() const; // the grid is there, with the columns that it had
    bool IsOnRow() const { return IsValid() && row && !row->IsDeleted(); }

    NodeRef<OzrFlexView> view;
    uint32_t generation = 0;
    FlexRowRef row;
    int end = 0; // without a row: the FlexPosition of the end that it has run off
};

// What all row objects of a grid have as children, until its columns change.
std::shared_ptr<const ObjectLayout> MakeCellLayout(OzrFlexView& view);

class OzrFlexRow : public OzrObject {
public:
    using OzrObject::OzrObject;
    ~OzrFlexRow() override;
    // Without a row it stands behind the last one. It has no cells yet.
    static NodeRef<OzrFlexRow> Make(OzrFlexView& view, FlexRowRef row, std::string_view name = {});

    OzrNode* Clone() const override { return new OzrFlexRow(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool ReadProperty(int id, OzrData& value) override;
    bool OnChildAdded(OzrNode& child) override;
    void OnLastRelease() override { ReleaseReferences(); }
    void ReleaseReferences() override;

    void CreateCellObjects(); // each is made when a script first asks for it

protected:
    OzrFlexRow(const OzrFlexRow& source) : OzrObject(source) {} // belongs to no grid

private:
    bool IsValid() const { return place_ && place_->IsValid(); }
    bool Move(bool forward, OzrData& result);
    bool GetColumn(OzrData index, bool countsHeaders, OzrData& result);
    OzrObject* FindCell(int index, bool countsHeaders);

    std::shared_ptr<FlexRowPlace> place_;
    std::shared_ptr<const ObjectLayout> cells_;
};
