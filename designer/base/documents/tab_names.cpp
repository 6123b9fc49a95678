#include "designer/base/documents/tab_names.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

// The project's name comes in when several have open files, the folder's when two files still have one name.
QStringList ShortestNames(std::span<const NamedFile> files) {
    const bool isOneProject = std::ranges::all_of(
        files, [&](const NamedFile& each) { return each.name.project == files.front().name.project; });
    const auto nameOf = [&](const NamedFile& file, const QString& folder) {
        const QString& project = file.name.project;
        return (isOneProject || project.isEmpty() ? QString() : project + ':') + folder + file.name.file;
    };
    QStringList plain, names;
    for (const NamedFile& file : files) plain << nameOf(file, {});
    for (const NamedFile& file : files) {
        const QString& name = plain[names.size()];
        const bool isAmbiguous = plain.count(name) > 1 && !file.path.isEmpty();
        names << (isAmbiguous ? nameOf(file, QFileInfo(file.path).dir().dirName() + '/') : name);
    }
    return names;
}
