// The columns that stay at the left and name the rows: each row, groups of rows, and groups that fold.
#pragma once

#include "engine/flexview/items/ozr_flex_pictured.h"

class OzrFlexHeader : public OzrFlexPictured {
public:
    OzrFlexHeader(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name,
                  FlexKind kind = FlexKind::Header)
        : OzrFlexPictured(context, objectClass, name, kind) {}
    OzrNode* Clone() const override { return new OzrFlexHeader(*this); }
    void ApplyProperties() override;
    void DrawCell(const FlexDrawInfo& info) const override;

    bool IsNumbered() const { return isNumbered_; }

protected:
    OzrFlexHeader(const OzrFlexHeader&) = default;
    static plat::COLORREF FaceColor(const FlexDrawInfo& info);
    plat::Text Caption(const FlexDrawInfo& info) const;
    void DrawCaption(const FlexDrawInfo& info, plat::COLORREF color) const;

private:
    bool isNumbered_ = false;
};

class OzrFlexGHeader : public OzrFlexHeader {
public:
    OzrFlexGHeader(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name,
                   FlexKind kind = FlexKind::GroupHeader)
        : OzrFlexHeader(context, objectClass, name, kind) {}
    OzrNode* Clone() const override { return new OzrFlexGHeader(*this); }
    void ApplyProperties() override;
    void DrawCell(const FlexDrawInfo& info) const override;

protected:
    OzrFlexGHeader(const OzrFlexGHeader&) = default;
    static constexpr int outOfSight = 10; // how far an edge is pushed where the group goes on
};
