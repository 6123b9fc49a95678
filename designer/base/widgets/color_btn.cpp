#include "designer/base/widgets/color_btn.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"

#include <QButtonGroup>
#include <QColorDialog>
#include <QDialog>
#include <QGridLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <algorithm>

namespace {

constexpr int columns = 4;

RecentColors& SharedColors() {
    static RecentColors colors;
    return colors;
}

void ShowSwatch(QToolButton& button, const QColor& color, QSize size) {
    QPixmap picture(size * button.devicePixelRatio());
    picture.fill(color);
    QPainter painter(&picture);
    painter.setPen(QColor(128, 128, 128));
    painter.drawRect(picture.rect().adjusted(0, 0, -1, -1));
    painter.end();
    button.setIconSize(size);
    button.setIcon(picture);
    button.setAccessibleDescription(color.name());
}

class Swatch : public QToolButton {
public:
    explicit Swatch(const QColor& color) {
        setAutoRaise(true);
        setToolTip(color.name());
        ShowSwatch(*this, color, {20, 16});
    }

protected:
    void paintEvent(QPaintEvent* event) override {
        QToolButton::paintEvent(event);
        if (!hasFocus()) return;
        QPainter painter(this);
        painter.setPen(QPen(palette().color(QPalette::Highlight), 2));
        painter.drawRect(rect().adjusted(1, 1, -1, -1));
    }
};

class CColorBtnDlg : public QDialog {
public:
    explicit CColorBtnDlg(CColorBtn& owner) : QDialog(&owner, Qt::Popup), chosen(owner.Color()) {
        auto* grid = new QGridLayout(this);
        grid->setSpacing(0);
        grid->setContentsMargins(6, 6, 6, 6);
        auto* group = new QButtonGroup(this); // in which the arrow keys go by place, not by age
        group->setExclusive(false);
        int index = 0;
        for (const QColor& color : SharedColors().Colors()) {
            auto* swatch = new Swatch(color);
            group->addButton(swatch);
            connect(swatch, &QToolButton::clicked, this, [this, color] { Take(color); });
            grid->addWidget(swatch, index / columns, index % columns);
            if (color == chosen || index == 0) swatch->setFocus();
            ++index;
        }
        auto* other = new QPushButton(Tr("color.other"));
        other->setAutoDefault(false);
        group->addButton(other);
        connect(other, &QPushButton::clicked, this, [this] { done(wantsOther); });
        grid->addWidget(other, index / columns, 0, 1, columns);
        PlaceBeside(owner);
    }

    static constexpr int wantsOther = 2;
    QColor chosen;

protected:
    void keyPressEvent(QKeyEvent* event) override {
        auto* button = qobject_cast<QAbstractButton*>(focusWidget());
        if (button && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
            button->click();
        else
            QDialog::keyPressEvent(event);
    }

    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.setPen(palette().color(QPalette::Mid));
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
    }

private:
    void Take(const QColor& color) {
        chosen = color;
        accept();
    }

    void PlaceBeside(const QWidget& owner) {
        adjustSize();
        const QRect screen = owner.screen()->availableGeometry();
        QPoint corner = owner.mapToGlobal(QPoint(0, owner.height()));
        if (corner.y() + height() > screen.bottom()) corner.ry() -= owner.height() + height();
        move(std::min(corner.x(), screen.right() + 1 - width()), corner.y());
    }
};

} // namespace

RecentColors::RecentColors()
    : colors_{0x000000u, 0x800000u, 0x008000u, 0x808000u, 0x000080u, 0x800080u, 0x008080u,
              0xC0C0C0u, 0xC0DCC0u, 0xA6CAF0u, 0xFFFBF0u, 0xA0A0A4u, 0x808080u, 0xFF0000u,
              0x00FF00u, 0xFFFF00u, 0x0000FFu, 0xFF00FFu, 0x00FFFFu, 0xFFFFFFu},
      ranks_{1, 3, 5, 7, 9, 11, 13, 15, 17, 19, 20, 18, 16, 14, 12, 10, 8, 6, 4, 2} {}

void RecentColors::Use(const QColor& color) {
    auto index = static_cast<size_t>(std::ranges::find(colors_, color) - colors_.begin());
    if (index == count) index = static_cast<size_t>(std::ranges::max_element(ranks_) - ranks_.begin());
    colors_[index] = color;
    const int before = ranks_[index];
    for (int& rank : ranks_) rank += rank < before;
    ranks_[index] = 1;
}

CColorBtn::CColorBtn(QWidget* parent) : QToolButton(parent) {
    SetColor(Qt::white);
    connect(this, &QToolButton::clicked, this, &CColorBtn::Choose);
}

void CColorBtn::SetColor(const QColor& color) {
    color_ = color;
    ShowSwatch(*this, color, {40, 14});
}

void CColorBtn::Choose() {
    CColorBtnDlg popup(*this);
    while (!RunDialog(popup)) {
        if (popup.result() != CColorBtnDlg::wantsOther) return;
        QColorDialog any(color_, this);
        if (!RunDialog(any)) continue;
        popup.chosen = any.selectedColor().toRgb();
        break;
    }
    SharedColors().Use(popup.chosen);
    SetColor(popup.chosen);
}
