#include "designer/base/files/paths.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/error_message.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/plain_files.h"
#include "platform/base/text/twin_characters.h"

#include <QDir>
#include <QFileInfo>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// The size of the path when its last name has no point.
qsizetype PlaceOfExtension(const QString& path) {
    const qsizetype point = path.lastIndexOf('.');
    return point > path.lastIndexOf('/') ? point : path.size();
}

} // namespace

QString GetFolderOfPath(const QString& path) {
    return path.left(path.lastIndexOf('/') + 1);
}

QString GetFileNameOfPath(const QString& path) {
    return path.mid(path.lastIndexOf('/') + 1);
}

QString RemoveFileExtension(const QString& path) {
    return path.left(PlaceOfExtension(path));
}

QString GetFileExtension(const QString& path) {
    return path.mid(PlaceOfExtension(path) + 1);
}

QString UrlText(const QString& typed) {
    return FromNarrow(plat::NarrowPath(plat::WithTwins(typed.toStdString(), plat::TwinOfFiles)));
}

QString UrlPathOf(const QString& relativePath, const QString& folder) {
    if (!QFileInfo::exists(folder + relativePath)) return UrlText(relativePath);
    return FromNarrow(plat::UrlPath(relativePath.toStdString(), folder.toStdString()));
}

QString GetRelativePath(const QString& fromFolder, const QString& toPath) {
    if (!fromFolder.startsWith('/') || !toPath.startsWith('/')) return {};
    return QDir(fromFolder).relativeFilePath(toPath);
}

QString GetFullPathResolvingShortcut(QString path) {
    if (path.startsWith('"')) path = path.mid(1, path.lastIndexOf('"') - 1);
    const QFileInfo file(path);
    return file.exists() ? file.canonicalFilePath() : QDir::cleanPath(file.absoluteFilePath());
}

QString GetLongPathOnDisk(const QString& path) {
    const QString spelled = QString::fromStdString(plat::SpellAsOnDisk(QDir::cleanPath(path).toStdString()));
    return QFileInfo::exists(spelled) ? spelled : QString();
}

bool CreateFolderTree(const QString& folder) {
    return QDir().mkpath(folder);
}

bool IsReadOnly(const QString& path) {
    const std::string name = path.toStdString();
    struct stat status;
    if (stat(name.c_str(), &status) != 0) return false;
    return (status.st_mode & 0222) == 0 || access(name.c_str(), W_OK) != 0;
}

QString StampOf(const QString& path) {
    struct stat status;
    if (stat(path.toUtf8().constData(), &status) != 0) return {};
    return QString("%1 %2 %3.%4")
        .arg(status.st_ino)
        .arg(status.st_size)
        .arg(status.st_mtim.tv_sec)
        .arg(status.st_mtim.tv_nsec);
}

std::optional<std::string> ReadFileToString(const QString& path, bool quiet, QString* reason) {
    std::error_code error;
    std::optional<std::string> bytes =
        plat::ReadPlainFile(plat::SpellAsOnDisk(path.toStdString()), plat::noLimit, &error);
    if (bytes) return bytes;
    const QString why = QString::fromStdString(error.message());
    if (reason) *reason = why;
    if (!quiet) CErrorMessage::ShowMessage(13, path, why);
    return std::nullopt;
}

QString WriteSafeFile(const QString& path, std::string_view bytes, unsigned rights) {
    const std::error_code error = plat::WriteFile(plat::SpellAsOnDisk(path.toStdString()), bytes, rights);
    return error ? QString::fromStdString(error.message()) : QString();
}

bool WriteOrReport(const QString& path, std::string_view bytes) {
    const std::error_code error = plat::WriteFile(path.toStdString(), bytes);
    if (error) CErrorMessage::ShowMessage(13, path, QString::fromStdString(error.message()));
    return !error;
}
