#include "designer/frame/application/splash_wnd.h"

#include "designer/base/services.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QEvent>
#include <QLabel>
#include <QPainter>
#include <QTimer>

namespace {

constexpr int showMs = 750;

} // namespace

CSplashWnd::CSplashWnd(QWidget& window) : QWidget(&window, Qt::SplashScreen | Qt::WindowDoesNotAcceptFocus) {
    setObjectName("splash");
    setAttribute(Qt::WA_ShowWithoutActivating);
    auto* picture = new QLabel;
    picture->setPixmap(Icon("designer").pixmap({96, 96}, devicePixelRatio()));
    auto* words =
        new QLabel(QString("<h1>%1</h1>%2<br>%3").arg(designerName, Tr("about.purpose"), designerVersion));
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(40, 40, 48, 40);
    row->setSpacing(28);
    row->addWidget(picture);
    row->addWidget(words);
    adjustSize();
    move(window.geometry().center() - rect().center());
    qApp->installEventFilter(this);
    QTimer::singleShot(showMs, this, &CSplashWnd::End);
}

// It is not deleted: Qt runs the event loop inside of show(), and a question of the start may hold it there.
void CSplashWnd::End() {
    qApp->removeEventFilter(this);
    hide();
}

void CSplashWnd::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), palette().base());
    painter.setPen(palette().color(QPalette::Mid));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

bool CSplashWnd::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress) End();
    return false;
}
