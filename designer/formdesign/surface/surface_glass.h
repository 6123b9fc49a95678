// Lies over the real form: takes the mouse, and draws dots, handles and outlines.
#pragma once

#include "designer/formdesign/surface/surface_map.h"

#include <QPainter>
#include <QWidget>
#include <functional>

class CDesignView;
class OzrClassDescriptor;
struct COzrClipInfo;

class SurfaceGlass : public QWidget {
public:
    explicit SurfaceGlass(CDesignView& view);

    bool IsTracking() const { return gesture_.has_value(); }
    bool IsPasting() const { return gesture_ && gesture_->isPaste; }
    void FinishGesture();
    void CancelGesture();
    void DropGesture(); // its objects have changed under it

    // The outlines follow the mouse until a click puts them into the selected container.
    void BeginPaste(const std::vector<COzrClipInfo>& records);

    // In the status bar, until the user does something else, wherever that is.
    void Advise(const QString& text);

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    struct Gesture {
        CHandleTracker tracker;
        QPoint origin; // of the numbers in the status bar
        std::function<void(const CHandleTracker&)> finish;
        std::function<void()> cancel = {};
        bool isPaste = false; // the mouse is free to click elsewhere
    };

    QPoint InRoot(const QMouseEvent& event) const;
    void PressLeft(const SurfaceItem& item, const QMouseEvent& event);
    void PressSelected(const SurfaceItem& item, const QMouseEvent& event);
    void PressRight(const SurfaceItem& item, const QMouseEvent& event);
    const SurfaceItem* ContainerFor(const OzrClassDescriptor& drawn, QPoint point) const; // null for none
    void BeginDrawing(const OzrClassDescriptor& armed, QPoint point);
    void BeginDrag(const SurfaceItems& items, Handle handle, QPoint point);
    void BeginBand(const SurfaceItem& container, QPoint point);
    void AdviseOnNew(const OzrClassDescriptor& drawn);
    void Follow(QPoint point);
    void RepaintOutlines();
    Qt::CursorShape CursorAt(QPoint point) const;

    void PaintEdges(QPainter& painter, const QRect& area) const;
    void PaintDots(QPainter& painter, const QRect& area) const;
    void PaintHandles(QPainter& painter, const QRect& area) const;
    void PaintOutlines(QPainter& painter) const;

    CDesignView& view_;
    std::optional<Gesture> gesture_;
    QString advice_;                              // in the status bar
    std::optional<quint64> lastClick_;            // the time of the one that selected an object
    Qt::KeyboardModifiers releaseModifiers_ = {}; // as the last button came up
};
