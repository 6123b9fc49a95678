// A window that lies over one cell while a person changes its value. The view has at most one.
#pragma once

#include "engine/flexview/editors/flex_entry.h"
#include "platform/ui/window/window.h"

class FlexEditor : public std::enable_shared_from_this<FlexEditor> {
public:
    explicit FlexEditor(FlexCellTarget target);
    virtual ~FlexEditor() = default;

    const FlexCellTarget& Target() const { return entry_.Target(); }
    FlexEntry& Entry() { return entry_; }
    plat::HWND Window() const { return window_; }

    bool Open();
    bool Follow(); // what scripts did to its cell; false: it cannot stay open
    void Commit();
    void Tell(); // the entry has ended: the event of the value that was committed
    virtual bool IsForTyping() const = 0;
    virtual bool Pause() { return false; } // true: the user goes on when the keyboard is back
    void Abandon() { isOpen_ = false; }    // it neither writes nor tells anything, unless it is opened again
    bool CanGoOn();                        // with the entry, when the keyboard comes back

protected:
    virtual plat::HWND CreateOwnWindow(plat::HWND grid) = 0; // hidden
    virtual void Start() = 0;
    virtual bool IsAllowed(const FlexCellProp& prop) const = 0;
    virtual void ShowValue(const plat::Text& value) = 0;
    virtual plat::RECT PlaceAt(const plat::RECT& cell) const = 0; // pixels
    virtual void StoreValue() = 0;
    virtual plat::LRESULT WindowProc(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) = 0;

    OzrFlexView& View() const { return *Target().view; }
    bool IsOpen() const { return isOpen_; }
    plat::Text ValueText() const;
    void EnterText(std::string_view text, int event); // as a value of the cell's type
    // Keys that lead to another control or press a button do so from an open cell, too. False: it is none.
    bool HandOnKey(int key) const;
    plat::LRESULT CallClassProc(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) const;

    bool showsMenu_ = false; // which takes the focus for a while

private:
    plat::LRESULT Receive(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam);
    void Place();
    bool TakesNewValue();

    FlexEntry entry_;
    bool isOpen_ = false;
    int untold_ = 0;    // the event that is due when the entry has ended
    double dateBefore_; // the value before that entry gives a typed time its day
    plat::HWND window_;
    plat::ProcRef classProcedure_;
    plat::RECT place_;
};
