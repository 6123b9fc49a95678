// Drawing without bookkeeping: handles that own what they name, and scopes that put a context right again.
#pragma once

#include "platform/ui/drawing/gdi.h"
#include "platform/ui/drawing/imagelist.h"

#include <utility>

namespace plat {

// Can be given wherever the plain handle is asked for.
template <class Handle, void (*release)(Handle)>
class Owned {
public:
    Owned() = default;
    explicit Owned(Handle handle) : handle_(handle) {}
    Owned(Owned&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
    Owned& operator=(Owned other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Owned() {
        if (handle_) release(handle_);
    }

    operator Handle() const { return handle_; }

private:
    Handle handle_ = nullptr;
};

using OwnedPen = Owned<HPEN, DeleteObject>;
using OwnedBrush = Owned<HBRUSH, DeleteObject>;
using OwnedFont = Owned<HFONT, DeleteObject>;
using OwnedBitmap = Owned<HBITMAP, DeleteObject>;
using OwnedRegion = Owned<HRGN, DeleteObject>;
using OwnedImageList = Owned<HIMAGELIST, DestroyImageList>;
using OwnedIcon = Owned<HICON, DestroyIcon>;
using OwnedDc = Owned<HDC, DeleteDC>; // of GetDC and GetWindowDC too

inline OwnedPen SolidPen(COLORREF color, int width = 1) {
    return OwnedPen(CreatePen(PS_SOLID, width, color));
}
inline OwnedBrush SolidBrush(COLORREF color) {
    return OwnedBrush(CreateSolidBrush(color));
}
inline void FillRect(HDC dc, const RECT& area, COLORREF color) {
    FillRect(dc, area, SolidBrush(color));
}

// At its end the context has its objects, colours, modes, origin and clip back.
class DcScope {
public:
    explicit DcScope(HDC dc) : dc_(dc), saved_(SaveDC(dc)) {}
    ~DcScope() { RestoreDC(dc_, saved_); }
    DcScope(const DcScope&) = delete;
    DcScope& operator=(const DcScope&) = delete;

private:
    HDC dc_;
    int saved_;
};

// Selects pens, brushes and fonts. The context keeps its own share, so they may be temporaries.
class SelectScope : DcScope {
public:
    template <class... Objects>
    explicit SelectScope(HDC dc, const Objects&... objects) : DcScope(dc) {
        (SelectObject(dc, objects), ...);
    }
};

// Narrows the clip.
class ClipScope : DcScope {
public:
    ClipScope(HDC dc, const RECT& area) : DcScope(dc) {
        IntersectClipRect(dc, area.left, area.top, area.right, area.bottom);
    }
};

// A context that draws on a bitmap of its own.
class MemoryDc {
public:
    MemoryDc(HDC like, SIZE size)
        : MemoryDc(like, OwnedBitmap(CreateCompatibleBitmap(like, size.cx, size.cy))) {}
    MemoryDc(HDC like, OwnedBitmap bitmap) : bitmap_(std::move(bitmap)), dc_(CreateCompatibleDC(like)) {
        SelectObject(dc_, bitmap_);
    }

    operator HDC() const { return dc_; }
    HBITMAP Bitmap() const { return bitmap_; }

private:
    OwnedBitmap bitmap_;
    OwnedDc dc_;
};

// The answer to WM_PAINT.
class PaintScope {
public:
    explicit PaintScope(HWND window) : window_(window) { BeginPaint(window, paint_); }
    ~PaintScope() {
        if (paint_.hdc) EndPaint(window_, paint_);
    }
    PaintScope(const PaintScope&) = delete;
    PaintScope& operator=(const PaintScope&) = delete;

    operator HDC() const { return paint_.hdc; }
    const RECT& Area() const { return paint_.rcPaint; }

private:
    HWND window_;
    PAINTSTRUCT paint_;
};

} // namespace plat
