// FlexTreeHeader: each group begins with a line across the grid, by which it is folded.
#pragma once

#include "engine/flexview/items/ozr_flex_header.h"

class OzrFlexTHeader : public OzrFlexGHeader {
public:
    enum class Style { Indent, None, Line, Panel, Fill };

    OzrFlexTHeader(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name)
        : OzrFlexGHeader(context, objectClass, name, FlexKind::TreeHeader) {}
    OzrNode* Clone() const override { return new OzrFlexTHeader(*this); }
    void ApplyProperties() override;
    void DrawRowBackground(const FlexDrawInfo& info) const override;
    void DrawCell(const FlexDrawInfo& info) const override;
    bool OnLButtonDown(const FlexCellTarget& target, int x) override;
    bool OnKeyDown(const FlexCellTarget& target, const KeyEventArgs& key) override;

    bool IsFoldable() const { return isFoldable_; }
    Style BackgroundStyle() const { return style_; }

protected:
    OzrFlexTHeader(const OzrFlexTHeader&) = default;

private:
    bool CoversColumn() const { return style_ == Style::Panel || style_ == Style::Fill; } // beside its line
    int LeftEdge(const FlexDrawInfo& info) const;
    void DrawFrame(const FlexDrawInfo& info) const;
    void DrawGroupTitle(const FlexDrawInfo& info) const;

    bool isFoldable_ = true;
    Style style_ = Style::Indent;
};
