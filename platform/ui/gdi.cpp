#include "platform/ui/gdi.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"
#include "platform/ui/surface.h"

namespace plat {

struct Dc {
    DrawArea area;
};

struct Region {
    QRegion area;
};

HRGN MakeRegion(const QRegion& area) {
    return new Region{area};
}
const QRegion& AreaOfRegion(HRGN region) {
    return region->area;
}

HDC OpenWindowDc(const DrawArea& area) {
    return new Dc{area};
}
void DeleteDC(HDC dc) {
    if (dc->area.surface) dc->area.surface->Changed(dc->area.clip.boundingRect());
    delete dc;
}

HDC CreateCompatibleDC(HDC like) {
    Unbuilt(__func__);
}
HDC WrapPainter(QPainter& painter) {
    Unbuilt(__func__);
}
int SaveDC(HDC dc) {
    Unbuilt(__func__);
}
bool RestoreDC(HDC dc, int saved) {
    Unbuilt(__func__);
}
HPEN SelectObject(HDC dc, HPEN pen) {
    Unbuilt(__func__);
}
HBRUSH SelectObject(HDC dc, HBRUSH brush) {
    Unbuilt(__func__);
}
HFONT SelectObject(HDC dc, HFONT font) {
    Unbuilt(__func__);
}
HBITMAP SelectObject(HDC dc, HBITMAP bitmap) {
    Unbuilt(__func__);
}
void DeleteObject(HPEN pen) {
    Unbuilt(__func__);
}
void DeleteObject(HBRUSH brush) {
    Unbuilt(__func__);
}
void DeleteObject(HFONT font) {
    Unbuilt(__func__);
}
void DeleteObject(HBITMAP bitmap) {
    Unbuilt(__func__);
}
void DeleteObject(HRGN region) {
    delete region;
}
COLORREF SetTextColor(HDC dc, COLORREF color) {
    Unbuilt(__func__);
}
COLORREF GetTextColor(HDC dc) {
    Unbuilt(__func__);
}
COLORREF SetBkColor(HDC dc, COLORREF color) {
    Unbuilt(__func__);
}
COLORREF GetBkColor(HDC dc) {
    Unbuilt(__func__);
}
int SetBkMode(HDC dc, int mode) {
    Unbuilt(__func__);
}
int SetROP2(HDC dc, int mode) {
    Unbuilt(__func__);
}
int SetStretchBltMode(HDC dc, int mode) {
    Unbuilt(__func__);
}
HPEN CreatePen(int style, int width, COLORREF color) {
    Unbuilt(__func__);
}
HPEN ExtCreatePen(UINT style, int width, COLORREF color) {
    Unbuilt(__func__);
}
HBRUSH CreateSolidBrush(COLORREF color) {
    Unbuilt(__func__);
}
HBRUSH CreatePatternBrush(HBITMAP pattern) {
    Unbuilt(__func__);
}
HBRUSH GetStockObject(StockBrush kind) {
    Unbuilt(__func__);
}
HPEN GetStockObject(StockPen kind) {
    Unbuilt(__func__);
}
void MoveToEx(HDC dc, int x, int y, POINT* old) {
    Unbuilt(__func__);
}
void LineTo(HDC dc, int x, int y) {
    Unbuilt(__func__);
}
void Polyline(HDC dc, const std::vector<POINT>& points) {
    Unbuilt(__func__);
}
void Polygon(HDC dc, const std::vector<POINT>& points) {
    Unbuilt(__func__);
}
void Rectangle(HDC dc, int left, int top, int right, int bottom) {
    Unbuilt(__func__);
}
void RoundRect(HDC dc, int left, int top, int right, int bottom, int width, int height) {
    Unbuilt(__func__);
}
void Ellipse(HDC dc, int left, int top, int right, int bottom) {
    Unbuilt(__func__);
}
void FillRect(HDC dc, const RECT& area, HBRUSH brush) {
    Unbuilt(__func__);
}
void FrameRect(HDC dc, const RECT& area, HBRUSH brush) {
    Unbuilt(__func__);
}
void InvertRect(HDC dc, const RECT& area) {
    Unbuilt(__func__);
}
void SetPixel(HDC dc, int x, int y, COLORREF color) {
    Unbuilt(__func__);
}
COLORREF GetPixel(HDC dc, int x, int y) {
    Unbuilt(__func__);
}
void DrawEdge(HDC dc, RECT& area, UINT edge, UINT flags) {
    Unbuilt(__func__);
}
void DrawFocusRect(HDC dc, const RECT& area) {
    Unbuilt(__func__);
}
void DrawFrameControl(HDC dc, const RECT& area, FrameControl kind, UINT state) {
    Unbuilt(__func__);
}
HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    Unbuilt(__func__);
}
HRGN CreateRoundRectRgn(int left, int top, int right, int bottom, int width, int height) {
    Unbuilt(__func__);
}
HRGN CreateEllipticRgn(int left, int top, int right, int bottom) {
    Unbuilt(__func__);
}
RegionKind CombineRgn(HRGN result, HRGN a, HRGN b, RegionMix how) {
    Unbuilt(__func__);
}
void OffsetRgn(HRGN region, int dx, int dy) {
    Unbuilt(__func__);
}
bool PtInRegion(HRGN region, int x, int y) {
    Unbuilt(__func__);
}
bool RectInRegion(HRGN region, const RECT& area) {
    Unbuilt(__func__);
}
RegionKind GetRgnBox(HRGN region, RECT& box) {
    Unbuilt(__func__);
}
void FillRgn(HDC dc, HRGN region, HBRUSH brush) {
    Unbuilt(__func__);
}
void SelectClipRgn(HDC dc, HRGN region) {
    Unbuilt(__func__);
}
bool GetClipRgn(HDC dc, HRGN region) {
    Unbuilt(__func__);
}
RegionKind GetClipBox(HDC dc, RECT& box) {
    Unbuilt(__func__);
}
void IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    Unbuilt(__func__);
}
void ExcludeClipRect(HDC dc, int left, int top, int right, int bottom) {
    Unbuilt(__func__);
}
void SetPolyFillMode(HDC dc, int mode) {
    Unbuilt(__func__);
}
void BeginPath(HDC dc) {
    Unbuilt(__func__);
}
void EndPath(HDC dc) {
    Unbuilt(__func__);
}
void CloseFigure(HDC dc) {
    Unbuilt(__func__);
}
void PolyBezierTo(HDC dc, const std::vector<POINT>& points) {
    Unbuilt(__func__);
}
void FillPath(HDC dc) {
    Unbuilt(__func__);
}
void StrokePath(HDC dc) {
    Unbuilt(__func__);
}
void StrokeAndFillPath(HDC dc) {
    Unbuilt(__func__);
}
void SelectClipPath(HDC dc, RegionMix how) {
    Unbuilt(__func__);
}
POINT SetViewportOrg(HDC dc, POINT origin) {
    Unbuilt(__func__);
}
POINT GetViewportOrg(HDC dc) {
    Unbuilt(__func__);
}
void SetWorldTransform(HDC dc, const XFORM& transform) {
    Unbuilt(__func__);
}
HBITMAP CreateCompatibleBitmap(HDC like, int width, int height) {
    Unbuilt(__func__);
}
HBITMAP CreateDIBSection(int width, int height, int bits) {
    Unbuilt(__func__);
}
HBITMAP CreateBitmap(const QImage& picture) {
    Unbuilt(__func__);
}
SIZE GetBitmapSize(HBITMAP bitmap) {
    Unbuilt(__func__);
}
std::vector<std::byte> GetDIBits(HBITMAP bitmap, int bits) {
    Unbuilt(__func__);
}
void SetDIBits(HBITMAP bitmap, const std::byte* rows, int bits) {
    Unbuilt(__func__);
}
void BitBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, DWORD operation) {
    Unbuilt(__func__);
}
void StretchBlt(HDC to, const RECT& area, HDC from, const RECT& fromArea, DWORD operation) {
    Unbuilt(__func__);
}
void StretchDIBits(HDC to, const RECT& area, const std::byte* rows, SIZE size, int bits,
                   const RECT& fromArea) {
    Unbuilt(__func__);
}
HDC BeginRecord(int width, int height) {
    Unbuilt(__func__);
}
HRECORD EndRecord(HDC recorder) {
    Unbuilt(__func__);
}
void PlayRecord(HDC dc, HRECORD record, const RECT& area) {
    Unbuilt(__func__);
}
void DeleteObject(HRECORD record) {
    Unbuilt(__func__);
}

} // namespace plat
