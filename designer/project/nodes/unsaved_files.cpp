#include "designer/project/nodes/unsaved_files.h"

#include "designer/base/texts/texts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>

namespace {

// In its file: the kind, a blank and the name, a line end, and the bytes.
struct UnsavedFile {
    QString place;
    const PjKind* kind;
    QString name;
    std::string bytes;
};

QString FolderFor(const CProject& project) {
    const QByteArray key = FileKey(project.FilePath()).toUtf8();
    return project.Root().GetServices().places.dataFolder + "/unsaved/" +
           QCryptographicHash::hash(key, QCryptographicHash::Sha1).toHex();
}

std::vector<UnsavedFile> UnsavedFilesOf(const CProject& project) {
    std::vector<UnsavedFile> files;
    for (const QFileInfo& entry :
         QDir(FolderFor(project)).entryInfoList(QDir::Files, QDir::Time | QDir::Reversed)) {
        const std::string content = ReadFileToString(entry.filePath(), true).value_or("");
        const size_t blank = content.find(' '), lineEnd = content.find('\n');
        if (blank > lineEnd || lineEnd == content.npos) continue;
        const PjKind* kind = KindOfElement(QString::fromStdString(content.substr(0, blank)));
        const std::string name = content.substr(blank + 1, lineEnd - blank - 1);
        if (kind)
            files.push_back(
                {entry.filePath(), kind, QString::fromStdString(name), content.substr(lineEnd + 1)});
    }
    return files;
}

} // namespace

std::error_code KeepUnsavedFile(std::optional<plat::TempFile>& place, const CPjFile& file,
                                const QString& name, std::string_view bytes) {
    const QString folder = FolderFor(file.Project());
    try {
        CreateFolderTree(folder);
        if (!place) place.emplace("", folder.toStdString());
    } catch (const std::system_error& failure) {
        return failure.code();
    }
    std::string head = file.Kind().element + (' ' + name.toStdString()) + '\n';
    return plat::WriteFile(place->Name(), head.append(bytes));
}

void OfferUnsavedFiles(CProject& project) {
    const std::vector<UnsavedFile> files = UnsavedFilesOf(project);
    if (files.empty()) return;
    QStringList names;
    for (const UnsavedFile& file : files) names << file.name;
    enum { open, drop, later };
    const int answer =
        AskChoice(Tr("project.unsavedFiles", project.GetName(), names.join('\n')),
                  {Tr("project.openUnsaved"), Tr("project.dropUnsaved"), Tr("project.later")}, open);
    if (answer == later) return;
    for (const UnsavedFile& file : files)
        if (answer == drop || project.AddUnsavedFile(file.kind->type, file.name, file.bytes))
            QFile::remove(file.place);
}

void NameKeptTexts(CProject& project) {
    for (const CPjFile* file : project.Files())
        if (file->HasKeptText())
            project.Root().Output().Line(Tr("project.keptText", file->Path()), OutputStyle::Failure);
}
