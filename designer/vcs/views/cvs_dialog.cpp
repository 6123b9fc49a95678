#include "designer/vcs/views/cvs_dialog.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"

#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QFileInfo>
#include <QGroupBox>
#include <QPushButton>

namespace {

template <class Button>
Button* AddButton(QFormLayout& form, std::string_view name, bool isChecked) {
    auto* button = new Button(Tr(name));
    NameField(*button, name);
    form.addRow(button);
    button->setChecked(isChecked);
    return button;
}

} // namespace

CvsDialog::CvsDialog(std::string_view title, QWidget* parent, std::string_view okText)
    : QDialog(parent), mainForm_(new QFormLayout), form_(mainForm_) {
    setWindowTitle(Tr(title));
    QDialogButtonBox* buttons = MakeDialogButtons(*this);
    if (!okText.empty()) buttons->button(QDialogButtonBox::Ok)->setText(Tr(okText));
    auto* column = new QVBoxLayout(this);
    column->addStrut(fontMetrics().horizontalAdvance('x') * 56);
    column->addLayout(mainForm_, 1);
    column->addWidget(buttons);
}

void CvsDialog::accept() {
    if (OnOK()) QDialog::accept();
}

QLineEdit* CvsDialog::AddText(std::string_view name, int limit, const QString& text) {
    auto* field = new QLineEdit(text);
    field->setMaxLength(limit);
    AddField(*form_, name, field);
    return field;
}

PathEdit* CvsDialog::AddPath(std::string_view name, PathEdit::Kind kind, const QString& path, int limit) {
    auto* field = new PathEdit(kind);
    field->Field().setMaxLength(limit);
    field->SetPath(path);
    AddField(*form_, name, field);
    return field;
}

QCheckBox* CvsDialog::AddCheck(std::string_view name, bool isChecked) {
    return AddButton<QCheckBox>(*form_, name, isChecked);
}

QRadioButton* CvsDialog::AddRadio(std::string_view name, bool isChecked) {
    return AddButton<QRadioButton>(*form_, name, isChecked);
}

void CvsDialog::AddFact(std::string_view name, const QString& text) {
    auto* label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    AddField(*form_, name, label);
}

void CvsDialog::BeginGroup(std::string_view name) {
    auto* group = new QGroupBox(Tr(name));
    form_ = new QFormLayout(group);
    mainForm_->addRow(group);
}

void CvsDialog::EnableRows(std::initializer_list<QWidget*> fields, bool isEnabled) {
    for (QWidget* field : fields) field->setEnabled(isEnabled);
}

RevisionChoice CvsDialog::RevisionFields::Choice() const {
    return {tag->text().trimmed(), date->text().trimmed(), force->isChecked()};
}

bool CvsDialog::RevisionFields::Check() const {
    const RevisionChoice choice = Choice();
    if (choice.date.isEmpty()) return true;
    if (!choice.tag.isEmpty()) return Refuse(Tr("cvs.tagAndDate"), tag);
    return IsCvsDate(choice.date) || Refuse(Tr("cvs.badDate"), date);
}

bool CvsDialog::Refuse(const QString& message, QWidget* field) {
    ShowBox(message);
    field->setFocus();
    return false;
}

bool CvsDialog::CheckFolder(PathEdit& field) {
    const QString path = field.Path();
    if (path.isEmpty()) return Refuse(Tr("cvs.enterExisting"), &field);
    if (!QFileInfo::exists(path)) return Refuse(Tr("path.missing", path), &field);
    return QFileInfo(path).isDir() || Refuse(Tr("cvs.notAFolder", path), &field);
}
