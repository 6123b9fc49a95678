#include "designer/editor/documents/rescued_text.h"

#include "designer/base/files/paths.h"
#include "designer/base/services.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>
#include <sys/stat.h>

namespace {

constexpr char projectNote[] = "/.project"; // names the project file

QString AllFolders(const Places& places) {
    return places.dataFolder + "/unsaved/";
}

QString FolderFor(const Places& places, const QString& project) {
    const QByteArray key = GetFullPathResolvingShortcut(project).toUtf8();
    return AllFolders(places) +
           (project.isEmpty() ? "other" : QCryptographicHash::hash(key, QCryptographicHash::Sha1).toHex());
}

QString MakeFolderFor(const Places& places, const QString& project) {
    const QString folder = FolderFor(places, project);
    CreateFolderTree(folder);
    if (const QString note = folder + projectNote; !project.isEmpty() && !QFileInfo::exists(note))
        plat::WriteFile(note.toStdString(), project.toStdString(), 0600);
    return folder;
}

// Ends the copy's name. Another folder can get the name of the file's own one, with a file of the same name.
QString EndingFor(const QString& name) {
    struct stat folder;
    const bool isThere =
        name.startsWith('/') && stat(GetFolderOfPath(name).toUtf8().constData(), &folder) == 0;
    return isThere ? '.' + QString::number(folder.st_ino) : QString();
}

// The kind, a blank and the name, a line end, and the bytes.
std::error_code WriteCopy(const std::string& place, const RescuedText& text) {
    const std::error_code error =
        plat::WriteFile(place, (text.kind + ' ' + text.name + '\n').toStdString() + text.bytes, 0600);
    if (QFile copy(QString::fromStdString(place));
        !error && text.time.isValid() && copy.open(QFile::ReadWrite))
        copy.setFileTime(text.time, QFileDevice::FileModificationTime);
    return error;
}

// The oldest first.
void AddRescued(const QString& folder, const QString& project, std::vector<FoundRescue>& found) {
    for (const QFileInfo& entry : QDir(folder).entryInfoList(QDir::Files, QDir::Time | QDir::Reversed)) {
        const std::string content = ReadFileToString(entry.filePath(), true).value_or("");
        const size_t blank = content.find(' '), lineEnd = content.find('\n');
        if (blank > lineEnd || lineEnd == content.npos) continue;
        const auto part = [&](size_t begin, size_t end) {
            return QString::fromStdString(content.substr(begin, end - begin));
        };
        const QString name = part(blank + 1, lineEnd), ending = entry.suffix();
        const bool isElsewhere = !ending.isEmpty() && '.' + ending != EndingFor(name);
        found.push_back({entry.filePath(),
                         {.project = project,
                          .kind = part(0, blank),
                          .name = name,
                          .bytes = content.substr(lineEnd + 1),
                          .time = isElsewhere ? QDateTime::fromSecsSinceEpoch(0) : entry.lastModified()}});
    }
}

} // namespace

std::error_code RescueCopy::Write(const Places& places, const RescuedText& text) {
    try {
        const QString folder = MakeFolderFor(places, text.project);
        if (!place_) place_.emplace(EndingFor(text.name).toStdString(), folder.toStdString());
    } catch (const std::system_error& failure) {
        return failure.code();
    }
    return WriteCopy(place_->Name(), text);
}

// The same text gets the same name, so it is there once however often it is kept.
std::error_code KeepForOffer(const Places& places, const RescuedText& text) {
    const QByteArray content = text.name.toUtf8() + '\n' + QByteArray::fromStdString(text.bytes);
    const QByteArray name = QCryptographicHash::hash(content, QCryptographicHash::Sha1).toHex();
    try {
        const QString folder = MakeFolderFor(places, text.project);
        return WriteCopy((folder + '/' + name + EndingFor(text.name)).toStdString(), text);
    } catch (const std::system_error& failure) {
        return failure.code();
    }
}

std::vector<FoundRescue> FindRescued(const Places& places, const QString& project) {
    std::vector<FoundRescue> found;
    AddRescued(FolderFor(places, project), project, found);
    if (!project.isEmpty()) return found;
    for (const QFileInfo& folder :
         QDir(AllFolders(places)).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        const std::optional<std::string> owner = ReadFileToString(folder.filePath() + projectNote, true);
        if (owner && !QFileInfo::exists(QString::fromStdString(*owner)))
            AddRescued(folder.filePath(), project, found);
    }
    return found;
}
