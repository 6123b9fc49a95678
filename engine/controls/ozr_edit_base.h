// What all fields for typing have in common: the window's text becomes the value when the field loses the
// focus.
#pragma once

#include "engine/display/object/ozr_display_object_method.h"

class OzrEditBase : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    bool CommitInput()
        override; // takes the window's text into the value, and tells the script when it is a new one

protected:
    OzrEditBase(const OzrEditBase& source) : OzrDisplayObjectMethod(source) {}
    bool OnKeyDown(const KeyEventArgs& key) override;
    bool WantsKey(const KeyEventArgs& key) override;
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;

    // What the field's text stands for, as a value of the same kind as the old one.
    virtual OzrData ReadInputValue(const OzrData& old);
    // For fields whose text is not the window's alone; none: the window serves the clipboard by itself.
    virtual std::optional<plat::Text> GetCopyText() { return {}; }
    virtual void ClearSelection() {}
    // Keys that take the text into the value while the field keeps the focus.
    virtual bool CommitsOnKey(int key) const;
    virtual bool HandleEditKey(int /*key*/) { return false; }           // true: the window must not see it
    virtual bool ConsumeChar(int /*character*/) const { return false; } // the same for what is typed

    bool IsEditable();
    bool HasPendingValue(); // a script has set one that the window does not show yet

private:
    void OnSetFocus();
    void OnKillFocus();
    bool Copy(bool cuts);
    bool TakesChar(int character);

    bool hasFocus_ = false;
};
