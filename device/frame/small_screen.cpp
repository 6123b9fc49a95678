#include "device/frame/small_screen.h"

#include "device/dialogs/shell_dialog.h"

#include <QApplication>
#include <QFileDialog>
#include <QPainter>
#include <QProxyStyle>
#include <QScreen>
#include <QStyleOption>
#include <QTimer>

namespace {

constexpr int finger = 40;

class FingerStyle : public QProxyStyle {
public:
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& content,
                           const QWidget* widget) const override {
        const QSize size = QProxyStyle::sizeFromContents(type, option, content, widget);
        const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
        switch (type) {
        case CT_PushButton: return size.expandedTo({5 * finger / 2, finger});
        case CT_MenuItem:
            if (item && item->menuItemType == QStyleOptionMenuItem::Separator) return size;
            [[fallthrough]];
        case CT_CheckBox:
        case CT_ComboBox:
        case CT_ItemViewItem:
        case CT_LineEdit:
        case CT_MenuBarItem:
        case CT_ToolButton: return size.expandedTo({finger, 4 * finger / 5});
        default: return size;
        }
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        switch (metric) {
        case PM_IndicatorWidth:
        case PM_IndicatorHeight:
        case PM_ScrollBarExtent: return 3 * finger / 5;
        case PM_TreeViewIndentation: return 3 * finger / 4;
        default: return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }
};

// Menus and open lists look after themselves.
bool TakesKeys(const QWidget& widget) {
    return widget.windowType() == Qt::Window || widget.windowType() == Qt::Dialog;
}

} // namespace

SmallScreen::SmallScreen() {
    QApplication::setStyle(new FingerStyle);
    qApp->installEventFilter(this);
}

SmallScreen::~SmallScreen() = default;

// The state is for a window manager, the geometry for where there is none.
void SmallScreen::Fill(QWidget& window) {
    window.setMinimumSize(1, 1);
    window.setGeometry(window.screen()->geometry());
    window.setWindowState(Qt::WindowFullScreen);
}

bool SmallScreen::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::Show && event->type() != QEvent::Hide) return false;
    auto* window = qobject_cast<QWidget*>(watched);
    if (!window || !TakesKeys(*window) || event->spontaneous()) return false;
    windows_.removeIf([window](const QPointer<QWidget>& each) { return !each || each == window; });
    if (event->type() == QEvent::Show) OnShown(*window);
    QTimer::singleShot(0, this, [this] { ActivateNewest(); });
    return false;
}

void SmallScreen::OnShown(QWidget& window) {
    windows_.append(&window);
    if (dynamic_cast<ShellDialog*>(&window) || qobject_cast<QFileDialog*>(&window)) Fill(window);
}

void SmallScreen::ActivateNewest() {
    if (!windows_.isEmpty() && windows_.last()) windows_.last()->activateWindow();
}
