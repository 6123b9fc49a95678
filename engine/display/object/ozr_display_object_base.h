// The middle one of three bases: what has a window, or is painted into one. Whoever holds a visible object
// names this class. All of it on the user-interface thread with the context's lock held, and in pixels,
// unless a member says more.
#pragma once

#include "engine/display/input/key_event_args.h"
#include "engine/display/input/tap_spot.h"
#include "engine/display/object/ozr_display_object.h"
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/window/window.h"

class DisplayHost;
class OzrEventObject;
class OzrRootBase;

// Messages that a container hands on to the control that caused them, with the same parameters.
enum : plat::UINT { WM_OWN_COMMAND = 1127, WM_OWN_NOTIFY = 1129, WM_OWN_DRAWITEM = 1130 };

class OzrDisplayObjectBase : public OzrDisplayObject {
public:
    using OzrDisplayObject::OzrDisplayObject;
    ~OzrDisplayObjectBase() override;

    bool Create() override; // makes the window and gives it its font
    bool Update() override; // follows scale and place; overrides call it last
    bool Destroy() override;
    // These two only show, enable and focus: the designer replaces them.
    bool OnCreate() override;
    bool OnUpdate() override;
    bool LayOutChildren() override; // the elements of its arrays; on either thread

    // The tree
    OzrDisplayObjectBase* ParentDisplay() const { return static_cast<OzrDisplayObjectBase*>(DisplayAbove()); }
    std::vector<OzrDisplayObjectBase*> DisplayChildren();        // living ones; of arrays, the elements
    int GetChildIndex(const OzrObject& child, bool visibleOnly); // among its kind; -1: not there
    OzrRootBase& Root() const;
    DisplayHost& Host() const;
    bool IsRunEdition() const;

    // The window; none for windowless objects, and before the view exists.
    plat::HWND GetWindowHandle() const { return window_; }
    static OzrDisplayObjectBase* OfWindow(plat::HWND window); // null: not an object's window
    static OzrDisplayObjectBase* Around(plat::HWND window);   // also of a window inside, as a cell's editor
    // What the frame of a top-level window adds to a client area of that width, in the units of scripts.
    virtual plat::SIZE GetFrameExtent(int /*clientWidth*/, bool /*withoutBar*/) { return {}; }

    // Scale and place
    DeviceScaler Scaler() const;                                    // of its own place and font
    virtual DeviceScaler ContentScaler() const { return Scaler(); } // of its children
    virtual plat::RECT PlaceInParent() const;                       // in the parent's client area
    plat::RECT RectInRoot() const;                                  // in the root's
    int ScrollX() const { return scroll_.x; }
    int ScrollY() const { return scroll_.y; }
    plat::RECT VisibleArea() const;              // what the windows around it leave of its client area
    void ScrollIntoView();                       // in every container around it
    void ReturnIntoView();                       // the same, when nothing of it is to be seen
    void ReturnIntoView(const plat::RECT& part); // of its client area
    // A factor has changed: this object and all below it take their place and font anew.
    void MarkScaleChanged();

    // Painting. A windowless object is painted by its container, into the area that it covers there.
    virtual void PaintWindowless(plat::HDC /*dc*/, const plat::RECT& /*area*/) {}
    virtual bool IsPainted() const { return IsVisible(); }
    void Repaint(); // soon; without a window, also where it stood before

    // How the control's colours stand: as declared, highlighted, plain text, or swapped.
    enum class InputState { Normal, Marked, MarkedText, Inverted };
    virtual InputState GetInputState() const { return InputState::Normal; }

    plat::HFONT GetCachedFont(int kind, int style, int size) const; // at the object's scale
    virtual plat::HFONT GetOwnFont();                               // as its font properties say
    plat::COLORREF GetPaletteColor(int number) const;               // from 1
    // The palette's for a number above 0, else the system's.
    plat::COLORREF ColorOr(int number, int systemColor) const;
    plat::HBRUSH BrushOr(int number, int systemColor) const;

    // Typing
    virtual bool IsTextInput() const { return false; }
    virtual bool OpensHelper() { return false; } // such as a calendar, when Space is pressed
    virtual bool CommitInput() { return true; }  // the entry has ended: its value is told
    virtual void TakeInput() { CommitInput(); }  // a script asks for the value; the user may go on typing

    // Keys. True: the key has been dealt with. Those that the control wants are left to its window.
    virtual bool WantsKey(const KeyEventArgs& /*key*/) { return false; }
    virtual bool OnKeyDown(const KeyEventArgs& key); // the characters of a key that it takes are dropped
    virtual bool OnSysKeyDown(const KeyEventArgs& key);
    virtual bool OnSysKeyUp(const KeyEventArgs& key);
    bool PostKeyDown(const KeyEventArgs& key);          // tells the form around it
    bool ProcessTabNavigation(const KeyEventArgs& key); // moves the focus, or lets the script decide
    void SetWindowImeMode(plat::HWND window, int mode) const;

    // Events
    bool RaiseEvent(int code);
    bool RaiseGetFocus(); // and tells the shell who has it
    void TakeFocus();     // if the shell knows it as the one that has it
    bool BeginPress();    // not again before the views have followed
    bool Press();         // and tells of it: Touch
    // With the state of Shift, Ctrl and Alt, and a point in the units of scripts. The target is this object
    // unless another is named. Null in the design edition. PostEventObject sends it.
    NodeRef<OzrEventObject> CreateEventObject(int code, std::optional<plat::POINT> units = {},
                                              OzrObject* target = nullptr);
    bool RaisePointerEvent(int code, plat::POINT client, OzrObject* target = nullptr);
    virtual TapSpot SpotAt(plat::POINT /*client*/) { return {}; } // also while a script is at work
    // Inside a press of the left button; waits for the gesture when the item, or else this object, asks for
    // it.
    bool IsTapAndHold(plat::POINT client, OzrObject* item = nullptr);

protected:
    OzrDisplayObjectBase(const OzrDisplayObjectBase& source) : OzrDisplayObject(source) {}

    // Makes the object's window, mostly by CreateChildWindow: hidden, at PlaceInParent.
    virtual plat::HWND CreateOwnWindow(plat::HWND /*parent*/) { return {}; }
    plat::HWND CreateChildWindow(plat::HWND parent, std::string_view className, plat::DWORD style,
                                 plat::DWORD exStyle = 0, plat::TextView text = {}) const;
    bool HasFlatEdges() const; // the designer's, for later targets
    plat::DWORD EdgeStyle();   // the extended style that Border asks for
    bool BindWindow(plat::HWND window);
    void ReleaseWindow(); // it lives on without the object

    // Deals with keys and the cursor; the rest goes to CallClassProc, which is what the window does by
    // itself.
    virtual plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                     plat::LPARAM lParam);
    plat::LRESULT CallClassProc(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) const;
    virtual bool OnSetCursor(); // true: it is set. May come without the lock
    // Just before the focus that was asked for arrives. Answers the window that gets it.
    virtual plat::HWND OnFocusGiven() { return window_; }

    bool FollowPlace();         // moves the window, or repaints, when the place has changed
    virtual void FollowScale(); // takes font and measures anew; the place follows afterwards
    bool UpdateControlFont();   // whether the window has another one now

    virtual void Reveal(const plat::RECT& /*client*/) {} // scrolls until that area can be seen
    plat::POINT scroll_;                                 // of the content

private:
    static plat::LRESULT WindowEntry(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                     plat::LPARAM lParam);
    bool HandleKey(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam);
    bool IsInputForItself(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam);
    void RevealInParents(plat::RECT area); // of the nearest one
    bool PressAltKey(const KeyEventArgs& key);

    plat::HWND window_;
    plat::ProcRef classProcedure_;
    plat::RECT covered_;     // by a windowless object, in the content of its parent
    bool isPressed_ = false; // and the views have not followed since
};
