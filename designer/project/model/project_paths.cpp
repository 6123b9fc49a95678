#include "designer/project/model/project_paths.h"

#include "platform/base/files/file_names.h"

#include <algorithm>
#include <sys/stat.h>

#include <QDir>
#include <filesystem>

namespace {

FilePlace FindSlowly(const QString& path) {
    const std::string spelled = plat::SpellAsOnDisk(path.toStdString());
    std::error_code error;
    const std::string real = std::filesystem::weakly_canonical(spelled, error);
    return {QString::fromStdString(spelled), QString::fromStdString(error ? spelled : real)};
}

bool LeadsUp(const QString& relativePath) {
    return relativePath.startsWith("../");
}

} // namespace

QString StemOf(const QString& path) {
    return RemoveFileExtension(GetFileNameOfPath(path));
}

QString WithEndSlash(const QString& path) {
    return path.endsWith('/') ? path : path + '/';
}

bool IsGoodFileName(const QString& name) {
    return std::ranges::none_of(QStringView(u"\\/:,;*?\"<>|"), [&](QChar c) { return name.contains(c); });
}

bool HasScriptExtension(const QString& path) {
    const QString start = GetFileExtension(path).left(3).toLower();
    return start == "ozr" || start == "ozx";
}

FilePlace PlaceFinder::Find(const QString& path) {
    const QString whole = QDir::cleanPath(path.startsWith('/') ? path : QDir::current().filePath(path));
    const QString folderPath = GetFolderOfPath(whole), name = GetFileNameOfPath(whole);
    FilePlace& folder = folders_[folderPath];
    if (folder.path.isEmpty()) {
        const FilePlace found = FindSlowly(folderPath);
        folder = {WithEndSlash(found.path), WithEndSlash(found.key)};
    }
    const QString spelled = folder.path + name;
    struct stat status;
    const bool isPlain = lstat(spelled.toUtf8().constData(), &status) == 0 && !S_ISLNK(status.st_mode);
    return isPlain ? FilePlace{spelled, folder.key + name} : FindSlowly(spelled);
}

QString FileKey(const QString& path) {
    return PlaceFinder().Find(path).key;
}

QString RelativePath(const QString& folder, const QString& path) {
    const QString plain = QDir(folder).relativeFilePath(path);
    if (!LeadsUp(plain)) return plain;
    // One of the two may have been reached through a link.
    const QString real =
        QDir(FileKey(folder))
            .relativeFilePath(FileKey(GetFolderOfPath(path)) + '/' + GetFileNameOfPath(path));
    return LeadsUp(real) ? plain : real;
}

QString SideFileOf(const QString& projectFile, const QString& user) {
    return GetFolderOfPath(projectFile) + user + '_' + StemOf(projectFile) + ".ylm";
}
