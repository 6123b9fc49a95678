#include "designer/project/dialogs/small_dialogs.h"

#include "designer/base/settings/secrets.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/base/widgets/path_edit.h"
#include "designer/project/dialogs/fields.h"
#include "designer/project/files/packaging.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "engine/io/files/file_proposal.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QDir>
#include <QFileInfo>
#include <QFormLayout>
#include <QLineEdit>

namespace {

class CAddBookmarkDlg : public QDialog {
public:
    CAddBookmarkDlg(const CPjBookmark* bookmark, QWidget* parent) : QDialog(parent) {
        const BookmarkFilter filter = bookmark ? bookmark->Filter() : BookmarkFilter();
        auto* form = new QFormLayout;
        AddField(*form, "project.bookmarkPath", folder_ = new PathEdit(PathEdit::Folder));
        if (bookmark) folder_->SetPath(bookmark->GetName());
        folder_->Field().setMaxLength(255);
        folder_->setEnabled(!bookmark);
        AddField(*form, "project.bookmarkFilter", patterns_ = NewLine(filter.patterns, 255));
        patterns_->setPlaceholderText("*.*");
        form->addRow("", hidden_ = NewCheck("project.showHidden", filter.showsHidden));
        form->addRow("", system_ = NewCheck("project.showSystem", filter.showsSystem));
        LayOutDialog(*this, bookmark ? "project.filterTitle" : "project.newBookmarkTitle", form);
    }

    BookmarkAnswer Answer() const {
        return {QDir::cleanPath(QFileInfo(folder_->Path()).absoluteFilePath()),
                {patterns_->text(), hidden_->isChecked(), system_->isChecked()}};
    }

    void accept() override {
        const QString path = folder_->Path();
        if (!folder_->isEnabled() || QFileInfo(path).isDir()) return QDialog::accept();
        if (path.isEmpty()) return Refuse(*folder_, "project.enterExisting");
        Refuse(*folder_, QFileInfo::exists(path) ? "project.isNoFolder" : "path.missing", path);
    }

private:
    PathEdit* folder_;
    QLineEdit* patterns_;
    QCheckBox *hidden_, *system_;
};

class PackingDlg : public QDialog {
public:
    PackingDlg(const PackingSettings& packing, QWidget* parent) : QDialog(parent) {
        auto* form = new QFormLayout;
        AddField(*form, "project.packKey", key_ = NewLine(packing.key, 20));
        key_->setEchoMode(QLineEdit::Password);
        key_->setPlaceholderText(Tr("project.packNoKey"));
        AddField(*form, "project.packMode", mode_ = new QComboBox);
        for (const int level : {0, 1, 2}) mode_->addItem(EncryptionModeText(level));
        mode_->setCurrentText(EncryptionModeText(packing.encryptionLevel));
        form->addRow("", comments_ = NewCheck("project.packCutsComments", packing.stripComments));
        LayOutDialog(*this, "project.packTitle", form);
    }

    PackingSettings Answer(const QString& path) const {
        return {path, key_->text(), mode_->currentIndex(), comments_->isChecked()};
    }

    void accept() override {
        CanStoreSecret(key_->text()) ? QDialog::accept() : Refuse(*key_, "project.badKey");
    }

private:
    QLineEdit* key_;
    QComboBox* mode_;
    QCheckBox* comments_;
};

// A side file that has come with the project may name what the next login starts.
QString LastArchive(const CProject& project) {
    const QString& path = project.Settings().packing.path;
    if (path.contains('\\')) return {}; // a folder of another system would become part of the name
    const std::string name = path.toStdString();
    const bool isOwn = ProjectConsent(project.Folder()).StrangerKey().isEmpty();
    return isOwn || ProposedFile(name, {project.Folder().toStdString()}) == name ? path : QString();
}

} // namespace

std::optional<QString> AskFolderName(QWidget& parent, const char* title, const QString& name) {
    QDialog dialog(&parent);
    auto* form = new QFormLayout;
    QLineEdit* field = NewLine(name, 64);
    AddField(*form, "project.folderName", field);
    LayOutDialog(dialog, title, form);
    field->selectAll();
    if (!RunDialog(dialog) || field->text().isEmpty()) return std::nullopt;
    return field->text();
}

std::optional<BookmarkAnswer> AskBookmark(QWidget& parent, const CPjBookmark* bookmark) {
    CAddBookmarkDlg dialog(bookmark, &parent);
    return RunDialog(dialog) ? std::optional(dialog.Answer()) : std::nullopt;
}

std::optional<PackingSettings> AskPacking(QWidget& parent, const CProject& project) {
    const QString last = LastArchive(project);
    FileRequest request =
        RequestFor("project.packTitle", {{"project.archiveFolder", "oza"}}, project.Folder(), last);
    if (last.isEmpty() && IsGoodFileName(project.GetName())) request.name = project.GetName() + ".oza";
    const std::optional<QString> path = AskFileToSave(request);
    if (!path) return std::nullopt;
    PackingDlg dialog(project.Settings().packing, &parent);
    return RunDialog(dialog) ? std::optional(dialog.Answer(*path)) : std::nullopt;
}
