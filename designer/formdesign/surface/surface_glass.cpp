#include "designer/formdesign/surface/surface_glass.h"

#include "designer/base/files/encodings.h"
#include "designer/base/services.h"
#include "designer/base/status_bar.h"
#include "designer/base/texts/texts.h"
#include "designer/formdesign/design_objects.h"
#include "designer/formdesign/panes/obj_palette_tab.h"
#include "designer/formdesign/surface/design_view.h"
#include "designer/project/scripts/pj_design.h"

#include <QApplication>
#include <QPainter>

namespace {

const QColor handleColor(0, 0, 192);

bool Takes(const OzrClassDescriptor& container, const OzrClassDescriptor& child) {
    if (container.Kind() != ClassKind::Container) return false;
    return container.item ? child.IsDerivedFrom(container.item->Key()) : !child.Flags().itemOnly;
}

bool AddsToSelection(const QMouseEvent& event) {
    return event.modifiers() & (Qt::ShiftModifier | Qt::ControlModifier);
}

} // namespace

SurfaceGlass::SurfaceGlass(CDesignView& view) : QWidget(view.viewport()), view_(view) {
    setObjectName("design.glass");
    setMouseTracking(true);
    setContextMenuPolicy(Qt::PreventContextMenu); // the right button also cancels
}

QPoint SurfaceGlass::InRoot(const QMouseEvent& event) const {
    return QPoint(qFloor(event.position().x()), qFloor(event.position().y())) + view_.ScrollPlace();
}

// Presses

void SurfaceGlass::mousePressEvent(QMouseEvent* event) {
    if (gesture_) return event->button() == Qt::RightButton ? CancelGesture() : void();
    view_.setFocus(Qt::MouseFocusReason);
    const SurfaceItem* hit = view_.Map().GetObjectAtPoint(InRoot(*event));
    const OzrClassDescriptor* armed = view_.Palette().GetArmedClass();
    if (!hit && armed) Advise(Tr("design.beginInside", FromNarrow(armed->Name())));
    if (!hit) return;
    const SurfaceItem item = *hit; // selecting makes a new map
    // While its menu is open, the file can be closed; and "Paste" begins a gesture without a button.
    if (event->button() == Qt::RightButton) return PressRight(item, *event);
    if (event->button() == Qt::LeftButton) PressLeft(item, *event);
    // What the press has ended, such as an edit, can outlast it, and then nothing is held any more.
    if (gesture_ && !QGuiApplication::mouseButtons().testFlag(Qt::LeftButton)) DropGesture();
}

void SurfaceGlass::PressLeft(const SurfaceItem& item, const QMouseEvent& event) {
    const QPoint point = InRoot(event);
    if (const OzrClassDescriptor* armed = view_.Palette().GetArmedClass()) return BeginDrawing(*armed, point);
    if (!AddsToSelection(event)) view_.TurnToTabAt(item.path, point);
    if (item.isSelected) return PressSelected(item, event);
    EditedScript& script = view_.Script();
    if (AddsToSelection(event)) {
        const OzrObject* first = script.Selection().First();
        if (first && item.IsChildOf(GetNamePath(*first->Parent())))
            script.Selection().Add(*script.FindObject(item.path));
        return;
    }
    SelectPaths(script, {&item.path, 1});
    lastClick_ = event.timestamp();
    if (item.canMove && !view_.Design().IsLocked())
        BeginDrag({item}, Handle::Body, point);
    else
        BeginBand(item, point);
}

void SurfaceGlass::PressSelected(const SurfaceItem& item, const QMouseEvent& event) {
    EditedScript& script = view_.Script();
    if (AddsToSelection(event)) return script.Selection().Remove(*script.FindObject(item.path));
    const QPoint point = InRoot(event);
    const Handle handle = item.HitTest(point);
    const bool isLocked = view_.Design().IsLocked();
    if (const SurfaceItems all = view_.Map().Selected(); all.size() > 1 && handle == Handle::Body) {
        const auto selectAlone = [&script, path = item.path] { SelectPaths(script, {&path, 1}); };
        if (!item.canMove) return selectAlone();
        if (isLocked) return;
        BeginDrag(all, handle, point);
        gesture_->cancel = selectAlone;
        return;
    }
    const auto before = std::exchange(lastClick_, event.timestamp());
    if (before && event.timestamp() - *before < quint64(QApplication::doubleClickInterval() / 2)) {
        lastClick_.reset();
        script.ShowObjectSource();
    } else if (!isLocked && item.Allows(handle)) {
        BeginDrag({item}, handle, point);
    } else {
        BeginBand(item, point);
    }
}

void SurfaceGlass::PressRight(const SurfaceItem& item, const QMouseEvent& event) {
    if (!item.isSelected) SelectPaths(view_.Script(), {&item.path, 1});
    view_.ShowMenu(event.globalPosition().toPoint());
}

// Gestures

void SurfaceGlass::BeginDrag(const SurfaceItems& items, Handle handle, QPoint point) {
    std::vector<QRect> rects;
    for (const SurfaceItem& item : items) rects.push_back(item.rect);
    SnapGrid grid = view_.Grid();
    if (items[0].path.size() == 1) grid.origin = items[0].rect.topLeft(); // its size counts from its frame
    const auto finish = [this, items](const CHandleTracker& tracker) {
        view_.Script().SetProperties(ChangesForRects(items, tracker.Outlines()));
    };
    gesture_ = {{std::move(rects), handle, point, grid}, items[0].ParentOrigin(), finish};
}

void SurfaceGlass::BeginBand(const SurfaceItem& container, QPoint point) {
    const auto finish = [this, path = container.path](const CHandleTracker& band) {
        const std::vector<NamePath> caught = view_.Map().ChildrenOf(path, band.Rect());
        if (band.HasMoved() && !caught.empty()) SelectPaths(view_.Script(), caught);
    };
    gesture_ = {CHandleTracker::Band(point, {}, true), container.clientOrigin, finish};
}

const SurfaceItem* SurfaceGlass::ContainerFor(const OzrClassDescriptor& drawn, QPoint point) const {
    for (const SurfaceItem* item : view_.Map().GetObjectsAtPoint(point))
        if (const OzrObject* object = view_.Script().FindObject(item->path);
            object && Takes(object->Class(), drawn))
            return item;
    return nullptr;
}

void SurfaceGlass::BeginDrawing(const OzrClassDescriptor& armed, QPoint point) {
    const SurfaceItem* found = ContainerFor(armed, point);
    if (!found) return Advise(Tr("design.noPlaceFor", FromNarrow(armed.Name())));
    const auto finish = [this, container = *found](const CHandleTracker& band) {
        const ClassModel model = view_.Palette().Model(); // it owns the class
        const OzrClassDescriptor* drawn = view_.Palette().GetArmedClass();
        if (!drawn) return;
        if (!band.HasMoved()) return Advise(Tr("design.dragToDraw", FromNarrow(drawn->Name())));
        const ClassInfo info = model->InfoOf(*drawn);
        const QRect rect = band.Rect().translated(-container.clientOrigin);
        const bool hasSize = !info.ignoresSize && !(releaseModifiers_ & Qt::ControlModifier);
        const ObjectRect place{rect.left(), rect.top(), hasSize ? rect.right() : -1,
                               hasSize ? rect.bottom() : -1};
        const bool withItem = info.createsChildren && !(releaseModifiers_ & Qt::ShiftModifier);
        if (!view_.Script().InsertNewObject(*drawn, container.path, place, 1, withItem)) return;
        view_.Palette().ResetToSelectionMode();
        AdviseOnNew(*drawn);
    };
    gesture_ = {CHandleTracker::Band(point, view_.Grid(), false), found->clientOrigin, finish};
}

// What still shows nothing, or only a rectangle. The new object is the selected one.
void SurfaceGlass::AdviseOnNew(const OzrClassDescriptor& drawn) {
    if (IsDeclaredAsArray(drawn)) return Advise(Tr("design.setLength", FromNarrow(drawn.Name())));
    OzrObject* added = view_.Script().Selection().First();
    if (!added || !drawn.item) return;
    const std::vector<OzrObject*> items = view_.Script().GetTreeChildren(*added);
    const QString name = FromNarrow(added->Name());
    if (items.empty()) return Advise(Tr("design.isEmpty", name, FromNarrow(drawn.item->Name())));
    const QString item = FromNarrow(items[0]->Name());
    if (IsDeclaredAsArray(items[0]->Class())) return Advise(Tr("design.setItemLength", name, item));
    if (items[0]->Class().item) Advise(Tr("design.fillItem", name, item));
}

void SurfaceGlass::BeginPaste(const std::vector<COzrClipInfo>& records) {
    static constexpr int farthest = 1 << 20; // anybody may have written the records
    const auto sane = [](int number) { return std::clamp(number, -farthest, farthest); };
    const SurfaceItems containers = view_.Map().Selected();
    if (containers.empty()) return;
    const QPoint origin = containers[0].clientOrigin;
    std::vector<QRect> rects;
    QRect copied;
    for (const COzrClipInfo& each : records)
        if (each.display)
            copied |= rects.emplace_back(origin + QPoint(sane(each.x), sane(each.y)),
                                         QSize(sane(each.width), sane(each.height)));
    if (rects.empty()) return Advise(view_.WhyNotPasted(records));
    const auto finish = [this, records, copied](const CHandleTracker& tracker) {
        const QPoint offset = tracker.Rect().topLeft() - copied.topLeft();
        view_.Script().Paste(records, offset.x(), offset.y());
    };
    view_.setFocus();
    gesture_ = {{std::move(rects), Handle::Body, copied.center(), view_.Grid()}, origin, finish};
    gesture_->isPaste = true;
    if (const QPoint mouse = mapFromGlobal(QCursor::pos()); rect().contains(mouse))
        Follow(mouse + view_.ScrollPlace());
    update();
    Advise(Tr("design.placePaste"));
}

void SurfaceGlass::Advise(const QString& text) {
    if (std::exchange(advice_, text) != text || !text.isEmpty())
        view_.GetServices().status.SetStatusText(text);
    text.isEmpty() ? qApp->removeEventFilter(this) : qApp->installEventFilter(this);
}

bool SurfaceGlass::eventFilter(QObject*, QEvent* event) {
    const bool isNext = event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress;
    if (isNext && !gesture_) Advise({});
    return false;
}

void SurfaceGlass::Follow(QPoint point) {
    RepaintOutlines();
    gesture_->tracker.Follow(point);
    if (!gesture_->tracker.HasMoved()) return;
    lastClick_.reset();
    RepaintOutlines();
    view_.GetServices().status.SetStatusRect(gesture_->tracker.Rect().translated(-gesture_->origin));
}

void SurfaceGlass::mouseMoveEvent(QMouseEvent* event) {
    if (gesture_)
        Follow(InRoot(*event));
    else
        setCursor(CursorAt(InRoot(*event)));
}

void SurfaceGlass::mouseReleaseEvent(QMouseEvent* event) {
    if (!gesture_ || event->button() != Qt::LeftButton) return;
    releaseModifiers_ = event->modifiers();
    Follow(InRoot(*event));
    FinishGesture();
    setCursor(CursorAt(InRoot(*event)));
}

void SurfaceGlass::FinishGesture() {
    const Gesture gesture = *gesture_;
    DropGesture();
    gesture.finish(gesture.tracker);
}

void SurfaceGlass::CancelGesture() {
    const std::function<void()> cancel = gesture_->cancel;
    DropGesture();
    if (cancel) cancel();
}

void SurfaceGlass::DropGesture() {
    if (!gesture_) return;
    RepaintOutlines();
    gesture_.reset();
    Advise({});
    view_.UpdateSelectionStatus();
}

Qt::CursorShape SurfaceGlass::CursorAt(QPoint point) const {
    const SurfaceItem* item = view_.Map().GetObjectAtPoint(point);
    if (!item || view_.Design().IsLocked()) return Qt::ArrowCursor;
    if (const OzrClassDescriptor* armed = view_.Palette().GetArmedClass())
        return ContainerFor(*armed, point) ? Qt::CrossCursor : Qt::ForbiddenCursor;
    const Handle handle = item->HitTest(point);
    const bool isOffered = item->isSelected && item->Allows(handle) &&
                           (handle == Handle::Body || view_.Map().Selected().size() < 2);
    return isOffered ? CursorOf(handle) : Qt::ArrowCursor;
}

// Painting

void SurfaceGlass::RepaintOutlines() {
    update(gesture_->tracker.Rect().translated(-view_.ScrollPlace()) + (QMargins() + 2));
}

void SurfaceGlass::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    painter.translate(-view_.ScrollPlace());
    const QRect area = event->rect().translated(view_.ScrollPlace());
    PaintEdges(painter, area);
    if (!view_.Grid().step.isEmpty()) PaintDots(painter, area);
    if (!view_.IsEditingInPlace()) PaintHandles(painter, area);
    if (gesture_) PaintOutlines(painter);
}

// Else a white form, or an empty group of boxes, could not be seen.
void SurfaceGlass::PaintEdges(QPainter& painter, const QRect& area) const {
    for (const SurfaceItem& item : view_.Map().Items()) {
        if (item.path.size() == 1) {
            painter.setPen(QPen(Qt::gray, 0));
            painter.drawRect(item.rect.adjusted(-1, -1, 0, 0));
        } else if (item.isFaceless && item.shown.intersects(area)) {
            painter.setPen(QPen(Qt::darkGray, 0, Qt::DotLine));
            painter.drawRect(item.shown.adjusted(0, 0, -1, -1));
        }
    }
}

void SurfaceGlass::PaintDots(QPainter& painter, const QRect& area) const {
    const SnapGrid grid = view_.Grid();
    const QRegion dotted = view_.Map().DottedArea() & area;
    const QRect bounds = dotted.boundingRect();
    const QPoint first = grid.Snapped(bounds.topLeft());
    QPolygon dots;
    for (int y = first.y(); y <= bounds.bottom(); y += grid.step.height())
        for (int x = first.x(); x <= bounds.right(); x += grid.step.width()) dots << QPoint(x, y);
    painter.setClipRegion(dotted);
    painter.setPen(QPen(view_.Map().DotColor(), 0));
    painter.drawPoints(dots);
    painter.setClipping(false);
}

void SurfaceGlass::PaintHandles(QPainter& painter, const QRect& area) const {
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::white);
    painter.setBrush(handleColor);
    for (const SurfaceItem& item : view_.Map().Selected())
        for (const auto& [handle, rect] : HandlesOf(item.rect, item.handles))
            if (rect.intersects(area)) painter.drawEllipse(QRectF(rect) - (QMarginsF() + 0.5));
    painter.setRenderHint(QPainter::Antialiasing, false);
}

// White below the dashes, so that they show on any colour.
void SurfaceGlass::PaintOutlines(QPainter& painter) const {
    painter.setBrush(Qt::NoBrush);
    const QRect seen = rect().translated(view_.ScrollPlace()) + (QMargins() + 2);
    for (const QPen& pen : {QPen(Qt::white, 0), QPen(handleColor, 0, Qt::DashLine)}) {
        painter.setPen(pen);
        for (const QRect& outline : gesture_->tracker.Outlines())
            if (outline.intersects(seen) && outline.size() != QSize(1, 1))
                painter.drawRect((outline & seen).adjusted(0, 0, -1, -1));
    }
}
