#include "device/frame/activity_indicator.h"

#include "device/frame/density.h"

#include <QPainter>

using namespace std::chrono_literals;

namespace {

constexpr QSize cell(18, 16);
constexpr int border = 2;
constexpr QRgb atRest = 0xA8A8B0, ready = 0x2E9E4F, talking = 0x1E6FD9, storing = 0xE08A00,
               working = 0xD9342B, compiling = 0x8E44AD;

void DrawArrows(QPainter& painter) {
    const QPointF up[] = {{5.5, 2}, {9.5, 7}, {7, 7}, {7, 13}, {4, 13}, {4, 7}, {1.5, 7}};
    const QPointF down[] = {{12.5, 14}, {16.5, 9}, {14, 9}, {14, 3}, {11, 3}, {11, 9}, {8.5, 9}};
    painter.drawPolygon(up, std::size(up));
    painter.drawPolygon(down, std::size(down));
}

void DrawDisks(QPainter& painter) {
    for (const double top : {2.0, 6.5, 11.0}) painter.drawRoundedRect(QRectF(3, top, 12, 3.5), 1.7, 1.7);
}

void DrawLamp(QPainter& painter) {
    painter.drawEllipse(QPointF(9, 8), 5.5, 5.5);
}

} // namespace

ActivityIndicator::ActivityIndicator(QWidget* parent, bool floats)
    : QWidget(parent), floats_(floats), density_(DensityOf(*screen())) {
    const int edge = floats ? 2 * border : 0;
    setFixedSize((QSizeF(3 * cell.width() + edge, cell.height() + edge) * density_).toSize());
    setAttribute(Qt::WA_TransparentForMouseEvents);
    if (floats) hide();
    // Most handlers are over before anybody could see them.
    settle_.setSingleShot(true);
    settle_.setInterval(50ms);
    settle_.callOnTimeout(this, [this] { Refresh(); });
    blink_.setInterval(300ms);
    blink_.callOnTimeout(this, [this] {
        isDimmed_ = !isDimmed_;
        update();
    });
}

void ActivityIndicator::SetActivity(unsigned activity) {
    activity_ = activity;
    if (!settle_.isActive()) settle_.start();
}

void ActivityIndicator::SetSigns(unsigned signs) {
    signs_ = signs;
    Refresh();
}

void ActivityIndicator::SetWanted(bool isWanted) {
    isWanted_ = isWanted;
    Refresh();
}

void ActivityIndicator::Refresh() {
    if (floats_) setVisible(isWanted_ && IsActive() && (signs_ & (Engine | File | Net)));
    if (!IsActive()) {
        blink_.stop();
        isDimmed_ = false;
    } else if (!blink_.isActive()) {
        blink_.start();
    }
    update();
}

void ActivityIndicator::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (floats_) {
        painter.setPen(palette().color(QPalette::Dark));
        painter.setBrush(palette().window());
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
    }
    painter.scale(density_, density_);
    if (floats_) painter.translate(border, border);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    const auto draw = [&](Sign sign, void (*shape)(QPainter&), unsigned busyWith, QRgb busy, QRgb idle) {
        const bool isBusy = activity_ & busyWith;
        painter.setBrush(QColor(isBusy ? busy : idle));
        painter.setOpacity(isBusy && isDimmed_ ? 0.4 : 1);
        if (signs_ & sign) shape(painter);
        painter.translate(cell.width(), 0);
    };
    draw(Net, DrawArrows, Activity::Communicating, talking, atRest);
    draw(File, DrawDisks, Activity::UsingCache, storing, atRest);
    draw(Engine, DrawLamp, Activity::InScript, activity_ & Activity::Compiling ? compiling : working,
         activity_ & Activity::Running ? ready : atRest);
}
