// The list that drops from a cell of a list column.
#pragma once

#include "engine/flexview/editors/flex_editor.h"
#include "platform/ui/window/rhythm.h"

class OzrFlexListBox;

// The items of a ListData: a, "b,c", d\,e
std::vector<std::string> SplitListData(std::string_view text);

class FlexListEditor : public FlexEditor {
public:
    using FlexEditor::FlexEditor;
    bool IsForTyping() const override { return false; }

private:
    plat::HWND CreateOwnWindow(plat::HWND grid) override;
    void Start() override;
    bool IsAllowed(const FlexCellProp& prop) const override;
    void ShowValue(const plat::Text& value) override;
    plat::RECT PlaceAt(const plat::RECT& cell) const override;
    void StoreValue() override;
    plat::LRESULT WindowProc(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) override;

    const OzrFlexListBox& Column() const;
    bool ShowsAll() const;
    bool IsForArrow(plat::POINT press) const;
    bool OnKeyDown(int key);

    std::string listData_;
    std::vector<plat::Text> items_;
    plat::InputTime opened_;
    bool showsOwnValue_ = false; // as one more item, in front of them
};
