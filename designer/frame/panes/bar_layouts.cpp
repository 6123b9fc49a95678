#include "designer/frame/panes/bar_layouts.h"

#include "designer/base/settings/profile.h"
#include "designer/frame/panes/auto_hide_bar.h"
#include "designer/frame/panes/pane_set.h"
#include "designer/frame/panes/pin_dock_bar.h"

#include <QLayout>
#include <QMainWindow>
#include <algorithm>

namespace {

const QString layoutSection = "Windows\\DockingBar";
constexpr const char* names[] = {"BarState", "BarState-exec"};
const QStringList secondRow = {"bar.layout", "bar.editor", "bar.vcs",
                               "bar.font"}; // these rest during test runs

constexpr struct {
    Pane pane;
    Qt::DockWidgetArea side;
    int share; // of its side's length, in per cent
    bool showsWhileEditing, showsWhileRunning;
} places[] = {
    {Pane::Project, Qt::LeftDockWidgetArea, 62, true, true},
    {Pane::Object, Qt::LeftDockWidgetArea, 38, true, true},
    {Pane::Property, Qt::RightDockWidgetArea, 58, true, false},
    {Pane::ClassSelector, Qt::RightDockWidgetArea, 24, true, false},
    {Pane::ColorPalette, Qt::RightDockWidgetArea, 18, true, false},
    {Pane::Output, Qt::BottomDockWidgetArea, 38, true, true},
    {Pane::Watch, Qt::BottomDockWidgetArea, 62, false, true},
};

QString PinSection(size_t layout, const CPinDockBar& pane) {
    return QString(names[layout]) + "-SCBar-" + pane.Kind().name;
}

} // namespace

int BarLayouts::CountBars() const {
    return static_cast<int>(
        std::ranges::count_if(panes_.Docks(), &CPinDockBar::HasContent) +
        std::ranges::count_if(panes_.Bars(), [](const QToolBar* bar) { return !bar->actions().isEmpty(); }));
}

// An arrangement that was made for other panes and bars is not used, and neither is a damaged one: Qt trusts
// it.
void BarLayouts::Load() {
    const bool fits =
        GetProfileInt(layoutSection, "Count") == CountBars() && GetProfileInt(layoutSection, "Reset") != 0;
    for (size_t layout = 0; fits && layout < arrangements_.size(); ++layout) {
        const QByteArray state = GetProfileBytes(layoutSection, names[layout]);
        if (qChecksum(state) != GetProfileInt(layoutSection, QString(names[layout]) + "-Check", -1)) continue;
        arrangements_[layout].state = state;
        for (const CPinDockBar* pane : panes_.Docks()) {
            const QString section = PinSection(layout, *pane);
            arrangements_[layout].pins.push_back(
                {GetProfileInt(section, "autoHide") == 1, GetProfileInt(section, "sizeDraw", -1),
                 QSize(GetProfileInt(section, "width"), GetProfileInt(section, "height"))});
        }
    }
    ArrangeBars();
    ArrangePanes();
    LoadBarLayout();
}

void BarLayouts::Store(ProfileWriter& writer) {
    if (!isEditorMaximized_) SaveBarLayout();
    writer.SetInt(layoutSection, "Count", CountBars());
    writer.SetInt(layoutSection, "Reset", 1);
    for (size_t layout = 0; layout < arrangements_.size(); ++layout) {
        const Arrangement& arrangement = arrangements_[layout];
        writer.SetBytes(layoutSection, names[layout], arrangement.state);
        writer.SetInt(layoutSection, QString(names[layout]) + "-Check", qChecksum(arrangement.state));
        for (size_t index = 0; index < arrangement.pins.size(); ++index) {
            const QString section = PinSection(layout, *panes_.Docks()[index]);
            writer.SetInt(section, "autoHide", arrangement.pins[index].isPinned);
            writer.SetInt(section, "sizeDraw", arrangement.pins[index].sizeDraw);
            writer.SetInt(section, "width", arrangement.pins[index].dockedSize.width());
            writer.SetInt(section, "height", arrangement.pins[index].dockedSize.height());
        }
    }
}

void BarLayouts::ResetBarLayout() {
    arrangements_ = {};
    isEditorMaximized_ = false;
    LoadBarLayout();
}

void BarLayouts::SwitchTo(BarLayout layout) {
    if (layout == current_) return;
    if (!std::exchange(isEditorMaximized_, false)) SaveBarLayout();
    current_ = layout;
    LoadBarLayout();
}

void BarLayouts::SetEditorMaximized(bool isMaximized) {
    if (std::exchange(isEditorMaximized_, isMaximized) == isMaximized) return;
    if (!isMaximized) return LoadBarLayout();
    SaveBarLayout();
    for (CPinDockBar* pane : panes_.Docks()) {
        const bool stays = pane->Kind().pane == Pane::Property || pane->Kind().pane == Pane::ClassSelector;
        if (!pane->isHidden() && !stays) panes_.MoveToAutoHide(*pane, true);
    }
}

void BarLayouts::SaveBarLayout() {
    window_.layout()->activate();
    Current() = {window_.saveState()};
    for (const CPinDockBar* pane : panes_.Docks())
        Current().pins.push_back({panes_.GetAutoHideBar(*pane) != nullptr, pane->sizeDraw, pane->dockedSize});
}

void BarLayouts::LoadBarLayout() {
    for (CPinDockBar* pane : panes_.Docks()) {
        if (panes_.GetAutoHideBar(*pane)) panes_.ShowBar(*pane, false);
        pane->sizeDraw = -1;
        pane->dockedSize = {};
    }
    // The strips go first, or the panes would get their sizes in a smaller window.
    window_.layout()->activate();
    if (Current().state.isEmpty() || !window_.restoreState(Current().state)) {
        Current() = {};
        ArrangeBars();
        ArrangePanes();
    }
    for (size_t index = 0; index < Current().pins.size(); ++index) {
        CPinDockBar& pane = *panes_.Docks()[index];
        pane.sizeDraw = Current().pins[index].sizeDraw;
        pane.dockedSize = Current().pins[index].dockedSize;
        if (!pane.HasContent())
            pane.hide();
        else if (Current().pins[index].isPinned)
            panes_.MoveToAutoHide(pane, true);
    }
    for (CAutoHideBar* strip : panes_.Strips()) strip->ShowIfNeeded();
}

void BarLayouts::ArrangeBars() {
    for (QToolBar* bar : window_.findChildren<QToolBar*>(Qt::FindDirectChildrenOnly))
        window_.removeToolBar(bar);
    for (const bool isSecondRow : {false, true}) {
        for (QToolBar* bar : panes_.Bars()) {
            if (secondRow.contains(bar->objectName()) != isSecondRow) continue;
            window_.addToolBar(Qt::TopToolBarArea, bar);
            bar->setVisible(!bar->actions().isEmpty() && (!isSecondRow || current_ == BarLayout::Editing));
        }
        window_.addToolBarBreak(Qt::TopToolBarArea);
    }
    for (CAutoHideBar* strip : panes_.Strips())
        window_.addToolBar(static_cast<Qt::ToolBarArea>(strip->Side()), strip);
}

void BarLayouts::ArrangePanes() {
    for (CPinDockBar* pane : panes_.Docks()) {
        pane->setFloating(false);
        window_.removeDockWidget(pane);
    }
    const int line = window_.fontMetrics().height();
    const int width = std::min(line * 18, window_.width() * 22 / 100), height = window_.height() * 22 / 100;
    QList<QDockWidget*> docks;
    QList<int> widths, heights;
    for (const auto& place : places) {
        CPinDockBar& pane = panes_.Dock(place.pane);
        const bool isAtBottom = place.side == Qt::BottomDockWidgetArea;
        window_.addDockWidget(place.side, &pane);
        pane.setVisible(pane.HasContent() &&
                        (current_ == BarLayout::Editing ? place.showsWhileEditing : place.showsWhileRunning));
        docks << &pane;
        widths << (isAtBottom ? window_.width() * place.share / 100 : width);
        heights << (isAtBottom ? (current_ == BarLayout::Editing ? height : height * 3 / 2)
                               : window_.height() * place.share / 100);
    }
    if (window_.height() < line * 50) ShareOnePlace(docks, heights);
    window_.resizeDocks(docks, widths, Qt::Horizontal);
    window_.resizeDocks(docks, heights, Qt::Vertical);
}

// Side by side on a low window, neither classes nor colours could be made out.
void BarLayouts::ShareOnePlace(const QList<QDockWidget*>& docks, QList<int>& heights) {
    CPinDockBar &classes = panes_.Dock(Pane::ClassSelector), &colors = panes_.Dock(Pane::ColorPalette);
    window_.tabifyDockWidget(&classes, &colors);
    classes.raise();
    int& height = heights[docks.indexOf(&classes)];
    height = heights[docks.indexOf(&colors)] += height;
}
