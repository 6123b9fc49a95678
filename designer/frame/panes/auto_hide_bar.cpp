#include "designer/frame/panes/auto_hide_bar.h"

#include "designer/base/texts/icons.h"
#include "designer/frame/panes/draw_frame.h"
#include "designer/frame/panes/pane_caption.h"
#include "designer/frame/panes/pin_dock_bar.h"

#include <QAbstractButton>
#include <QLayout>
#include <QMainWindow>
#include <QPainter>
#include <algorithm>
#include <functional>

namespace {

constexpr int watchMs = 100, iconSide = 16, gap = 6;

class StripButton : public QAbstractButton {
public:
    StripButton(const CPinDockBar& pane, bool isUpright, std::function<void()> onHover)
        : isUpright_(isUpright), onHover_(std::move(onHover)) {
        setObjectName(pane.objectName() + ".button");
        setIcon(Icon(pane.Kind().icon));
        setFocusPolicy(Qt::TabFocus);
        setAttribute(Qt::WA_Hover);
        setAcceptDrops(true);
        setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
        SetTitle(pane.windowTitle());
        connect(&pane, &QWidget::windowTitleChanged, this, &StripButton::SetTitle);
    }

    QSize sizeHint() const override {
        const QSize size(iconSide + 3 * gap + fontMetrics().horizontalAdvance(title_) + 2,
                         std::max(fontMetrics().height(), iconSide) + gap);
        return isUpright_ ? size.transposed() : size;
    }

protected:
    void enterEvent(QEnterEvent*) override { onHover_(); }
    void dragEnterEvent(QDragEnterEvent*) override { onHover_(); } // the drop itself is for the pane

    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        QColor tint = palette().highlight().color();
        tint.setAlphaF(0.22f);
        if (underMouse() || hasFocus()) painter.fillRect(rect(), tint);
        const QSize lying = isUpright_ ? size().transposed() : size();
        const int inset = (lying.height() - iconSide) / 2;
        icon().paint(&painter, isUpright_ ? inset : gap, isUpright_ ? gap : inset, iconSide, iconSide);
        if (isUpright_) {
            painter.translate(width(), 0);
            painter.rotate(90);
        }
        painter.drawText(QRect({}, lying).adjusted(iconSide + 2 * gap, 0, 0, 0), Qt::AlignVCenter, title_);
    }

private:
    void SetTitle(const QString& title) {
        title_ = title;
        setAccessibleName(title);
        updateGeometry();
        update();
    }

    QString title_;
    bool isUpright_;
    std::function<void()> onHover_;
};

} // namespace

CAutoHideBar::CAutoHideBar(QMainWindow& window, Qt::DockWidgetArea side, const DesignerSettings& settings)
    : QToolBar(&window), window_(window), side_(side), settings_(settings) {
    setObjectName("strip" + QString::number(side));
    setMovable(false);
    layout()->setContentsMargins({});
    connect(&watch_, &QTimer::timeout, this, &CAutoHideBar::SlideInIfLeft);
    hide();
}

bool CAutoHideBar::Holds(const CPinDockBar& pane) const {
    return std::ranges::count(buttons_, &pane, &Button::pane) > 0;
}

void CAutoHideBar::AddButton(CPinDockBar& pane) {
    const bool isUpright = orientation() == Qt::Vertical;
    if (pane.sizeDraw < 0) pane.sizeDraw = isUpright ? pane.width() : pane.height();
    auto* frame = new CDrawFrame(window_, pane, side_);
    auto* button = new StripButton(pane, isUpright, [this, &pane] { OnHovered(pane); });
    buttons_.push_back({&pane, addWidget(button), frame});
    connect(button, &QAbstractButton::clicked, this, [this, &pane] { OnClicked(pane); });
    connect(&frame->Caption(), &PaneCaption::PinClicked, this, [this, &pane] { Q_EMIT UnpinClicked(&pane); });
    connect(&frame->Caption(), &PaneCaption::CloseClicked, &pane, &CPinDockBar::CloseClicked);
    ShowIfNeeded();
}

void CAutoHideBar::RemoveButton(CPinDockBar& pane) {
    const auto button = std::ranges::find(buttons_, &pane, &Button::pane);
    if (button == buttons_.end()) return;
    pane.TakeBodyBack();
    removeAction(button->action);
    button->frame->SlideIn(false);
    button->frame->hide();
    button->frame->setObjectName({});
    button->frame->deleteLater(); // its own button may have asked for this
    delete button->action;
    buttons_.erase(button);
    ShowIfNeeded();
}

void CAutoHideBar::SlideOut(CPinDockBar& pane, bool showsNews) {
    for (const Button& button : buttons_) {
        if (button.pane == &pane) continue;
        if (HasFocus(button)) Q_EMIT Escaped();
        button.frame->SlideIn(false);
    }
    CDrawFrame& frame = *std::ranges::find(buttons_, &pane, &Button::pane)->frame;
    frame.SlideOut(settings_.useAnimation);
    if (showsNews) frame.HoldUntilInput();
    watch_.start(watchMs);
}

bool CAutoHideBar::HasFocus(const Button& button) const {
    return button.frame->IsOut() && button.frame->isAncestorOf(window_.focusWidget());
}

// Whoever types into a pane does not lose it to a pointer that passes by.
void CAutoHideBar::OnHovered(CPinDockBar& pane) {
    const auto hasFocus = [this](const Button& button) { return HasFocus(button); };
    if (std::ranges::none_of(buttons_, hasFocus)) SlideOut(pane);
}

// The first click gives the pane the focus, so that it stays; the second puts it away.
void CAutoHideBar::OnClicked(CPinDockBar& pane) {
    const Button& button = *std::ranges::find(buttons_, &pane, &Button::pane);
    if (HasFocus(button)) {
        Q_EMIT Escaped();
        button.frame->SlideIn(settings_.useAnimation);
    } else {
        SlideOut(pane);
        pane.FocusContent();
    }
}

void CAutoHideBar::SlideInIfLeft() {
    for (const Button& button : buttons_) {
        if (!button.frame->IsOut()) continue;
        if (button.frame->IsHeldOut()) return; // its reach covers the strip
        button.frame->SlideIn(settings_.useAnimation);
    }
    watch_.stop();
}
