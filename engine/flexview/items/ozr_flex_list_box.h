// FlexListBox: cells whose value is chosen from a list.
#pragma once

#include "engine/flexview/items/ozr_flex_data.h"

class OzrFlexListBox : public OzrFlexData {
public:
    OzrFlexListBox(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name)
        : OzrFlexData(context, objectClass, name, FlexKind::ListBox) {}
    OzrNode* Clone() const override { return new OzrFlexListBox(*this); }
    void ApplyProperties() override;
    void DrawCell(const FlexDrawInfo& info) const override;

    bool IsInputCell() const override { return true; }
    bool OnLButtonDown(const FlexCellTarget& target, int x) override;
    bool OnKeyDown(const FlexCellTarget& target, const KeyEventArgs& key) override;

    const std::string& ListData() const { return listData_; }
    bool MovesOn() const { return movesOn_; } // the cursor, after Enter

protected:
    OzrFlexListBox(const OzrFlexListBox& source) : OzrFlexData(source) {}

private:
    static bool OpenList(const FlexCellTarget& target);

    std::string listData_;
    bool movesOn_ = false;
};
