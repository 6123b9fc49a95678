// Drawing contexts, drawing objects, shapes, regions, paths and bit blocks. On every thread, but one object
// on one thread at a time; contexts of windows on the UI thread only.
#pragma once

#include "platform/base/types.h"

#include <cstddef>
#include <vector>

class QImage;
class QPainter;

namespace plat {

struct DrawArea;

struct PAINTSTRUCT {
    HDC hdc = nullptr;
    RECT rcPaint;
    bool fErase = false; // the background is still to be painted
};

// Contexts. All keep their own share of the objects selected into them.
HDC BeginPaint(HWND window, PAINTSTRUCT& paint); // cut to what must be painted
void EndPaint(HWND window, PAINTSTRUCT& paint);
HDC GetDC(HWND window);                 // the client area, children cut out; null: the screen
HDC GetWindowDC(HWND window);           // the whole window, over its children
HDC OpenWindowDc(const DrawArea& area); // what the three above are made of
HDC CreateCompatibleDC(HDC like);
HDC WrapPainter(QPainter& painter); // a printer, a widget in its paint event
void DeleteDC(HDC dc);
int SaveDC(HDC dc);
bool RestoreDC(HDC dc, int saved); // -1: the last one

// Select returns the old object, which stays valid as long as its owner has not deleted it.
HPEN SelectObject(HDC dc, HPEN pen);
HBRUSH SelectObject(HDC dc, HBRUSH brush);
HFONT SelectObject(HDC dc, HFONT font);
HBITMAP SelectObject(HDC dc, HBITMAP bitmap);
void DeleteObject(HPEN pen);
void DeleteObject(HBRUSH brush);
void DeleteObject(HFONT font);
void DeleteObject(HBITMAP bitmap);
void DeleteObject(HRGN region);

// Colours and modes. Each returns the old value.
constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;
COLORREF SetTextColor(HDC dc, COLORREF color);
COLORREF GetTextColor(HDC dc);
COLORREF SetBkColor(HDC dc, COLORREF color);
enum : int { TRANSPARENT = 1, OPAQUE = 2 };
int SetBkMode(HDC dc, int mode);
enum : int { COLORONCOLOR = 3, HALFTONE = 4 };
int SetStretchBltMode(HDC dc, int mode);

enum : UINT {
    PS_SOLID = 0,
    PS_DASH = 1,
    PS_DOT = 2,
    PS_NULL = 5,
    PS_ENDCAP_ROUND = 0,
    PS_ENDCAP_SQUARE = 0x100,
    PS_ENDCAP_FLAT = 0x200,
    PS_JOIN_ROUND = 0,
    PS_JOIN_BEVEL = 0x1000,
    PS_JOIN_MITER = 0x2000,
    PS_GEOMETRIC = 0x10000,
};
HPEN CreatePen(int style, int width, COLORREF color);
HPEN ExtCreatePen(UINT style, int width, COLORREF color);
HBRUSH CreateSolidBrush(COLORREF color);
HBRUSH CreatePatternBrush(HBITMAP pattern); // 8 x 8, of one bit or in colours
enum class StockBrush { Null, White, LightGray, Gray, DarkGray, Black };
HBRUSH GetStockObject(StockBrush kind); // never deleted
enum class StockPen { Null, White, Black };
HPEN GetStockObject(StockPen kind); // never deleted

// Shapes. Right and bottom edges lie outside; a line leaves out its last point.
void MoveToEx(HDC dc, int x, int y, POINT* old = nullptr);
void LineTo(HDC dc, int x, int y);
void Polyline(HDC dc, const std::vector<POINT>& points);
void Polygon(HDC dc, const std::vector<POINT>& points);
void Rectangle(HDC dc, int left, int top, int right, int bottom);
void RoundRect(HDC dc, int left, int top, int right, int bottom, int width, int height);
void Ellipse(HDC dc, int left, int top, int right, int bottom);
void FillRect(HDC dc, const RECT& area, HBRUSH brush);
void FrameRect(HDC dc, const RECT& area, HBRUSH brush);
void InvertRect(HDC dc, const RECT& area);
void DrawChecker(HDC dc, const RECT& area, COLORREF color); // every second pixel, from the corner on
void SetPixel(HDC dc, int x, int y, COLORREF color);
COLORREF GetPixel(HDC dc, int x, int y);

enum : UINT {
    BDR_RAISEDOUTER = 1,
    BDR_SUNKENOUTER = 2,
    BDR_RAISEDINNER = 4,
    BDR_SUNKENINNER = 8,
    EDGE_RAISED = BDR_RAISEDOUTER | BDR_RAISEDINNER,
    EDGE_ETCHED = BDR_SUNKENOUTER | BDR_RAISEDINNER,
    EDGE_BUMP = BDR_RAISEDOUTER | BDR_SUNKENINNER,
    EDGE_SUNKEN = BDR_SUNKENOUTER | BDR_SUNKENINNER,
};
enum : UINT {
    BF_LEFT = 1,
    BF_TOP = 2,
    BF_RIGHT = 4,
    BF_BOTTOM = 8,
    BF_RECT = 15,
    BF_MIDDLE = 0x800, // fill the inside
    BF_SOFT = 0x1000,
    BF_ADJUST = 0x2000, // the rectangle shrinks to the inside
    BF_FLAT = 0x4000,
    BF_MONO = 0x8000,
};
void DrawEdge(HDC dc, RECT& area, UINT edge, UINT flags);
void DrawFocusRect(HDC dc, const RECT& area);
enum class FrameControl {
    Check,
    Radio,
    PushButton,
    ScrollUp,
    ScrollDown,
    ScrollLeft,
    ScrollRight,
    ComboArrow
};
enum : UINT { DFCS_CHECKED = 1, DFCS_INACTIVE = 2, DFCS_PUSHED = 4, DFCS_FLAT = 8, DFCS_MONO = 16 };
void DrawFrameControl(HDC dc, const RECT& area, FrameControl kind, UINT state);

// Regions, in device pixels.
enum class RegionKind { Empty, Rectangle, Complex };
enum class RegionMix { Union, And, Difference, Xor, Copy };
HRGN CreateRectRgn(int left, int top, int right, int bottom);
HRGN CreateRoundRectRgn(int left, int top, int right, int bottom, int width, int height);
RegionKind CombineRgn(HRGN result, HRGN a, HRGN b, RegionMix how);
void SelectClipRgn(HDC dc, HRGN region); // null: no clip
bool GetClipRgn(HDC dc, HRGN region);    // false: no clip was selected
RegionKind GetClipBox(HDC dc, RECT& box);
void IntersectClipRect(HDC dc, int left, int top, int right, int bottom);
void ExcludeClipRect(HDC dc, int left, int top, int right, int bottom);

// Paths.
enum : int { ALTERNATE = 1, WINDING = 2 };
void SetPolyFillMode(HDC dc, int mode);
void BeginPath(HDC dc);
void EndPath(HDC dc);
void CloseFigure(HDC dc);
void PolyBezierTo(HDC dc, const std::vector<POINT>& points);
void FillPath(HDC dc);
void StrokePath(HDC dc);
void StrokeAndFillPath(HDC dc);
void SelectClipPath(HDC dc, RegionMix how);

POINT SetViewportOrg(HDC dc, POINT origin); // moves all drawing; returns the old one
POINT GetViewportOrg(HDC dc);

// x' = m11 x + m21 y + dx, y' = m12 x + m22 y + dy
struct XFORM {
    double m11 = 1, m12 = 0, m21 = 0, m22 = 1, dx = 0, dy = 0;
};
void SetWorldTransform(HDC dc, const XFORM& transform);

// Bitmaps and bit blocks. Rows come bottom first, blue green red, padded to 4 bytes.
enum : DWORD { SRCCOPY = 0xCC0020, SRCPAINT = 0xEE0086 };
HBITMAP CreateCompatibleBitmap(HDC like, int width, int height);
HBITMAP CreateDIBSection(int width, int height, int bits); // 1, 24 or 32
std::vector<std::byte> GetDIBits(HBITMAP bitmap, int bits);
void BitBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, DWORD operation);
void StretchBlt(HDC to, const RECT& area, HDC from, const RECT& fromArea, DWORD operation);

} // namespace plat
