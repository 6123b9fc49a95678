// EditBox: a field for text of several lines.
#pragma once

#include "engine/controls/fields/ozr_edit_base.h"

extern const OzrClassEntry editBoxClass;

class OzrEditBox : public OzrEditBase {
public:
    using OzrEditBase::OzrEditBase;

    OzrNode* Clone() const override { return new OzrEditBox(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool WantsKey(const KeyEventArgs& key) override;

protected:
    OzrEditBox(const OzrEditBox& source) : OzrEditBase(source) {}

    plat::DWORD EditStyle() override;
    void ShowValue(const OzrData& value) override;
    bool IsNewValue(const OzrData& value) override;
    void StoreInputValue(const OzrData& value) override;
    void SelectOnFocus() override { SelectZero(); } // otherwise the caret stays where it was
    bool ClaimNavigationKey(const KeyEventArgs& key, bool& commits) override;
    bool ConsumeChar(char16_t character) override;
    void PasteText(plat::TextView text) override;

private:
    bool KeepsLineEnds() const;

    plat::Text shown_; // in the window, for the value
};
