#include "designer/editor/documents/rescued_text.h"

#include "designer/base/files/paths.h"
#include "designer/base/services.h"

#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>

namespace {

QString FolderFor(const Places& places, const QString& project) {
    const QByteArray key = GetFullPathResolvingShortcut(project).toUtf8();
    return places.dataFolder + "/unsaved/" +
           (project.isEmpty() ? "other" : QCryptographicHash::hash(key, QCryptographicHash::Sha1).toHex());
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

} // namespace

std::error_code RescueCopy::Write(const Places& places, const RescuedText& text) {
    const QString folder = FolderFor(places, text.project);
    try {
        CreateFolderTree(folder);
        if (!place_) place_.emplace("", folder.toStdString());
    } catch (const std::system_error& failure) {
        return failure.code();
    }
    return WriteCopy(place_->Name(), text);
}

// The same text gets the same name, so it is there once however often it is kept.
std::error_code KeepForOffer(const Places& places, const RescuedText& text) {
    const QString folder = FolderFor(places, text.project);
    const QByteArray content = text.name.toUtf8() + '\n' + QByteArray::fromStdString(text.bytes);
    const QByteArray name = QCryptographicHash::hash(content, QCryptographicHash::Sha1).toHex();
    try {
        CreateFolderTree(folder);
    } catch (const std::system_error& failure) {
        return failure.code();
    }
    return WriteCopy((folder + '/' + name).toStdString(), text);
}

std::vector<FoundRescue> FindRescued(const Places& places, const QString& project) {
    std::vector<FoundRescue> found;
    const QDir folder(FolderFor(places, project));
    for (const QFileInfo& entry : folder.entryInfoList(QDir::Files, QDir::Time | QDir::Reversed)) {
        const std::string content = ReadFileToString(entry.filePath(), true).value_or("");
        const size_t blank = content.find(' '), lineEnd = content.find('\n');
        if (blank > lineEnd || lineEnd == content.npos) continue;
        const auto part = [&](size_t begin, size_t end) {
            return QString::fromStdString(content.substr(begin, end - begin));
        };
        found.push_back({entry.filePath(),
                         {.project = project,
                          .kind = part(0, blank),
                          .name = part(blank + 1, lineEnd),
                          .bytes = content.substr(lineEnd + 1),
                          .time = entry.lastModified()}});
    }
    return found;
}
