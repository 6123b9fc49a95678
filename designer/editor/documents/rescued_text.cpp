#include "designer/editor/documents/rescued_text.h"

#include "designer/base/files/paths.h"
#include "designer/base/services.h"
#include "platform/base/files/files.h"

#include <QDir>
#include <QFileInfo>
#include <QUuid>

namespace {

QString FolderOf(const Places& places) {
    return places.dataFolder + "/unsaved";
}

// A line for each name, then the content. None for another file.
std::optional<RescuedText> ReadCopy(const QString& path) {
    const std::string content = ReadFileToString(path, true).value_or("");
    RescuedText found;
    size_t begin = 0;
    for (QString* name : {&found.project, &found.kind, &found.name, &found.version}) {
        const size_t end = content.find('\n', begin);
        if (end == content.npos) return {};
        *name = QString::fromStdString(content.substr(begin, end - begin));
        begin = end + 1;
    }
    found.content = content.substr(begin);
    return found;
}

} // namespace

std::error_code WriteRescued(const Places& places, const RescuedText& text, QString& place) {
    const QString names = QStringList{text.project, text.kind, text.name, text.version, {}}.join('\n');
    (void)CreateFolderTree(FolderOf(places)); // writing tells
    if (place.isEmpty()) place = FolderOf(places) + '/' + QUuid::createUuid().toString(QUuid::Id128);
    return plat::WriteFile(place.toStdString(), names.toStdString() + text.content, 0600);
}

std::vector<FoundRescue> FindRescued(const Places& places, const QString& project) {
    std::vector<FoundRescue> found;
    for (const QFileInfo& copy :
         QDir(FolderOf(places)).entryInfoList(QDir::Files, QDir::Time | QDir::Reversed)) {
        const std::optional<RescuedText> text = ReadCopy(copy.filePath());
        if (!text) continue;
        const bool isWanted = project.isEmpty() ? !QFileInfo::exists(text->project)
                                                : QFileInfo(text->project) == QFileInfo(project);
        if (isWanted) found.push_back({copy.filePath(), *text});
    }
    return found;
}
