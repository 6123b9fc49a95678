// FlexTextBox: cells that a person can type into.
#pragma once

#include "engine/flexview/items/ozr_flex_data.h"

struct FlexTextRules {
    int imeMode = 0, inputMode = 0;
    int maxLength = 0;    // 0: any
    bool movesOn = false; // the cursor, after Enter or the last character
};

class OzrFlexTextBox : public OzrFlexData {
public:
    OzrFlexTextBox(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name)
        : OzrFlexData(context, objectClass, name, FlexKind::TextBox) {}
    OzrNode* Clone() const override { return new OzrFlexTextBox(*this); }
    void ApplyProperties() override;
    void DrawCell(const FlexDrawInfo& info) const override;

    bool IsInputCell() const override { return true; }
    bool OnLButtonDblClk(const FlexCellTarget& target) override;
    bool OnKeyDown(const FlexCellTarget& target, const KeyEventArgs& key) override;
    bool OnCtrlKey(const FlexCellTarget& target, const KeyEventArgs& key) override;
    bool OnChar(const FlexCellTarget& target, char16_t character, plat::LPARAM keyData) override;
    bool TakesInputMethod(const FlexCellProp& prop) const override;

protected:
    OzrFlexTextBox(const OzrFlexTextBox& source) : OzrFlexData(source) {}

private:
    enum class Start { Empty, WithValue };
    plat::HWND OpenEditor(const FlexCellTarget& target, Start start); // none: the cell cannot be edited

    FlexTextRules rules_;
};
