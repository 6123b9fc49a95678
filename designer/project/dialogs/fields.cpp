#include "designer/project/dialogs/fields.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/field_label.h"
#include "designer/base/widgets/scrolled_page.h"
#include "designer/project/model/project_paths.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>
#include <QToolButton>
#include <algorithm>

namespace {

QBoxLayout* NewBox(QBoxLayout::Direction direction, std::initializer_list<QWidget*> widgets) {
    auto* box = new QBoxLayout(direction);
    for (QWidget* widget : widgets) widget ? box->addWidget(widget) : box->addStretch();
    return box;
}

} // namespace

void AddField(QFormLayout& form, const char* text, QWidget* field, QWidget* beside) {
    NameField(*field, text);
    form.addRow(new FieldLabel(Tr(text), *field), NewRow({field, beside}));
}

QLineEdit* NewLine(const QString& value, int limit) {
    auto* line = new QLineEdit(value);
    line->setMaxLength(std::max(limit, static_cast<int>(value.size()))); // a stored text is never cut
    line->setCursorPosition(0);
    return line;
}

QCheckBox* NewCheck(const char* text, bool isChecked) {
    auto* check = new QCheckBox(Tr(text));
    NameField(*check, text);
    check->setChecked(isChecked);
    return check;
}

QPushButton* NewButton(const char* text, std::function<void()> action) {
    auto* button = new QPushButton(Tr(text));
    NameField(*button, text);
    button->setAutoDefault(false);
    QObject::connect(button, &QPushButton::clicked, std::move(action));
    return button;
}

QWidget* NewIconButton(const char* icon, const char* text, std::function<void()> action) {
    auto* button = new QToolButton;
    button->setObjectName(text);
    button->setIcon(Icon(icon));
    button->setToolTip(Tr(text));
    button->setAccessibleName(Tr(text));
    QObject::connect(button, &QToolButton::clicked, std::move(action));
    return button;
}

QBoxLayout* NewRow(std::initializer_list<QWidget*> widgets) {
    return NewBox(QBoxLayout::LeftToRight, widgets);
}

QBoxLayout* NewColumn(std::initializer_list<QWidget*> widgets) {
    return NewBox(QBoxLayout::TopToBottom, widgets);
}

QWidget* NewGroup(const char* text, QLayout* content) {
    auto* group = new QGroupBox(Tr(text));
    group->setLayout(content);
    return group;
}

void Refuse(QWidget& field, const char* text, const QString& insert) {
    ShowBox(Tr(text, insert));
    field.setFocus();
}

void LayOutDialog(QDialog& dialog, const char* title, QLayout* content) {
    dialog.setWindowTitle(Tr(title));
    dialog.setObjectName(title);
    auto* column = new QVBoxLayout(&dialog);
    column->addLayout(content, 1);
    column->addWidget(MakeDialogButtons(dialog));
    dialog.resize(dialog.fontMetrics().height() * 30, 0);
    GrowToContent(dialog);
}

FileRequest RequestFor(const char* title, std::initializer_list<FileFilter> kinds, const QString& folder,
                       const QString& name) {
    FileRequest request;
    request.title = WithoutMnemonic(Tr(title));
    request.folder = folder;
    request.name = name;
    request.defaultExtension = kinds.begin()->extension;
    for (const auto& [text, extension] : kinds) request.filters << Tr(text) + " (*." + extension + ')';
    request.filters << Tr("project.allFiles") + " (*)";
    return request;
}

QString ProposedFileName(const QString& name, const QString& otherName, const QString& extension) {
    return (IsGoodFileName(name) ? name : otherName) + '.' + extension;
}
