// FlexCheckButton: a box to tick, with a caption, in every row.
#pragma once

#include "engine/flexview/items/ozr_flex_data.h"

class OzrFlexCheckBox : public OzrFlexData {
public:
    OzrFlexCheckBox(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name)
        : OzrFlexData(context, objectClass, name, FlexKind::CheckButton) {}
    OzrNode* Clone() const override { return new OzrFlexCheckBox(*this); }
    void DrawCell(const FlexDrawInfo& info) const override;

    bool IsInputCell() const override { return true; }
    bool OnLButtonDown(const FlexCellTarget& target, int x) override;
    bool OnLButtonDblClk(const FlexCellTarget&) override { return true; }
    bool OnKeyDown(const FlexCellTarget& target, const KeyEventArgs& key) override;

protected:
    OzrFlexCheckBox(const OzrFlexCheckBox&) = default;

private:
    void DrawBox(const FlexDrawInfo& info) const;
    void Toggle(const FlexCellTarget& target);
};
