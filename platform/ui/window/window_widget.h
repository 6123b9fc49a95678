// The one widget of a top-level window: shows the surface and takes Qt's events.
#pragma once

#include "platform/ui/window/host.h"
#include "platform/ui/window/input_queue.h"
#include "platform/ui/window/surface.h"

#include <QPointer>
#include <QWidget>

class QMouseEvent;
class QWheelEvent;

namespace plat {

struct Window;

class WindowWidget : public QWidget {
    // Else Qt 6.11, which asks for its accessible interface before it is built, keeps that of a mere QWidget.
    Q_OBJECT

public:
    static void CreateFor(Window& top);
    WindowWidget(Window& top, QWidget* parent, Qt::WindowFlags flags, bool isEmbedded);
    ~WindowWidget() override;

    HWND Top() const { return top_; }
    bool IsEmbedded() const { return isEmbedded_; }
    const std::shared_ptr<Surface>& Picture() const { return surface_; }
    InputQueue& Queue() { return queue_; }

    void LetGo();     // the window dies; its widget hands on keys until the next one has the keyboard
    void CloseList(); // hides it and tells it
    bool LeadsTyping(const QMouseEvent& press); // to a field
    InputQueue& QueueOfKeys();

    std::vector<HWND> OwnedWindows() const;

    // The widget of a dead window stays as long as somebody works with it: a handler can run a nested loop.
    class InUse {
    public:
        explicit InUse(WindowWidget& widget) : widget_(&widget) { ++widget.uses_; }
        ~InUse() {
            if (widget_ && --widget_->uses_ == 0 && !widget_->top_) widget_->deleteLater();
        }
        InUse(const InUse&) = delete;
        InUse& operator=(const InUse&) = delete;

    private:
        const QPointer<WindowWidget> widget_;
    };
    void Show(bool on);

    // Between window units and Qt's.
    double Ratio() const;
    QPoint PlaceOnScreen() const; // of the surface
    void FollowWindow();          // the window was moved or sized
    void FitSurface();

    void SchedulePaint();
    bool IsPaintPending() const { return isPaintPending_; }
    void PaintNow(); // for who holds the gate
    bool IsPainting() const { return isPainting_; }

    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

    PaintGate gate;              // empty: the owner's, else always open
    InputGuard* guard = nullptr; // null: the owner's
    HWND lastFocus;              // had the focus when the keyboard went
    HWND nextFocus;              // has been given it since, and goes first

protected:
    bool event(QEvent* event) override;

private:
    void CopySurface(const QRegion& area);
    QRect PlaceFor(const Window& window) const;
    void FollowWidget();
    Input ReadMouse(const QMouseEvent& event) const;
    void TakeMouse(const QMouseEvent& event);
    bool HandsToOwner(const QMouseEvent& event);
    void TakeWheel(QWheelEvent& event);
    void Paint();
    bool HandleWindowEvent(QEvent& event);
    std::vector<WindowWidget*> OwnedWidgets() const;
    void EndHandOver();
    void Leave();
    void Hide();

    HWND top_;
    const bool isEmbedded_;
    const WindowUnit unit_;
    std::shared_ptr<Surface> surface_;
    InputQueue queue_;
    QPointer<WindowWidget> heir_;              // of the keys, when the window is dead
    std::unique_ptr<QMouseEvent> pressBeside_; // this open list
    bool isHandingOver_ = false;
    int uses_ = 0;
    int wheelRest_ = 0; // less than a step
    bool isPaintPending_ = false;
    bool isPainting_ = false;
};

WindowWidget* HostOf(HWND anyWindowInside); // null: none

// The same event, as if the other widget had got it.
std::unique_ptr<QMouseEvent> EventFor(const QWidget& other, const QMouseEvent& event);

// What the gate of a top-level window gave. Nested loops let go of all passes and take them back.
class GatePass {
public:
    explicit GatePass(HWND topLevel);
    ~GatePass();
    GatePass(const GatePass&) = delete;
    GatePass& operator=(const GatePass&) = delete;
    explicit operator bool() const { return token_ != nullptr; }

private:
    friend class GatesOpen;
    HWND top_;
    std::shared_ptr<void> token_;
};

// As long as it lives, this thread holds no gate.
class GatesOpen {
public:
    GatesOpen();
    ~GatesOpen();
    GatesOpen(const GatesOpen&) = delete;
    GatesOpen& operator=(const GatesOpen&) = delete;

private:
    std::vector<GatePass*> passes_;
};

// A dialog or menu is open that this widget does not belong to.
bool IsBlockedByModal(const QWidget& widget);

} // namespace plat
