#include "designer/project/dialogs/project_package_page.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/project/dialogs/add_url_dlg.h"
#include "designer/project/model/project.h"

#include <QBoxLayout>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <algorithm>

namespace {

QString Described(const ArchiveInformation& about) {
    const std::pair<const char*, QString> parts[] = {
        {"project.aboutDescription", about.description},
        {"project.aboutCompany", about.company},
        {"project.aboutCopyright", about.copyright},
        {"project.aboutVersion", about.version},
        {"project.aboutFormatVersion", about.archiveVersion},
        {"project.aboutRuntimeVersion", about.scriptVersion},
        {"project.aboutComment", about.comment},
    };
    QStringList lines;
    for (const auto& [heading, text] : parts) lines << Tr(heading) + '\n' + text + '\n';
    return lines.join('\n');
}

} // namespace

CProjectPackagePage::CProjectPackagePage(CProject& project)
    : SettingsPage(project),
      references_(project.Settings().references),
      before_(references_),
      list_(NewHintedList(Tr("project.noReferences"))),
      information_(new QPlainTextEdit) {
    NameField(*list_, "project.references");
    auto* title = new QLabel(Tr("project.references"));
    title->setBuddy(list_);
    information_->setReadOnly(true);
    information_->setPlaceholderText(Tr("project.noInformation"));
    information_->setTabChangesFocus(true);
    edit_ = NewButton("project.editReference", [this] { Edit(); });
    remove_ = NewButton("project.removeReference", [this] { Remove(); });
    up_ = NewIconButton("up", "project.referenceUp", [this] { Move(-1); });
    down_ = NewIconButton("down", "project.referenceDown", [this] { Move(1); });

    auto* column = new QVBoxLayout(this);
    column->addWidget(title);
    column->addWidget(list_, 2);
    column->addLayout(
        NewRow({NewButton("project.addReference", [this] { Add(); }), edit_, remove_, nullptr, up_, down_}));
    column->addWidget(new QLabel(Tr("project.archiveInformation")));
    column->addWidget(information_, 3);

    connect(list_, &QListWidget::itemSelectionChanged, this, &CProjectPackagePage::ShowSelected);
    connect(list_, &QListWidget::itemDoubleClicked, this, &CProjectPackagePage::Edit);
    // Later, since the list is still busy with the item that a refresh deletes.
    connect(list_, &QListWidget::itemChanged, this, &CProjectPackagePage::TakeChecks, Qt::QueuedConnection);
    RefreshList(0);
    setFocusProxy(list_);
}

void CProjectPackagePage::Cancel() {
    if (!isChanged_) return;
    references_ = before_;
    project_.RebuildClassModel();
}

void CProjectPackagePage::RefreshList(int selected) {
    project_.RebuildClassModel();
    list_->clear();
    for (const ARCREFERENCE& reference : references_) {
        const bool hasFailed = reference.use && !reference.loaded;
        auto* line = new QListWidgetItem(Icon(hasFailed ? "archive-failed" : "archive"), reference.url);
        line->setCheckState(reference.use ? Qt::Checked : Qt::Unchecked);
        list_->addItem(line);
    }
    list_->setCurrentRow(selected);
    ShowSelected();
}

void CProjectPackagePage::ShowSelected() {
    const int row = Selected();
    edit_->setEnabled(row >= 0);
    remove_->setEnabled(row >= 0);
    up_->setEnabled(row > 0);
    down_->setEnabled(row >= 0 && row < list_->count() - 1);
    information_->setPlainText(row < 0 ? QString() : Described(references_[row].information));
}

int CProjectPackagePage::Selected() const {
    const int row = list_->row(list_->selectedItems().value(0));
    return row < std::ssize(references_) ? row : -1;
}

void CProjectPackagePage::Add() {
    CAddUrlDlg dialog({}, this);
    if (!RunDialog(dialog)) return;
    const int row = std::max(Selected(), 0);
    references_.insert(references_.begin() + row, {dialog.Url()});
    Changed(row);
}

void CProjectPackagePage::Edit() {
    const int row = Selected();
    if (row < 0) return;
    CAddUrlDlg dialog(references_[row].url, this);
    if (!RunDialog(dialog)) return;
    references_[row].url = dialog.Url();
    Changed(row);
}

void CProjectPackagePage::Remove() {
    const int row = Selected();
    references_.erase(references_.begin() + row);
    Changed(row);
}

void CProjectPackagePage::Move(int step) {
    const int row = Selected();
    std::swap(references_[row], references_[row + step]);
    Changed(row + step);
}

void CProjectPackagePage::TakeChecks() {
    for (int row = 0; row < list_->count(); row++)
        references_[row].use = list_->item(row)->checkState() == Qt::Checked;
    Changed(-1);
}

void CProjectPackagePage::Changed(int selected) {
    isChanged_ = true;
    for (ARCREFERENCE& reference : references_) reference = {reference.url, reference.use};
    RefreshList(selected);
}
