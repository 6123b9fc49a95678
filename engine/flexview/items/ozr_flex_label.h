// FlexLabel shows a text and a picture. FlexIndentLabel shows them as the nodes of a tree.
#pragma once

#include "engine/flexview/items/ozr_flex_pictured.h"

class OzrFlexLabel : public OzrFlexPictured {
public:
    OzrFlexLabel(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name,
                 FlexKind kind = FlexKind::Label)
        : OzrFlexPictured(context, objectClass, name, kind) {}
    OzrNode* Clone() const override { return new OzrFlexLabel(*this); }
    void DrawCell(const FlexDrawInfo& info) const override;

protected:
    OzrFlexLabel(const OzrFlexLabel&) = default;
};

class OzrFlexILabel : public OzrFlexLabel {
public:
    OzrFlexILabel(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name)
        : OzrFlexLabel(context, objectClass, name, FlexKind::IndentLabel) {}
    OzrNode* Clone() const override { return new OzrFlexILabel(*this); }
    void ApplyProperties() override;
    void DrawCell(const FlexDrawInfo& info) const override;
    bool OnLButtonDown(const FlexCellTarget& target, int x) override;

    bool IsFoldable() const { return isFoldable_; }

protected:
    OzrFlexILabel(const OzrFlexILabel&) = default;

private:
    int LeftOfDepth(const FlexDrawInfo& info, int depth) const;
    void DrawTreeLines(const FlexDrawInfo& info) const;

    bool isFoldable_ = true;
};
