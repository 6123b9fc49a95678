// NumberEdit: a field for a number, which it always shows through its picture. Space opens a calculator.
#pragma once

#include "engine/controls/entry/number_entry.h"
#include "engine/controls/fields/ozr_edit_base.h"

extern const OzrClassEntry numberEditClass;

class OzrNumberEdit : public OzrEditBase {
public:
    using OzrEditBase::OzrEditBase;

    OzrNode* Clone() const override { return new OzrNumberEdit(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool OnBindingDependency(OzrTrigger& binding, int property) override;
    bool WantsKey(const KeyEventArgs& key) override;
    bool OpensHelper() override;

protected:
    OzrNumberEdit(const OzrNumberEdit& source) : OzrEditBase(source) {}

    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    void ShowValue(const OzrData& value) override;
    std::optional<OzrData> ReadInputValue() override;
    bool IsNewValue(const OzrData& value) override;
    void StoreInputValue(const OzrData& value) override;
    void SelectOnFocus() override { ShowState(entry_.WithNumberSelected()); }

    bool HandleEditKey(const KeyEventArgs& key) override;
    bool ConsumeChar(char16_t character) override;
    bool OnLButtonDown() override { return isTyped_ = false, SelectOnFocus(), true; }
    std::optional<plat::Text> GetCopyText(bool cuts) override;
    bool ClearSelection() override;
    void PasteText(plat::TextView text) override;

private:
    bool IsNumberSelected() const; // more than the place where the next digit goes
    void ShowEntry() const { ShowState(entry_.WithCaret()); }
    bool ShowHelper();
    void RunHelper();
    void TakeResult(double number);

    NumberEntry entry_;
    bool isTyped_ = false; // at least its beginning, and nothing has ended it yet
};
