#include "designer/base/widgets/path_edit.h"

#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/file_dialogs.h"

#include <QBoxLayout>
#include <QLineEdit>
#include <QToolButton>

PathEdit::PathEdit(Kind kind, QWidget* parent) : QWidget(parent), kind_(kind), field_(new QLineEdit) {
    auto* button = new QToolButton;
    button->setIcon(Icon("folder-open"));
    button->setToolTip(Tr("path.browse"));
    button->setAccessibleName(Tr("path.browse"));
    field_->setMinimumWidth(fontMetrics().horizontalAdvance('x') * 32);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(4);
    row->addWidget(field_);
    row->addWidget(button);
    setFocusProxy(field_);
    connect(field_, &QLineEdit::textChanged, this, &PathEdit::Changed);
    connect(button, &QToolButton::clicked, this, &PathEdit::Browse);
}

QString PathEdit::Path() const {
    return field_->text();
}

void PathEdit::SetPath(const QString& path) {
    field_->setText(path);
}

void PathEdit::Browse() {
    const auto chosen = kind_ == Folder ? AskFolder(Tr("path.chooseFolder"), Path())
                                        : AskFileToOpen({.title = Tr("path.chooseFile"), .name = Path()});
    if (!chosen) return;
    SetPath(*chosen);
    Q_EMIT Browsed();
}
