#include "designer/base/widgets/scrolled_page.h"

#include <QApplication>
#include <QScreen>
#include <QScrollBar>
#include <algorithm>

ScrolledPage::ScrolledPage(QWidget* page) {
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setWidgetResizable(true);
    setWidget(page);
    page->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
    // Keys can lead to a hidden field, or a message to one that is wrong. A clicked one is left in its place.
    connect(qApp, &QApplication::focusChanged, this, [this](const QWidget*, QWidget* now) {
        if (now && widget()->isAncestorOf(now) && QApplication::mouseButtons() == Qt::NoButton)
            ensureWidgetVisible(now);
    });
}

QSize ScrolledPage::sizeHint() const {
    return widget()->sizeHint().expandedTo(widget()->minimumSizeHint());
}

QSize ScrolledPage::minimumSizeHint() const {
    const int height = fontMetrics().height() * 10;
    return {widget()->minimumSizeHint().width() + verticalScrollBar()->sizeHint().width(),
            std::min(height, widget()->minimumSizeHint().height())};
}

void GrowToContent(QWidget& dialog) {
    constexpr QSize frame(12, 40); // the window manager's, which is not known before it shows
    const QRect screen = dialog.screen()->availableGeometry();
    const QSize wanted = dialog.sizeHint().boundedTo(screen.size() - frame);
    dialog.resize(dialog.size().expandedTo(wanted));
    if (!dialog.isVisible()) return;
    const QRect now = dialog.frameGeometry();
    dialog.move(std::max(screen.left(), std::min(now.left(), screen.right() - now.width())),
                std::max(screen.top(), std::min(now.top(), screen.bottom() - now.height())));
}
