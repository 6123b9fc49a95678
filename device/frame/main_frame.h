// The program's window: the menu and the status bar around the view in which forms live.
#pragma once

#include "device/frame/activity_indicator.h"
#include "device/frame/fingers.h"
#include "platform/ui/window/window.h"

#include <QAction>
#include <QMainWindow>
#include <array>
#include <optional>

class DeviceTexts;
class SmallScreen;

namespace Bar {
enum : int { Command = 1, Status = 2, All = 15 };
}

namespace FrameState { // as scripts know them
enum : int { Restored = 0, Minimized = 1, Maximized = 2, Front = 8, Back = 16 };
}

// What the user does with the frame.
class IFrameListener {
public:
    enum class Command { Login, Open, Exit, CacheSetup, About };

    virtual ~IFrameListener() = default;
    virtual void OnCommand(Command command) = 0; // Exit also for the close box
    virtual void OnFrameState(int state) = 0;
    virtual bool IsBusy() = 0; // the menu is grey then
};

class MainFrame : public QMainWindow {
public:
    MainFrame(const DeviceTexts& texts, IFrameListener& listener);
    ~MainFrame() override;

    plat::HWND View() const { return view_; }
    bool FillsScreen() const { return smallScreen_ != nullptr; } // any thread
    plat::RECT PlaceOnScreen() const;                            // in pixels
    int BarsHeight() const;
    double Resolution() const; // pixels for a unit of a form that has one at 96 dots per inch

    // What is to stand beside the frame waits for this.
    bool IsPlaced() const { return isPlaced_; }
    std::function<void()> onPlaced;

    void BringForward();
    void SetTitle(const QString& title); // empty: the program's own
    void ShowBars(int bars);
    void AllowMinimizing(bool isAllowed);
    void SetSideways(bool isSideways); // the view's width and height swap
    // From now on turning does not swap, but chooses between these.
    void FixViewSizes(plat::SIZE straight, plat::SIZE sideways) { fixedSizes_ = {straight, sideways}; }

    void SetActivity(unsigned activity);
    void SetIndicatorSigns(unsigned signs);

private:
    void AddMenus(const DeviceTexts& texts);
    void FollowBusy();
    QSize ScaledSize(plat::SIZE units) const;
    QSize FrameFor(QSize view) const;
    QSize Room() const;
    void ResizeView(QSize size); // as far as the desktop has room
    void TellStateSoon();
    void TellState();
    void SetPlaced();

    void showEvent(QShowEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;

    IFrameListener& listener_;
    plat::HWND view_;
    std::unique_ptr<SmallScreen> smallScreen_;
    Fingers fingers_;
    ActivityIndicator *inBar_, *overView_;
    QList<QAction*> commands_;
    QTimer busyWatch_; // while a menu is open
    bool isSideways_ = false, isStateDue_ = false, isPlaced_ = false;
    std::optional<std::array<plat::SIZE, 2>> fixedSizes_;
    QSize wantedView_, fitted_; // the view that was asked for, and the frame that had room
    std::optional<std::pair<int, QSize>> toldState_;
};
