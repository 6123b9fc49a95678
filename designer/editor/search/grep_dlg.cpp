#include "designer/editor/search/grep_dlg.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/base/widgets/history_combo.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QFormLayout>
#include <QPushButton>
#include <QToolButton>

namespace {

constexpr int longestFindText = 100, longestFileTypes = 200, longestFolder = 250;

} // namespace

CGrepDlg::CGrepDlg(QWidget& parent, const QString& text, const QString& folder, const SearchState& state,
                   const DesignerSettings& settings)
    : SearchDialog(parent, "search.filesTitle", text, settings.findTexts, state.options),
      fileTypes_(AddCombo("search.fileTypes", settings.findFiles, {})),
      folder_(AddCombo("search.folder", settings.findFolders, folder)),
      subfolders_(AddOption("search.subfolders", state.includesSubfolders)) {
    wraps_->hide();
    hasEscapes_->setText(Tr("search.escapesInFiles"));
    AddBrowseButton();
    connect(AddButton("search.find"), &QPushButton::clicked, this, &CGrepDlg::Confirm);
    Finish();
}

void CGrepDlg::AddBrowseButton() {
    auto* browse = new QToolButton;
    browse->setIcon(Icon("folder-open"));
    NameField(*browse, "search.browse");
    browse->setToolTip(browse->accessibleName());
    auto* row = new QHBoxLayout;
    fields_->removeWidget(folder_);
    fields_->setLayout(fields_->rowCount() - 1, QFormLayout::FieldRole, row);
    row->addWidget(folder_, 1);
    row->addWidget(browse);
    connect(browse, &QToolButton::clicked, this, [this] {
        if (const auto chosen = AskFolder(Tr("search.browse"), folder_->currentText()))
            folder_->setEditText(*chosen);
    });
}

void CGrepDlg::Confirm() {
    if (!IsShortEnough(*text_, longestFindText) || !IsShortEnough(*fileTypes_, longestFileTypes) ||
        !IsShortEnough(*folder_, longestFolder))
        return;
    if (Text().isEmpty() || Folder().isEmpty())
        ShowBox(Tr("search.fieldsMissing"));
    else
        accept();
}

QString CGrepDlg::FileTypes() const {
    return fileTypes_->currentText();
}

QString CGrepDlg::Folder() const {
    QString folder = folder_->currentText();
    while (folder.size() > 1 && folder.endsWith('/')) folder.chop(1);
    return folder;
}

bool CGrepDlg::IncludesSubfolders() const {
    return subfolders_->isChecked();
}
