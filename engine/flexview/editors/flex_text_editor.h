// The edit field over a cell of a text column.
#pragma once

#include "engine/flexview/editors/flex_editor.h"
#include "engine/flexview/items/ozr_flex_text_box.h"

class FlexTextEditor : public FlexEditor {
public:
    // Begins with the cell's text, all of it selected, or else empty.
    FlexTextEditor(FlexCellTarget target, FlexTextRules rules, bool editsValue)
        : FlexEditor(std::move(target)), rules_(rules), isEditMode_(editsValue) {}
    bool IsForTyping() const override { return true; }

private:
    plat::HWND CreateOwnWindow(plat::HWND grid) override;
    void Start() override;
    bool IsAllowed(const FlexCellProp& prop) const override { return prop.isEditable; }
    void ShowValue(const plat::Text& value) override;
    plat::RECT PlaceAt(const plat::RECT& cell) const override { return Inset(cell, 1, 1, 0, 0); }
    void StoreValue() override;
    bool Pause() override;
    plat::LRESULT WindowProc(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) override;

    plat::LRESULT LetFieldTake(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam);
    void OnTyped();
    bool OnKeyDown(int key);
    void OnChar(char16_t character, plat::LPARAM keyData);
    void TakeComposition(plat::LPARAM flags);
    int Length() const;
    int LengthToKeep() const;
    void FinishIfFilled(int before);
    void Paste();
    bool OffersMenu(plat::POINT point);
    void OpenMenu(plat::POINT point);
    void Finish(); // commits, and moves the cursor on when the column wants it
    void ApplyImeMode();

    FlexTextRules rules_;
    bool isEditMode_; // Left and Right move the caret instead of leaving the cell
    bool isTakingComposition_ = false;
};
