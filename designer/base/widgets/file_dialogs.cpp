#include "designer/base/widgets/file_dialogs.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "platform/ui/services/boxes.h"

#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QLineEdit>
#include <QListView>
#include <QSettings>
#include <QTimer>
#include <algorithm>

namespace {

// Qt stores the looks of its last dialog for all programs. Ours are no concern of theirs.
class KeptLooks {
public:
    explicit KeptLooks(const QStringList& names) {
        settings_.beginGroup("FileDialog");
        for (const QString& name : names) values_.emplace_back(name, settings_.value(name));
    }
    ~KeptLooks() {
        for (const auto& [name, value] : values_) {
            if (value.isValid())
                settings_.setValue(name, value);
            else
                settings_.remove(name);
        }
    }

private:
    QSettings settings_{QSettings::UserScope, "QtProject"};
    std::vector<std::pair<QString, QVariant>> values_;
};

// Qt's own dialog, held in a folder and below it.
class CCustomFileDlg : public QFileDialog {
public:
    void StayIn(const QString& folder) {
        top_ = QDir::cleanPath(folder);
        setOption(DontUseNativeDialog);
        setSidebarUrls({QUrl::fromLocalFile(top_)});
        connect(this, &QFileDialog::directoryEntered, this, [this](const QString& entered) {
            if (!IsAllowed(entered)) setDirectory(top_);
        });
    }

    // Who types another name keeps the ending. The desktop's own dialogs do it themselves.
    void SelectBaseName() {
        auto* field = findChild<QLineEdit*>("fileNameEdit");
        const qsizetype end = field ? field->text().lastIndexOf('.') : -1;
        if (end <= 0) return;
        keptEnding_ = field->text().sliced(end);
        field->setSelection(0, int(end));
    }

    void accept() override {
        MeanEndingOnce();
        plat::AddMissingEnding(*this);
        PreferTypedNames();
        if (std::ranges::all_of(selectedFiles(), [this](const QString& path) { return IsAllowed(path); }))
            return QFileDialog::accept();
        ShowBox(Tr("path.outside", top_));
    }

private:
    // Typing "menu.ozr" before the kept ".ozr" is no wish for both.
    void MeanEndingOnce() {
        auto* field = findChild<QLineEdit*>("fileNameEdit");
        if (field && !keptEnding_.isEmpty() && field->isModified() &&
            field->text().endsWith(keptEnding_ + keptEnding_, Qt::CaseInsensitive))
            field->setText(field->text().chopped(keptEnding_.size()));
    }

    // Qt answers with the rows of its list, whose filter may hide some of the names.
    void PreferTypedNames() {
        const auto* field = findChild<QLineEdit*>("fileNameEdit");
        const auto* list = findChild<QListView*>("listView");
        if (field && list && field->text().count('"') / 2 > list->selectionModel()->selectedRows().size())
            list->selectionModel()->clearSelection();
    }

    bool IsAllowed(const QString& path) const {
        return top_.isEmpty() || top_ == "/" || (QDir::cleanPath(path) + '/').startsWith(top_ + '/');
    }

    QString top_;
    QString keptEnding_;
};

QStringList Ask(const FileRequest& request, QFileDialog::FileMode mode, QString* chosenFilter = nullptr) {
    const QStringList ours{"treeViewHeader", "sidebarWidth"}, places{"shortcuts"};
    const KeptLooks looks(request.staysInFolder ? ours + places : ours);
    CCustomFileDlg dialog;
    if (request.staysInFolder) dialog.StayIn(request.folder);
    dialog.setWindowTitle(request.title);
    dialog.setFileMode(mode);
    dialog.setOption(QFileDialog::ShowDirsOnly, mode == QFileDialog::Directory);
    dialog.setAcceptMode(mode == QFileDialog::AnyFile ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog.setDefaultSuffix(request.defaultExtension);
    // A name without an ending gets that of the chosen filter.
    QObject::connect(&dialog, &QFileDialog::filterSelected, [&](const QString& filter) {
        const QString ending = filter.section("(*.", 1).section(')', 0, 0).section(' ', 0, 0);
        if (!request.defaultExtension.isEmpty())
            dialog.setDefaultSuffix(ending.isEmpty() || ending.contains('*') ? request.defaultExtension
                                                                             : ending);
    });
    if (!request.filters.isEmpty()) {
        dialog.setNameFilters(request.filters);
        dialog.selectNameFilter(request.filters.value(request.filter));
    }
    if (!request.folder.isEmpty()) dialog.setDirectory(request.folder);
    // Of a path into a folder that has gone Qt offers all but the first "/", which would lead elsewhere.
    const QFileInfo proposed(request.name);
    const bool leadsNowhere = proposed.isAbsolute() && !proposed.dir().exists();
    if (!request.name.isEmpty()) dialog.selectFile(leadsNowhere ? proposed.fileName() : request.name);
    const int line = dialog.fontMetrics().height();
    dialog.resize(line * 52, line * 32);
    plat::TidyUp(dialog);
    if (mode == QFileDialog::AnyFile) QTimer::singleShot(0, &dialog, &CCustomFileDlg::SelectBaseName);
    if (!RunDialog(dialog)) return {};
    if (chosenFilter) *chosenFilter = dialog.selectedNameFilter();
    return dialog.selectedFiles();
}

std::optional<QString> First(const QStringList& paths) {
    return paths.isEmpty() ? std::nullopt : std::optional(paths.first());
}

} // namespace

std::optional<QString> AskFileToOpen(const FileRequest& request) {
    return First(Ask(request, QFileDialog::ExistingFile));
}

QStringList AskFilesToOpen(const FileRequest& request) {
    return Ask(request, QFileDialog::ExistingFiles);
}

std::optional<QString> AskFileToSave(const FileRequest& request, QString* chosenFilter) {
    return First(Ask(request, QFileDialog::AnyFile, chosenFilter));
}

std::optional<QString> AskFolder(const QString& title, const QString& initialFolder) {
    return First(Ask({.title = title, .folder = initialFolder}, QFileDialog::Directory));
}
