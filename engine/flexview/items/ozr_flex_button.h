// FlexButton: a push button in every row.
#pragma once

#include "engine/flexview/items/ozr_flex_data.h"

class OzrFlexButton : public OzrFlexData {
public:
    OzrFlexButton(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name)
        : OzrFlexData(context, objectClass, name, FlexKind::Button) {}
    OzrNode* Clone() const override { return new OzrFlexButton(*this); }
    void DrawCell(const FlexDrawInfo& info) const override;

    bool IsInputCell() const override { return true; }
    bool OnLButtonDown(const FlexCellTarget& target, int x) override;
    bool TakesQuickPresses() const override { return true; }
    bool OnKeyDown(const FlexCellTarget& target, const KeyEventArgs& key) override;
    void OnMouseMove(const FlexCellTarget& target, plat::POINT point) override;
    void OnLButtonUp(const FlexCellTarget& target) override;
    void OnKeyUp(const FlexCellTarget& target, int virtualKey) override;
    void CancelTracking() override { heldBy_ = Holder::Nobody; }

protected:
    OzrFlexButton(const OzrFlexButton& source) : OzrFlexData(source) {}

private:
    enum class Holder { Nobody, Key, Mouse };
    void Press(const FlexCellTarget& target, Holder holder);
    void LetGo(const FlexCellTarget& target);

    Holder heldBy_ = Holder::Nobody;
};
