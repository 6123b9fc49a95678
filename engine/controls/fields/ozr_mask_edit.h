// MaskEdit: a field whose text follows a pattern. Its value is what was typed, without the pattern's
// literals.
#pragma once

#include "engine/controls/entry/input_mask.h"
#include "engine/controls/fields/ozr_edit_base.h"

extern const OzrClassEntry maskEditClass;

class OzrMaskEdit : public OzrEditBase {
public:
    using OzrEditBase::OzrEditBase;

    OzrNode* Clone() const override { return new OzrMaskEdit(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool ClearValue() override;
    bool Create() override;
    bool WantsKey(const KeyEventArgs& key) override;

protected:
    OzrMaskEdit(const OzrMaskEdit& source) : OzrEditBase(source) {}

    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;
    void ShowValue(const OzrData& value) override;
    std::optional<OzrData> ReadInputValue() override;
    bool HandleEditKey(const KeyEventArgs& key) override;
    bool ConsumeChar(char16_t character) override;
    int WantedClasses() override;
    bool OnLButtonDown() override;
    bool OnLButtonDblClk() override { return OnLButtonDown(); }
    std::optional<plat::Text> GetCopyText(bool cuts) override;
    bool ClearSelection() override;
    void PasteText(plat::TextView text) override;

private:
    bool Edit(void (InputMask::*operation)(EditState&) const); // false without a pattern

    InputMask mask_;
    bool isUnjudged_ = false; // new or cleared: the next value that shows is not marked as incomplete
};
