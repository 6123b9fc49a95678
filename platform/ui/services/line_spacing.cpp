#include "platform/ui/services/line_spacing.h"

#include <QFontInfo>
#include <QFontMetricsF>
#include <QLabel>
#include <QMessageBox>
#include <QTextBlockFormat>
#include <QTextCursor>
#include <QTextDocument>
#include <algorithm>

namespace plat {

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

} // namespace plat
