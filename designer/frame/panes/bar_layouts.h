// The two arrangements of panes and bars, for editing and for test runs, and the maximised editing area.
#pragma once

#include "designer/base/panes.h"

#include <QByteArray>
#include <QList>
#include <QSize>
#include <array>
#include <vector>

class PaneSet;
class ProfileWriter;
class QDockWidget;
class QMainWindow;

class BarLayouts {
public:
    BarLayouts(QMainWindow& window, PaneSet& panes) : window_(window), panes_(panes) {}

    void Load(); // once all rooms have brought their panes and bars
    void Store(ProfileWriter& writer);

    void ResetBarLayout();
    BarLayout CurrentLayout() const { return current_; }
    void SwitchTo(BarLayout layout);

    bool IsEditorMaximized() const { return isEditorMaximized_; }
    void SetEditorMaximized(bool isMaximized);

private:
    struct Pin {
        bool isPinned = false;
        int sizeDraw = -1;
        QSize dockedSize;
    };
    struct Arrangement {
        QByteArray state; // empty: the default
        std::vector<Pin> pins;
    };

    Arrangement& Current() { return arrangements_[static_cast<size_t>(current_)]; }
    int CountBars() const;
    void SaveBarLayout();
    void LoadBarLayout();
    void ArrangeBars();
    void ArrangePanes();
    void ShareOnePlace(const QList<QDockWidget*>& docks, QList<int>& heights);

    QMainWindow& window_;
    PaneSet& panes_;
    std::array<Arrangement, 2> arrangements_;
    BarLayout current_ = BarLayout::Editing;
    bool isEditorMaximized_ = false;
};
