#include "designer/frame/panes/pin_dock_bar.h"

#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/frame/panes/pane_caption.h"

#include <QBoxLayout>
#include <QPainter>
#include <QStackedWidget>
#include <string>

CPinDockBar::CPinDockBar(const PaneKind& kind, QWidget* window)
    : QDockWidget(window),
      kind_(kind),
      caption_(new PaneCaption(Icon(kind.icon))),
      body_(new QStackedWidget),
      hint_(new HintLabel({})) {
    setObjectName(QString("pane.") + kind.name);
    setAllowedAreas(kind.sides);
    setTitleBarWidget(caption_);
    hint_->setFrameShape(QFrame::StyledPanel);
    body_->addWidget(hint_);
    body_->setMinimumSize(80, 40);
    setWidget(new QWidget);
    (new QVBoxLayout(widget()))->setContentsMargins({});
    TakeBodyBack();
    SetSubject({});
    connect(caption_, &PaneCaption::PinClicked, this, &CPinDockBar::PinClicked);
    connect(caption_, &PaneCaption::CloseClicked, this, &CPinDockBar::CloseClicked);
    connect(caption_, &PaneCaption::FloatClicked, this, [this] {
        const QPoint corner = mapToGlobal(QPoint());
        setFloating(!isFloating());
        // In its old place it would look docked, and hide the end of the document.
        if (isFloating() && pos() == corner)
            move(corner + (parentWidget()->geometry().center() - geometry().center()) / 4);
    });
    connect(this, &QDockWidget::topLevelChanged, caption_, [this](bool floats) {
        caption_->SetPlace(floats ? PaneCaption::Place::Floating : PaneCaption::Place::Docked);
    });
}

QWidget& CPinDockBar::Body() const {
    return *body_;
}

void CPinDockBar::TakeBodyBack() {
    widget()->layout()->addWidget(body_);
    body_->show();
}

bool CPinDockBar::HasContent() const {
    return body_->count() > 1;
}

void CPinDockBar::AddContent(QWidget* content) {
    const bool isFirst = !HasContent();
    body_->addWidget(content);
    if (isFirst) ShowContent(content);
}

void CPinDockBar::ShowContent(QWidget* content) {
    body_->setCurrentWidget(content ? content : hint_);
}

void CPinDockBar::FocusContent() {
    if (isFloating()) activateWindow();
    QWidget* content = body_->currentWidget();
    if (content->focusProxy() || (content->focusPolicy() & Qt::TabFocus)) return content->setFocus();
    for (QWidget* child : content->findChildren<QWidget*>()) {
        if ((child->focusPolicy() & Qt::TabFocus) && child->isEnabled() && child->isVisibleTo(content))
            return child->setFocus();
    }
    caption_->findChild<QWidget*>("pane.close")->setFocus();
}

void CPinDockBar::SetContentFont(const QFont& font) {
    body_->setFont(font);
}

void CPinDockBar::SetSubject(const QString& subject) {
    const QString name = Tr("pane." + std::string(kind_.name));
    setWindowTitle(subject.isEmpty() ? name : Tr("pane.subject", name, subject));
    caption_->SetTitle(windowTitle());
    const std::string hint = "pane." + std::string(kind_.name) + ".hint", ofSubject = hint + "OfSubject";
    hint_->setText(Tr(!subject.isEmpty() && HasText(ofSubject) ? ofSubject : hint));
}

// With a title bar of its own it gets no frame from the desktop.
void CPinDockBar::paintEvent(QPaintEvent*) {
    if (!isFloating()) return;
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::Dark));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}
