#include "designer/base/widgets/dialog_parts.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/field_label.h"
#include "platform/ui/services/line_spacing.h"

#include <QAbstractTextDocumentLayout>
#include <QApplication>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QListWidget>
#include <QPainter>
#include <QTextDocument>

namespace {

class HintedList : public QListWidget {
public:
    explicit HintedList(QString hint) : hint_(std::move(hint)) {}

protected:
    void paintEvent(QPaintEvent* event) override {
        QListWidget::paintEvent(event);
        if (IsBlank()) PaintHint(*viewport(), hint_);
    }

private:
    bool IsBlank() const { // a filter may hide all rows
        int row = 0;
        while (row < count() && isRowHidden(row)) row++;
        return row == count();
    }

    QString hint_;
};

} // namespace

QDialogButtonBox* MakeDialogButtons(QDialog& dialog) {
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    return buttons;
}

void NameField(QWidget& field, std::string_view name) {
    field.setObjectName(FromUtf8(name));
    if (HasText(name)) field.setAccessibleName(WithoutMnemonic(Tr(name)));
    const std::string tip = std::string(name) + ".tip";
    if (HasText(tip)) field.setToolTip(Tr(tip));
}

void AddField(QFormLayout& form, std::string_view name, QWidget* field) {
    NameField(*field, name);
    form.addRow(new FieldLabel(Tr(name), *field), field);
}

HintLabel::HintLabel(const QString& text, QWidget* parent) : QLabel(text, parent) {
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    setBackgroundRole(QPalette::Base);
    setAutoFillBackground(true);
}

void HintLabel::paintEvent(QPaintEvent*) {
    PaintHint(*this, text());
}

void PaintHint(QWidget& surface, const QString& text) {
    constexpr int margin = 12;
    const QRect room = surface.rect().adjusted(margin, 0, -margin, 0);
    QTextDocument lines(text);
    lines.setDocumentMargin(0);
    lines.setDefaultFont(QApplication::font());
    lines.setDefaultTextOption(QTextOption(Qt::AlignCenter));
    lines.setTextWidth(room.width());
    plat::SpaceLines(lines);

    QAbstractTextDocumentLayout::PaintContext context;
    QColor grey = surface.palette().color(QPalette::Text);
    grey.setAlphaF(0.55f);
    context.palette.setColor(QPalette::Text, grey);
    QPainter painter(&surface);
    painter.translate(room.left(), (room.height() - lines.size().height()) / 2);
    lines.documentLayout()->draw(&painter, context);
}

QListWidget* NewHintedList(const QString& hint) {
    return new HintedList(hint);
}
