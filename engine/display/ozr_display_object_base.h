// Visible objects and their windows: binding, place, state, and what containers paint for their children. All
// of it on the user-interface thread with the context's lock held, unless a function says more.
#pragma once

#include "engine/display/ozr_display_object.h"
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/window/window.h"

class OzrRootBase;

// Messages that a container hands on to the control that caused them, with the same parameters.
enum : plat::UINT { WM_OWN_COMMAND = 1127, WM_OWN_NOTIFY = 1129, WM_OWN_DRAWITEM = 1130 };

class OzrDisplayObjectBase : public OzrDisplayObject {
public:
    using OzrDisplayObject::OzrDisplayObject;
    ~OzrDisplayObjectBase() override;

    bool Create() override;
    bool Destroy() override;
    bool OnCreate() override;
    bool OnUpdate() override;

    // None for windowless objects, and before the view exists.
    plat::HWND GetWindowHandle() const { return window_; }
    static OzrDisplayObjectBase* OfWindow(plat::HWND window); // null: not an object's window
    // The procedure of every object's window.
    static plat::LRESULT WindowEntry(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                     plat::LPARAM lParam);

    // Windowless objects are painted by their container; dx and dy lead from its content to its client area.
    virtual void PaintWindowless(plat::HDC /*dc*/, int /*dx*/, int /*dy*/) {}
    virtual bool IsTransparent() const { return false; }

    // How the control's colours stand: as declared, highlighted, plain text, or swapped.
    enum class InputState { Normal, Marked, MarkedText, Inverted };
    virtual InputState GetInputState() const { return InputState::Normal; }

    virtual void PaintBackground(plat::HDC dc);
    // For a child window that is about to paint; null: its own colours.
    virtual plat::HBRUSH OnCtlColor(plat::UINT message, plat::HDC dc, plat::HWND child);

    void PaintWindowlessChildren(plat::HDC dc);
    // What a child covers now and covered before; without a child everything.
    void InvalidateArea(const OzrDisplayObjectBase* child, const plat::RECT* before);

    int ScrollX() const { return scrollX_; }
    int ScrollY() const { return scrollY_; }

    OzrDisplayObjectBase* ParentDisplay() const;
    OzrRootBase& Root() const;
    plat::HFONT GetCachedFont(int kind, int style, int size) const;
    plat::HFONT GetOwnFont();                         // as its font properties say
    plat::COLORREF GetPaletteColor(int number) const; // from 1

protected:
    OzrDisplayObjectBase(const OzrDisplayObjectBase& source) : OzrDisplayObject(source) {}

    // Makes the object's window, hidden, at PlaceInParent.
    virtual plat::HWND CreateOwnWindow(plat::HWND /*parent*/) { return {}; }
    virtual plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                     plat::LPARAM lParam);
    virtual void OnFocusGiven() {} // just before the window gets the focus that was asked for

    bool BindWindow(plat::HWND window);
    void ReleaseWindow(); // it lives on without the object
    plat::RECT PlaceInParent() const;
    bool FollowPlace(); // moves the window when the place has changed
    bool RaiseEvent(int code);
    bool IsRunEdition() const;

private:
    plat::HWND window_;
    plat::ProcRef classProcedure_; // what the window does by itself
    int scrollX_ = 0, scrollY_ = 0;
};
