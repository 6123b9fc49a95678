// The window of everything that holds controls: forms, tabbed pages, groups of check boxes and of options. It
// scrolls, paints its children that have no window and hears their clicks, hands notices on to the controls
// that caused them, and colours these.
#pragma once

#include "engine/display/object/ozr_display_object_method.h"

class OzrContainer : public OzrDisplayObjectMethod {
public:
    using OzrDisplayObjectMethod::OzrDisplayObjectMethod;

    static bool RegisterFormClass(); // of windows; the first container does it if nobody has

    bool Update() override; // place, scroll bars and background

    enum class ScrollStep { LineBack, LineOn, PageBack, PageOn, To };
    // False: there is no such bar. The position is for To.
    bool DoScroll(bool vertical, ScrollStep step, int position = 0);
    void FitScrollBars(); // to the window as it is now, and to the children

    enum Bars { VerticalBar = 1, HorizontalBar = 2 };
    int UpdateScrollBars(plat::SIZE content, bool always); // those that show

    virtual void PaintBackground(plat::HDC dc);
    void PaintWindowlessChildren(plat::HDC dc);

protected:
    OzrContainer(const OzrContainer& source) : OzrDisplayObjectMethod(source) {}

    plat::HWND CreateOwnWindow(plat::HWND parent) override; // as Border and Scroll say
    plat::LRESULT WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                             plat::LPARAM lParam) override;
    void Reveal(const plat::RECT& client) override;

    // For a child window that is about to paint; null: its own colours.
    virtual plat::HBRUSH OnCtlColor(plat::UINT message, plat::HDC dc, plat::HWND child);
    virtual int GetScrollMode() { return IntegerOf(DisplayId::Scroll); }
    virtual void OnScrolled() {}
    // For the windowless child at the point, or else for the container.
    virtual bool OnPointerEvent(int code, plat::POINT client);
    virtual void OnMouseMove(plat::WPARAM flags, plat::POINT client);

private:
    void Paint(plat::HDC given);
    void PaintContent(plat::HDC dc);
    std::optional<plat::LRESULT> Reflect(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam);
    bool HandlePointer(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam);
    OzrDisplayObjectBase* WindowlessChildAt(plat::POINT client, int code);

    bool HandleScrolling(plat::UINT message, plat::WPARAM wParam);
    plat::SIZE ContentSize();
    int LineSize(bool vertical) const;
    void SetBar(bool vertical, bool shows, int room, int content);
};
