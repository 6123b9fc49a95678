// TabFrame: a strip of tabs, and the one of its TabForm pages that Value names.
#pragma once

#include "engine/controls/choices/item_owner.h"
#include "engine/controls/tabs/ozr_tab_form.h"

extern const OzrClassEntry tabFrameClass;

class OzrTabFrame : public OzrItemControl<OzrDisplayObjectMethod> {
public:
    using OzrItemControl::OzrItemControl;

    OzrNode* Clone() const override { return new OzrTabFrame(*this); }
    bool Create() override;
    bool ClearValue() override {
        return Items().empty() || OzrDisplayObjectMethod::ClearValue();
    } // to page 0
    bool Update() override;
    bool LayOutChildren() override { return true; } // all pages have the same place
    bool LetsTakeFocus(const OzrObject& child) const override;

    // Whatever `select` says, a page that is not the shown one becomes it, and the shown one stays.
    bool SelectItem(OzrObject& item, bool select, bool notify) override;
    void FollowPageState(OzrTabForm& page); // Visible or Active has been set

    std::vector<OzrTabForm*> Pages() const; // the living ones
    virtual void ShowPage(int index);       // and hides the others

protected:
    OzrTabFrame(const OzrTabFrame& source) : OzrItemControl(source) {}

    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;

    bool SelectIndex(int index, bool notify) override;
    bool ClearSelection(bool notify) override;
    void FollowAdded(OzrObject& item) override;
    void FollowRemoved(OzrObject& item) override;
    void OnChosenRemoved(OzrObject& item) override { SelectNeighbourPage(item); }

private:
    // ozr_tab_frame.cpp: which page shows
    void SelectPage(OzrObject* page, bool notify);
    void SelectNeighbourPage(const OzrObject& page);
    void KeepFocusOn(OzrTabForm* shown, bool isTurned);

    // tab_strip.cpp
    bool ShowsTabs();
    bool IsUpright();
    int StripDepth();
    void UpdateTabs();
    void SizeTabs();
    plat::RECT PageArea();
    void OnTabSelChange();

    struct Tab {
        uint32_t page; // its identity
        plat::Text title;
        bool operator==(const Tab&) const = default;
    };
    std::vector<Tab> tabs_;    // as the window shows them
    bool needsShowing_ = true; // pages have come or gone, or another one is chosen
    bool hasShownPage_ = false;
};
