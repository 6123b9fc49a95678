// TextBox: a field for one line. It shows its value formatted, but plain while it has the focus.
#pragma once

#include "engine/controls/fields/ozr_edit_base.h"

extern const OzrClassEntry textBoxClass;

class OzrTextBox : public OzrEditBase {
public:
    using OzrEditBase::OzrEditBase;

    OzrNode* Clone() const override { return new OzrTextBox(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override;

protected:
    OzrTextBox(const OzrTextBox& source) : OzrEditBase(source) {}

    plat::DWORD EditStyle() override;
    void ShowValue(const OzrData& value) override;
    void BeginEditText() override;
    void EndEditText() override { ShowValue(ValueOf(PropertyId::Value)); }
    bool ReadForDump(int id, OzrData& value) const override;
};
