#include "designer/editor/search/go_line_dlg.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/half_width.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/editor/styles/editor_properties.h"

#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>

CGoLineDlg::CGoLineDlg(QWidget& parent, std::string_view fieldName)
    : QDialog(parent.window()), form_(new QFormLayout), field_(new QLineEdit) {
    setWindowTitle(Tr("search.goToTitle"));
    QDialogButtonBox* buttons = MakeDialogButtons(*this);
    buttons->button(QDialogButtonBox::Ok)->setText(Tr("search.go"));
    auto* whole = new QVBoxLayout(this);
    whole->addLayout(form_);
    whole->addWidget(buttons);
    AddField(*form_, fieldName, field_);
    field_->setFocus();
}

std::optional<int> CGoLineDlg::Ask(QWidget& parent, int currentLine, int lineCount) {
    constexpr int mostDigits = 6;
    CGoLineDlg dialog(parent, "search.line");
    dialog.field_->setMaxLength(mostDigits);
    dialog.field_->setInputMethodHints(Qt::ImhDigitsOnly);
    AddField(*dialog.form_, "search.currentLine", new QLabel(QString::number(currentLine)));
    AddField(*dialog.form_, "search.lastLine", new QLabel(QString::number(lineCount)));
    if (!RunDialog(dialog)) return {};
    const int line = LeadingNumber(AsHalfWidth(dialog.field_->text()).toStdString());
    return line > 0 ? std::optional(line) : std::nullopt;
}

std::optional<QString> CGoLineDlg::AskOffset(QWidget& parent) {
    CGoLineDlg dialog(parent, "search.offset");
    return RunDialog(dialog) ? std::optional(AsHalfWidth(dialog.field_->text())) : std::nullopt;
}
