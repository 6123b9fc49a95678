// EditBox: a field for text of any length.
#pragma once

#include "engine/controls/ozr_edit_base.h"

extern const OzrClassEntry editBoxClass;

class OzrEditBox : public OzrEditBase {
public:
    using OzrEditBase::OzrEditBase;

    OzrNode* Clone() const override { return new OzrEditBox(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool Update() override;

protected:
    OzrEditBox(const OzrEditBox& source) : OzrEditBase(source) {}
    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    bool CommitsOnKey(int key) const override;
    bool HandleEditKey(int key) override;
    bool ConsumeChar(int character) const override;

private:
    plat::DWORD TextStyle();
    void SetEditText(std::string_view text);
};
