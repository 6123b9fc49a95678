#include "designer/frame/tools/gen_doc_dlg.h"

#include "designer/base/settings/profile.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/path_edit.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDir>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>

CGenDocDlg::CGenDocDlg(const DocumentGenerator& generator, const QString& subject, QWidget* parent)
    : QDialog(parent),
      format_(new QComboBox),
      folder_(new PathEdit(PathEdit::Folder)),
      regenerates_(new QCheckBox(Tr("generate.images"))) {
    setWindowTitle(Tr("generate.title"));
    auto* description = new QLabel(generator.description);
    description->setTextFormat(Qt::PlainText);
    description->setWordWrap(true);
    format_->addItems(generator.formats);
    folder_->Field().setMaxLength(256);
    folder_->SetPath(GetProfileString("GenDocDlg", "OutFolder"));
    regenerates_->setChecked(true);
    NameField(*regenerates_, "generate.images");
    QDialogButtonBox* buttons = MakeDialogButtons(*this);
    auto* form = new QFormLayout(this);
    form->addRow(description);
    auto* covered = new QLabel(subject);
    covered->setTextFormat(Qt::PlainText);
    AddField(*form, "generate.subject", covered);
    AddField(*form, "generate.folder", folder_);
    AddField(*form, "generate.format", format_);
    form->addRow(QString(), regenerates_);
    form->addRow(buttons);
    // Without a folder the documents would land in the root of the file system.
    const auto check = [this, buttons] {
        buttons->button(QDialogButtonBox::Ok)->setEnabled(!folder_->Path().isEmpty());
    };
    connect(folder_, &PathEdit::Changed, this, check);
    check();
}

DocumentRequest CGenDocDlg::Request() const {
    return {.outputFolder = QDir::cleanPath(QDir(folder_->Path()).absolutePath()) + '/',
            .format = format_->currentText(),
            .regeneratesImages = regenerates_->isChecked()};
}

void CGenDocDlg::accept() {
    ProfileWriter().SetString("GenDocDlg", "OutFolder", folder_->Path());
    QDialog::accept();
}
