#include "designer/debug/panes/object_find_dlg.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>

namespace {

constexpr int notFound = 9;

QCheckBox* AddOption(QFormLayout& form, std::string_view name) {
    auto* box = new QCheckBox(Tr(name));
    NameField(*box, name);
    form.addRow(box);
    return box;
}

} // namespace

bool ObjectSearch::Matches(const QString& name) const {
    const Qt::CaseSensitivity letters = matchesCase ? Qt::CaseSensitive : Qt::CaseInsensitive;
    return isWholeName ? name.compare(text, letters) == 0 : name.contains(text, letters);
}

ObjectFindDlg::ObjectFindDlg(std::function<bool(const ObjectSearch&)> findNext, QWidget* parent)
    : QDialog(parent) {
    setObjectName("objectFind");
    setWindowTitle(WithoutMnemonic(Tr("watch.find")));
    setAttribute(Qt::WA_DeleteOnClose);
    auto* form = new QFormLayout(this);
    auto* text = new QLineEdit;
    AddField(*form, "objectFind.text", text);
    const QCheckBox* whole = AddOption(*form, "objectFind.whole");
    const QCheckBox* letters = AddOption(*form, "objectFind.case");
    const QCheckBox* up = AddOption(*form, "objectFind.up");
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Close);
    QPushButton* next = buttons->addButton(Tr("objectFind.next"), QDialogButtonBox::AcceptRole);
    form->addRow(buttons);
    buttons->button(QDialogButtonBox::Close)->setAutoDefault(false);
    next->setDefault(true);
    next->setEnabled(false);
    connect(text, &QLineEdit::textChanged, next,
            [next](const QString& now) { next->setEnabled(!now.isEmpty()); });
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    connect(buttons, &QDialogButtonBox::accepted, this, [=] {
        if (findNext({text->text(), whole->isChecked(), letters->isChecked(), up->isChecked()})) return;
        CErrorMessage::ShowMessage(notFound, text->text());
        text->setFocus();
        text->selectAll();
    });
}
