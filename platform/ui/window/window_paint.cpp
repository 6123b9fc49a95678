// Invalid areas, the paint pass, and the way of a drawing context to its window.
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/drawing/drawing_objects.h"
#include "platform/ui/window/dispatcher.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <utility>

namespace plat {

namespace {

QRegion ClientRegion(const Window& window) {
    return QRegion(0, 0, window.client.Width(), window.client.Height());
}

void Invalidate(Window& window, const QRegion& area, bool erase) {
    const QRegion inside = area & ClientRegion(window);
    if (inside.isEmpty() || !IsShown(window)) return;
    // Adding to a region takes as long as it has parts.
    constexpr int mostParts = 32;
    window.update += inside;
    if (window.update.rectCount() > mostParts) window.update = window.update.boundingRect();
    window.erases |= erase;
    if (WindowWidget* host = TopOf(window).host) host->SchedulePaint();
}

QColor SystemColor(int index) {
    return ToQColor(GetSysColor(index));
}

// One pixel on each side; returns the inside.
QRect PaintRing(QPainter& painter, const QRect& box, int upperLeft, int lowerRight) {
    const QColor first = SystemColor(upperLeft), second = SystemColor(lowerRight);
    painter.fillRect(QRect(box.left(), box.top(), box.width() - 1, 1), first);
    painter.fillRect(QRect(box.left(), box.top(), 1, box.height() - 1), first);
    painter.fillRect(QRect(box.left(), box.bottom(), box.width(), 1), second);
    painter.fillRect(QRect(box.right(), box.top(), 1, box.height()), second);
    return box.adjusted(1, 1, -1, -1);
}

// Of a window inside another one; the desktop paints those of the others. Returns what lies below it.
QRect PaintCaption(QPainter& painter, const Window& window, QRect box) {
    constexpr int indent = 4;
    box = PaintRing(painter, box, COLOR_3DLIGHT, COLOR_3DDKSHADOW);
    box = PaintRing(painter, box, COLOR_BTNHIGHLIGHT, COLOR_BTNSHADOW);
    for (int ring = 2; ring < GetSystemMetrics(SM_CXDLGFRAME); ring++)
        box = PaintRing(painter, box, COLOR_BTNFACE, COLOR_BTNFACE);
    const QRect bar(box.topLeft(), QSize(box.width(), GetSystemMetrics(SM_CYCAPTION)));
    painter.fillRect(bar, SystemColor(COLOR_HIGHLIGHT));
    QFont font;
    font.setPixelSize(bar.height() * 2 / 3);
    font.setBold(true);
    painter.setFont(font);
    painter.setPen(SystemColor(COLOR_HIGHLIGHTTEXT));
    painter.drawText(bar.adjusted(indent, 0, -indent, 0), Qt::AlignVCenter | Qt::TextSingleLine,
                     QString::fromStdU16String(window.text));
    return box.adjusted(0, bar.height(), 0, 0);
}

void PaintEdges(const Window& window, Surface& surface, const QRegion& clip) {
    static const uint64_t user = Surface::NewUser();
    bool isNew = false;
    QPainter& painter = surface.PainterFor(user, isNew);
    painter.resetTransform();
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    painter.setClipRegion(clip);
    QRect box(CornerOnSurface(window), QSize(window.place.Width(), window.place.Height()));
    if ((window.style & WS_CAPTION) == WS_BORDER)
        box = PaintRing(painter, box, COLOR_WINDOWFRAME, COLOR_WINDOWFRAME);
    if (window.parent && (window.style & WS_CAPTION) == WS_CAPTION) box = PaintCaption(painter, window, box);
    if (window.exStyle & WS_EX_STATICEDGE) box = PaintRing(painter, box, COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT);
    if (window.exStyle & WS_EX_CLIENTEDGE) {
        box = PaintRing(painter, box, COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT);
        PaintRing(painter, box, COLOR_3DDKSHADOW, COLOR_3DLIGHT);
    }
    surface.Changed(clip.boundingRect());
}

void PaintFrame(Window& window) {
    window.isFrameOld = false;
    DrawArea area = AreaOfWindow(window.handle, DrawPart::Whole);
    area.clip -= ToQRect(window.client).translated(CornerOnSurface(window));
    if (!area.surface || area.clip.isEmpty()) return;
    PaintEdges(window, *area.surface, area.clip);
    if (!(window.style & (WS_HSCROLL | WS_VSCROLL))) return;
    const HDC dc = OpenWindowDc(area);
    PaintScrollBars(window.handle, dc);
    DeleteDC(dc);
}

void PaintContent(Window& window) {
    const QRegion visible = VisibleArea(window, true, true).translated(-ClientOnSurface(window));
    window.painting = std::exchange(window.update, QRegion()) & visible;
    if (!window.painting.isEmpty()) SendMessage(window.handle, WM_PAINT);
    window.painting = QRegion();
    if (window.update.isEmpty()) window.erases = false;
}

void ShiftPixels(Surface& surface, const QRegion& to, int dx, int dy) {
    static const uint64_t user = Surface::NewUser();
    const QRect box = to.boundingRect();
    const double ratio = surface.Image().devicePixelRatio();
    const QRectF from(QPointF(box.translated(-dx, -dy).topLeft()) * ratio, QSizeF(box.size()) * ratio);
    const QImage old = surface.Image().copy(from.toRect());
    bool isNew = false;
    QPainter& painter = surface.PainterFor(user, isNew);
    painter.resetTransform();
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.setClipRegion(to);
    painter.drawImage(box.topLeft(), old);
    surface.Changed(box);
}

} // namespace

void InvalidateTree(Window& window, const QRegion& clientArea, bool erase) {
    Invalidate(window, clientArea, erase);
    for (Window* child : window.children) {
        const QRegion covered = clientArea.translated(-child->place.left, -child->place.top);
        if (!child->Has(WS_VISIBLE) ||
            !covered.intersects(QRect(0, 0, child->place.Width(), child->place.Height()))) {
            continue;
        }
        child->isFrameOld = true;
        InvalidateTree(*child, covered.translated(-child->client.left, -child->client.top), erase);
    }
}

void InvalidateAll(Window& window) {
    window.isFrameOld = true;
    InvalidateTree(window, ClientRegion(window), true);
}

void InvalidateUnder(Window& window, const RECT& place) {
    InvalidateTree(window, ToQRect(place), true);
}

bool HasOldParts(const Window& window) {
    if (!window.Has(WS_VISIBLE) || !window.redraws) return false;
    if (window.isFrameOld || !window.update.isEmpty()) return true;
    for (const Window* child : window.children) {
        if (HasOldParts(*child)) return true;
    }
    return false;
}

void PaintTree(Window& window) {
    const HWND handle = window.handle;
    if (!window.Has(WS_VISIBLE) || !window.redraws) return;
    if (window.isFrameOld) PaintFrame(window);
    if (!window.update.isEmpty()) PaintContent(window);
    // A handler can destroy windows, this one too.
    const std::vector<HWND> children = Children(handle);
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (const WindowPtr found = FindWindow(*child)) PaintTree(*found);
    }
}

void InvalidateRect(HWND window, const RECT* area, bool erase) {
    if (!IsUiThread()) {
        const RECT copy = area ? *area : RECT{};
        Dispatcher::Post([=, isAll = !area] { InvalidateRect(window, isAll ? nullptr : &copy, erase); });
        return;
    }
    const WindowPtr found = FindWindow(window);
    if (found) Invalidate(*found, area ? QRegion(ToQRect(*area)) : ClientRegion(*found), erase);
}

void UpdateWindow(HWND window) {
    const WindowPtr found = FindWindow(window);
    if (!found || !IsShown(*found) || !HasOldParts(*found)) return;
    const GatePass pass(TopOf(*found).handle); // closed: the paint comes later
    if (pass) PaintTree(*found);
}

void RedrawWindow(HWND window, UINT flags) {
    const WindowPtr found = FindWindow(window);
    if (!found) return;
    if (flags & RDW_FRAME) found->isFrameOld = true;
    if (flags & RDW_INVALIDATE) {
        const QRegion wanted = ClientRegion(*found);
        if (flags & RDW_ALLCHILDREN) {
            InvalidateTree(*found, wanted, (flags & RDW_ERASE) != 0);
        } else {
            Invalidate(*found, wanted, (flags & RDW_ERASE) != 0);
        }
    }
    if (flags & RDW_UPDATENOW) UpdateWindow(window);
}

// Moves the pixels that show before and after; what cannot come from pixels is painted.
void ScrollWindow(HWND window, int dx, int dy, bool moveChildren, bool invalidate, bool erase) {
    const WindowPtr found = FindWindow(window);
    if (!found || (!dx && !dy)) return;
    const QPoint origin = ClientOnSurface(*found);
    const QRegion before = VisibleArea(*found, true, !moveChildren);
    found->update.translate(dx, dy);
    if (moveChildren) {
        for (HWND child : Children(window)) {
            const WindowPtr moved = FindWindow(child);
            if (moved) PlaceWindow(*moved, moved->place.MovedBy(dx, dy), false);
        }
    }
    const QRegion after = VisibleArea(*found, true, !moveChildren);
    const QRegion kept = before.translated(dx, dy) & after;
    WindowWidget* host = TopOf(*found).host;
    if (!kept.isEmpty() && host) ShiftPixels(*host->Picture(), kept, dx, dy);
    if (invalidate) InvalidateTree(*found, (after - kept).translated(-origin), erase);
}

DrawArea AreaOfWindow(HWND window, DrawPart part) {
    const WindowPtr found = FindWindow(window);
    if (!found || !TopOf(*found).host) return {};
    const bool client = part == DrawPart::Client;
    return {TopOf(*found).host->Picture(), client ? ClientOnSurface(*found) : CornerOnSurface(*found),
            VisibleArea(*found, client, client)};
}

HDC BeginPaint(HWND window, PAINTSTRUCT& paint) {
    paint = {};
    const WindowPtr found = FindWindow(window);
    if (!found) return nullptr;
    const QRegion wanted = found->painting + std::exchange(found->update, QRegion());
    DrawArea area = AreaOfWindow(window, DrawPart::Client);
    area.clip &= wanted.translated(area.origin);
    paint.rcPaint = FromQRect(area.clip.boundingRect().translated(-area.origin));
    paint.hdc = OpenWindowDc(area);
    paint.fErase = std::exchange(found->erases, false) &&
                   !SendMessage(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(paint.hdc));
    return paint.hdc;
}

void EndPaint(HWND, PAINTSTRUCT& paint) {
    if (paint.hdc) DeleteDC(std::exchange(paint.hdc, nullptr));
}

HDC GetDC(HWND window) {
    return OpenWindowDc(AreaOfWindow(window, DrawPart::Client));
}
HDC GetWindowDC(HWND window) {
    return OpenWindowDc(AreaOfWindow(window, DrawPart::Whole));
}

} // namespace plat
