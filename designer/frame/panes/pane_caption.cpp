#include "designer/frame/panes/pane_caption.h"

#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QLabel>
#include <QPainter>
#include <QToolButton>

namespace {

constexpr int captionIconSide = 16, captionGap = 6;

} // namespace

PaneCaption::PaneCaption(const QIcon& icon) : icon_(icon) {
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(captionIconSide + 2 * captionGap, 2, 2, 3);
    row->setSpacing(0);
    row->addItem(new QSpacerItem(0, fontMetrics().height() + 4, QSizePolicy::Expanding, QSizePolicy::Fixed));
    pin_ = AddButton("pane.pin", "pin", &PaneCaption::PinClicked);
    float_ = AddButton("pane.float", "float", &PaneCaption::FloatClicked);
    AddButton("pane.close", "close", &PaneCaption::CloseClicked);
    connect(qApp, &QApplication::focusChanged, this, qOverload<>(&QWidget::update));
}

QToolButton* PaneCaption::AddButton(const char* name, const char* icon, void (PaneCaption::*clicked)()) {
    auto* button = new QToolButton;
    button->setObjectName(name);
    button->setIcon(Icon(icon));
    button->setToolTip(Tr(name));
    button->setAccessibleName(Tr(name));
    button->setAutoRaise(true);
    button->setFixedSize(captionIconSide + 4, captionIconSide + 4);
    layout()->addWidget(button);
    connect(button, &QToolButton::clicked, this, clicked);
    return button;
}

void PaneCaption::SetTitle(const QString& title) {
    title_ = title;
    setAccessibleName(title);
    update();
}

void PaneCaption::SetPlace(Place place) {
    pin_->setVisible(place != Place::Floating);
    pin_->setIcon(Icon(place == Place::SlidOut ? "unpin" : "pin"));
    pin_->setToolTip(Tr(place == Place::SlidOut ? "pane.unpin" : "pane.pin"));
    float_->setVisible(place != Place::SlidOut);
    float_->setToolTip(Tr(place == Place::Floating ? "pane.dock" : "pane.float"));
}

bool PaneCaption::HasFocusInside() const {
    return parentWidget() && parentWidget()->isAncestorOf(QApplication::focusWidget());
}

void PaneCaption::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (HasFocusInside()) painter.fillRect(0, height() - 2, width(), 2, palette().highlight());
    icon_.paint(&painter, captionGap, (height() - 1 - captionIconSide) / 2, captionIconSide, captionIconSide);
    const QRect room = layout()->itemAt(0)->geometry();
    const QRect text(room.left(), 0, room.width(), height() - 1);
    painter.drawText(text, Qt::AlignVCenter, fontMetrics().elidedText(title_, Qt::ElideRight, text.width()));
}
