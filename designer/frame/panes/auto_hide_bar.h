#pragma once

#include <QAction>
#include <QTimer>
#include <QToolBar>
#include <vector>

class CDrawFrame;
class CPinDockBar;
class QMainWindow;
struct DesignerSettings;

// The strip along one edge of the window, with a button for each pane that is pinned there.
class CAutoHideBar : public QToolBar {
    Q_OBJECT

public:
    CAutoHideBar(QMainWindow& window, Qt::DockWidgetArea side, const DesignerSettings& settings);

    Qt::DockWidgetArea Side() const { return side_; }
    bool Holds(const CPinDockBar& pane) const;
    void AddButton(CPinDockBar& pane);
    void RemoveButton(CPinDockBar& pane);
    // Until the pointer and the focus are elsewhere; a pane that shows news also stays until the user goes
    // on.
    void SlideOut(CPinDockBar& pane, bool showsNews = false);
    void ShowIfNeeded() { setVisible(!buttons_.empty()); }

Q_SIGNALS:
    void UnpinClicked(CPinDockBar* pane);
    void Escaped(); // a pane that has the focus shall give it up

private:
    struct Button {
        CPinDockBar* pane;
        QAction* action;
        CDrawFrame* frame;
    };

    bool HasFocus(const Button& button) const; // its pane
    void OnHovered(CPinDockBar& pane);
    void OnClicked(CPinDockBar& pane);
    void SlideInIfLeft();

    QMainWindow& window_;
    Qt::DockWidgetArea side_;
    const DesignerSettings& settings_;
    std::vector<Button> buttons_;
    QTimer watch_;
};
