#pragma once

#include <QFrame>
#include <QTimer>

class CPinDockBar;
class PaneCaption;
class QMainWindow;

// The frame in which a pinned pane slides out over the middle of the window.
class CDrawFrame : public QFrame {
    Q_OBJECT

public:
    CDrawFrame(QMainWindow& window, CPinDockBar& pane, Qt::DockWidgetArea side);

    PaneCaption& Caption() const { return *caption_; }
    bool IsOut() const { return isOut_; }

    void SlideOut(bool isAnimated);
    void SlideIn(bool isAnimated);
    void HoldUntilInput(); // until the user types, or clicks elsewhere

    // By that, the focus, a menu, a drag of its edge, or the pointer in it or near it.
    bool IsHeldOut() const;

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    bool IsAtSide() const { return side_ == Qt::LeftDockWidgetArea || side_ == Qt::RightDockWidgetArea; }
    QRect Room() const;
    int FullDepth() const;
    void Place();
    void Step();

    QMainWindow& window_;
    CPinDockBar& pane_;
    Qt::DockWidgetArea side_;
    PaneCaption* caption_;
    QWidget* sheet_; // keeps its full size while the frame grows, so nothing is laid out again
    QTimer animation_;
    int depth_ = 0;
    bool isOut_ = false;
    bool isHeldUntilInput_ = false;
    bool isResizing_ = false;
};
