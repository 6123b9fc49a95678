// The seven panes, the tool bars and the four strips of the main window.
#pragma once

#include "designer/base/panes.h"

#include <QObject>
#include <span>
#include <vector>

class CAutoHideBar;
class Commands;
class CPinDockBar;
class QDockWidget;
class QMainWindow;
struct DesignerSettings;

class PaneSet : public QObject {
    Q_OBJECT

public:
    PaneSet(QMainWindow& window, Commands& commands, const DesignerSettings& settings);

    CPinDockBar& Dock(Pane pane) const { return *docks_[static_cast<size_t>(pane)]; }
    std::span<CPinDockBar* const> Docks() const { return docks_; }
    std::span<CAutoHideBar* const> Strips() const { return strips_; }
    const std::vector<QToolBar*>& Bars() const { return bars_; }
    QToolBar& Bar(std::string_view name) const;
    QToolBar& AddBar(std::string_view name, const QString& title);

    CAutoHideBar* GetAutoHideBar(const CPinDockBar& pane) const; // null unless it is pinned
    void MoveToAutoHide(CPinDockBar& pane, bool isPinned);       // a floating pane cannot be pinned
    void ShowBar(CPinDockBar& pane, bool isShown);               // either way it leaves its strip

Q_SIGNALS:
    void FocusLost(); // the pane that had it has been put away

private:
    void ApplyFonts();
    QList<QDockWidget*> Neighbours(CPinDockBar& pane) const; // the others that show on its side
    void GiveSizeBack(CPinDockBar& pane);
    bool HasFocus(const CPinDockBar& pane) const;

    QMainWindow& window_;
    Commands& commands_;
    const DesignerSettings& settings_;
    std::vector<CPinDockBar*> docks_;
    std::vector<CAutoHideBar*> strips_;
    std::vector<QToolBar*> bars_;
};
