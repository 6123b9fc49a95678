#include "device/frame/small_screen.h"

#include "device/dialogs/shell_dialog.h"
#include "device/frame/density.h"

#include <QApplication>
#include <QFileDialog>
#include <QMessageBox>
#include <QPainter>
#include <QProxyStyle>
#include <QStyleOption>
#include <QWindow>
#include <algorithm>

namespace {

// At 96 dots per inch.
constexpr int fingerSize = 40, captionHeight = 26, borderWidth = 2;

int Grown(int size) {
    static const double density = DensityOf(*QGuiApplication::primaryScreen()); // forms keep theirs, too
    return qRound(size * density);
}

class FingerStyle : public QProxyStyle {
public:
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& content,
                           const QWidget* widget) const override {
        const QSize size = QProxyStyle::sizeFromContents(type, option, content, widget);
        const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
        const int finger = Grown(fingerSize);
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
        const int finger = Grown(fingerSize);
        switch (metric) {
        case PM_IndicatorWidth:
        case PM_IndicatorHeight:
        case PM_ScrollBarExtent: return 3 * finger / 5;
        case PM_TreeViewIndentation: return 3 * finger / 4;
        default: return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }
};

// Without a window manager these would have neither a title nor an edge. Other windows draw their own.
bool NeedsFrame(const QWidget& window) {
    return qobject_cast<const QMessageBox*>(&window) || qobject_cast<const QFileDialog*>(&window);
}

void MakeRoomForFrame(QWidget& box) {
    const int border = Grown(borderWidth);
    box.setContentsMargins(border, Grown(captionHeight), border, border);
    if (QWindow* window = box.windowHandle()) window->setFlag(Qt::FramelessWindowHint);
}

void PaintFrame(QWidget& box) {
    const int indent = Grown(8);
    QPainter painter(&box);
    painter.fillRect(box.rect(), box.palette().highlight());
    painter.fillRect(box.contentsRect(), box.palette().window());
    painter.setPen(box.palette().color(QPalette::HighlightedText));
    painter.drawText(QRect(indent, 0, box.width() - 2 * indent, Grown(captionHeight)),
                     Qt::AlignVCenter | Qt::TextSingleLine, box.windowTitle());
}

// Menus and open lists look after themselves.
bool TakesKeys(const QWidget& widget) {
    return widget.windowType() == Qt::Window || widget.windowType() == Qt::Dialog;
}

} // namespace

SmallScreen::SmallScreen(const QScreen& screen) {
    QApplication::setStyle(new FingerStyle);
    qApp->installEventFilter(this);
    connect(&screen, &QScreen::geometryChanged, this, [this] { FollowScreen(); });
}

SmallScreen::~SmallScreen() = default;

bool SmallScreen::Is(const QScreen& screen) {
    constexpr int narrowest = 480, longest = 800; // in units of a form
    const QSizeF size = screen.size() / DensityOf(screen);
    return size.width() < narrowest || std::max(size.width(), size.height()) <= longest;
}

// The state is for a window manager, the geometry for where there is none.
void SmallScreen::Fill(QWidget& window) {
    window.setMinimumSize(1, 1);
    window.setGeometry(window.screen()->geometry());
    window.setWindowState(Qt::WindowFullScreen);
}

bool SmallScreen::eventFilter(QObject* watched, QEvent* event) {
    auto* window = qobject_cast<QWidget*>(watched);
    if (!window || !TakesKeys(*window)) return false;
    if (event->type() == QEvent::Paint && NeedsFrame(*window)) PaintFrame(*window);
    if (event->type() == QEvent::Show && !event->spontaneous()) OnShown(*window);
    if (event->type() == QEvent::Hide) OnHidden();
    return false;
}

void SmallScreen::OnShown(QWidget& window) {
    if (NeedsFrame(window)) MakeRoomForFrame(window);
    if (dynamic_cast<ShellDialog*>(&window) || qobject_cast<QFileDialog*>(&window)) Fill(window);
    window.activateWindow();
}

// What hides may have the keys, or get them a moment later, while Qt takes another window for the active one.
void SmallScreen::OnHidden() {
    QWidget* box = QApplication::activeModalWidget();
    if (QWidget* next = box ? box : QApplication::activeWindow()) next->activateWindow();
}

// It was turned. What does not fill it stays inside.
void SmallScreen::FollowScreen() {
    for (QWidget* each : QApplication::topLevelWidgets()) {
        if (!each->isVisible() || !TakesKeys(*each)) continue;
        const QRect room = each->screen()->geometry();
        if (each->isFullScreen()) {
            Fill(*each);
        } else {
            each->move(std::max(room.left(), std::min(each->x(), room.right() + 1 - each->width())),
                       std::max(room.top(), std::min(each->y(), room.bottom() + 1 - each->height())));
        }
    }
}
