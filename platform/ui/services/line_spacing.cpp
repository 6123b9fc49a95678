#include "platform/ui/services/line_spacing.h"

#include <QFontInfo>
#include <QFontMetricsF>
#include <QLabel>
#include <QLayout>
#include <QMessageBox>
#include <QRegularExpression>
#include <QScreen>
#include <QStyle>
#include <QTextBlockFormat>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextEdit>
#include <QtMath>
#include <algorithm>
#include <memory>

namespace plat {

namespace {

// In a label, which may be as narrow as a third of the room.
bool Fits(const QString& text, const QFontMetrics& metrics, QSize room) {
    static const QRegularExpression space(QStringLiteral("\\s+"));
    const QStringList words = text.split(space);
    const QRect narrow(0, 0, room.width() / 3, 0);
    return metrics.boundingRect(narrow, Qt::TextWordWrap, text).height() <= room.height() &&
           std::ranges::all_of(
               words, [&](const QString& word) { return metrics.horizontalAdvance(word) <= room.width(); });
}

// What the screen leaves for the text, when there is also a title above the box.
QSize RoomForText(const QMessageBox& box, QLabel& label) {
    const int lineHeight = box.fontMetrics().lineSpacing(), widest = 30 * lineHeight;
    const QSize screen = box.screen()->availableSize();
    label.setMinimumSize(screen);
    const QSize around = box.layout()->totalMinimumSize() - screen;
    label.setMinimumSize(0, 0);
    return (screen - around - QSize(lineHeight, 3 * lineHeight)).boundedTo({widest, screen.height()});
}

} // namespace

void SpaceLines(QTextDocument& text) {
    constexpr double lineHeight = 140; // per cent of the letters' size
    const QFont font = text.defaultFont();
    const double own = QFontMetricsF(font).lineSpacing() / std::max(1, QFontInfo(font).pixelSize());
    QTextBlockFormat lines;
    lines.setLineHeight(std::max(100.0, lineHeight / own), QTextBlockFormat::ProportionalHeight);
    QTextCursor all(&text);
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(lines);
}

// A label has a document only when its text can be selected, and fills it when it is first measured.
void SpaceLines(QMessageBox& box) {
    auto* label = box.findChild<QLabel*>(QStringLiteral("qt_msgbox_label"));
    if (!label) return;
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    label->setFocusPolicy(Qt::NoFocus);
    label->heightForWidth(label->width());
    if (auto* text = label->findChild<QTextDocument*>()) SpaceLines(*text);
}

// The box's own label can neither scroll nor break a word. So a long text gets a view in its place.
void FitIntoScreen(QMessageBox& box) {
    auto* label = box.findChild<QLabel*>(QStringLiteral("qt_msgbox_label"));
    const QSize room = RoomForText(box, *label);
    if (Fits(box.text(), box.fontMetrics(), room)) return;
    auto* view = new QTextEdit;
    view->setFrameShape(QFrame::NoFrame);
    view->viewport()->setAutoFillBackground(false);
    view->setReadOnly(true);
    view->setPlainText(box.text());
    SpaceLines(*view->document());
    const int barWidth = view->style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    const std::unique_ptr<QTextDocument> text(view->document()->clone()); // the view lays out its own
    text->setTextWidth(room.width() - barWidth);
    view->setMinimumWidth(qCeil(text->idealWidth()) + barWidth);
    view->setFixedHeight(std::min(qCeil(text->size().height()), room.height()));
    delete box.layout()->replaceWidget(label, view);
    label->hide();
}

} // namespace plat
