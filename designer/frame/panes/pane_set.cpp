#include "designer/frame/panes/pane_set.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/base/texts/texts.h"
#include "designer/frame/panes/auto_hide_bar.h"
#include "designer/frame/panes/pin_dock_bar.h"

#include <QApplication>
#include <QLayout>
#include <QMainWindow>
#include <algorithm>

namespace {

constexpr Qt::DockWidgetAreas sideAreas = Qt::LeftDockWidgetArea | Qt::RightDockWidgetArea;

constexpr PaneKind panes[] = {
    {Pane::Project, "project", "pane-project", sideAreas, PaneFont::ProjectView},
    {Pane::Object, "object", "pane-object", sideAreas, PaneFont::ObjectView},
    {Pane::Property, "property", "pane-property", sideAreas, PaneFont::PropertyView},
    {Pane::Output, "output", "pane-output", Qt::TopDockWidgetArea | Qt::BottomDockWidgetArea, std::nullopt},
    {Pane::Watch, "watch", "pane-watch", Qt::AllDockWidgetAreas, PaneFont::WatchView},
    {Pane::ColorPalette, "colors", "pane-colors", Qt::AllDockWidgetAreas, std::nullopt},
    {Pane::ClassSelector, "classes", "pane-classes", Qt::AllDockWidgetAreas, PaneFont::ClassSelector},
};

} // namespace

PaneSet::PaneSet(QMainWindow& window, Commands& commands, const DesignerSettings& settings)
    : window_(window), commands_(commands), settings_(settings) {
    for (const PaneKind& kind : panes) {
        CPinDockBar* pane = docks_.emplace_back(new CPinDockBar(kind, &window));
        connect(pane, &CPinDockBar::PinClicked, this, [this, pane] { MoveToAutoHide(*pane, true); });
        connect(pane, &CPinDockBar::CloseClicked, this, [this, pane] { ShowBar(*pane, false); });
    }
    for (const auto side :
         {Qt::TopDockWidgetArea, Qt::LeftDockWidgetArea, Qt::RightDockWidgetArea, Qt::BottomDockWidgetArea}) {
        CAutoHideBar* strip = strips_.emplace_back(new CAutoHideBar(window, side, settings));
        connect(strip, &CAutoHideBar::UnpinClicked, this,
                [this](CPinDockBar* pane) { MoveToAutoHide(*pane, false); });
        connect(strip, &CAutoHideBar::Escaped, this, &PaneSet::FocusLost);
    }
    for (const std::string name : {"standard", "run", "layout", "editor", "vcs", "font"})
        AddBar(name, Tr("bar." + name));
    Bar("font").setAllowedAreas(Qt::TopToolBarArea | Qt::BottomToolBarArea);
    connect(&settings, &DesignerSettings::Changed, this, &PaneSet::ApplyFonts);
    ApplyFonts();
}

QToolBar& PaneSet::AddBar(std::string_view name, const QString& title) {
    QToolBar* bar = bars_.emplace_back(new QToolBar(title, &window_));
    bar->setObjectName("bar." + FromUtf8(name));
    bar->setAccessibleName(title);
    bar->hide();
    commands_.AttachBar(name, *bar);
    return *bar;
}

QToolBar& PaneSet::Bar(std::string_view name) const {
    const auto found = std::ranges::find(bars_, "bar." + FromUtf8(name), &QObject::objectName);
    return found == bars_.end() ? *bars_.front() : **found;
}

void PaneSet::ApplyFonts() {
    for (CPinDockBar* pane : docks_) {
        if (pane->Kind().font) pane->SetContentFont(settings_.Font(*pane->Kind().font));
    }
}

CAutoHideBar* PaneSet::GetAutoHideBar(const CPinDockBar& pane) const {
    const auto strip =
        std::ranges::find_if(strips_, [&](const CAutoHideBar* each) { return each->Holds(pane); });
    return strip == strips_.end() ? nullptr : *strip;
}

bool PaneSet::HasFocus(const CPinDockBar& pane) const {
    const QWidget* focus = QApplication::focusWidget();
    return focus && (pane.isAncestorOf(focus) || pane.Body().isAncestorOf(focus));
}

QList<QDockWidget*> PaneSet::Neighbours(CPinDockBar& pane) const {
    QList<QDockWidget*> neighbours;
    for (CPinDockBar* other : docks_) {
        if (other != &pane && !other->isHidden() && !other->isFloating() &&
            window_.dockWidgetArea(other) == window_.dockWidgetArea(&pane))
            neighbours << other;
    }
    return neighbours;
}

// Qt forgets the size of what was hidden while an arrangement was restored. Beside others on its side a pane
// gets its length back, which they give up; alone there, its depth.
void PaneSet::GiveSizeBack(CPinDockBar& pane) {
    if (pane.dockedSize.isEmpty() || pane.isFloating()) return;
    window_.layout()->activate();
    const Qt::DockWidgetArea side = window_.dockWidgetArea(&pane);
    QList<QDockWidget*> others = Neighbours(pane);
    const bool isAtSide = side == Qt::LeftDockWidgetArea || side == Qt::RightDockWidgetArea;
    const Qt::Orientation way = isAtSide == others.isEmpty() ? Qt::Horizontal : Qt::Vertical;
    const auto length = [way](QSize size) { return way == Qt::Horizontal ? size.width() : size.height(); };
    int all = 0;
    for (const QDockWidget* other : others) all += length(other->size());
    const int growth = length(pane.dockedSize) - length(pane.size());
    QList<int> lengths;
    for (const QDockWidget* other : others)
        lengths << std::max(1, length(other->size()) - growth * length(other->size()) / std::max(1, all));
    window_.resizeDocks(others << &pane, lengths << length(pane.dockedSize), way);
}

void PaneSet::MoveToAutoHide(CPinDockBar& pane, bool isPinned) {
    if (!isPinned) return ShowBar(pane, true);
    const auto strip = std::ranges::find(strips_, window_.dockWidgetArea(&pane), &CAutoHideBar::Side);
    if (pane.isFloating() || GetAutoHideBar(pane) || strip == strips_.end()) return;
    const bool hadFocus = HasFocus(pane);
    if (!pane.isHidden()) pane.dockedSize = pane.size();
    (*strip)->AddButton(pane);
    pane.hide();
    if (hadFocus) Q_EMIT FocusLost();
}

void PaneSet::ShowBar(CPinDockBar& pane, bool isShown) {
    const bool hadFocus = HasFocus(pane);
    if (CAutoHideBar* strip = GetAutoHideBar(pane)) strip->RemoveButton(pane);
    const bool wasHidden = pane.isHidden();
    if (!wasHidden && !isShown && !pane.isFloating()) pane.dockedSize = pane.size();
    pane.setVisible(isShown && pane.HasContent());
    if (wasHidden && !pane.isHidden()) GiveSizeBack(pane);
    if (isShown) pane.raise();
    if (hadFocus && isShown) pane.FocusContent();
    if (hadFocus && !isShown) Q_EMIT FocusLost();
}
