#include "designer/project/model/cvs_entries.h"

#include "designer/project/model/project_paths.h"
#include "platform/base/files/plain_files.h"

#include <QDir>
#include <chrono>
#include <filesystem>
#include <sys/stat.h>
#include <utility>

#include <QDirIterator>

namespace {

// Such as "Wed Jan  2 02:03:04 2008", in UTC.
bool HasOtherTime(const QString& path, const QString& time) {
    struct stat status;
    if (stat(path.toUtf8().constData(), &status) != 0) return false;
    std::tm parts{};
    char text[32];
    return !gmtime_r(&status.st_mtime, &parts) || !asctime_r(&parts, text) ||
           time.left(24) != QLatin1String(text, 24);
}

} // namespace

QStringList CvsEntries::Scan(const QString& folder) {
    QHash<QString, Folder> found;
    QStringList unreadable;
    QDirIterator books(folder, {"CVS"}, QDir::Dirs | QDir::Hidden, QDirIterator::Subdirectories);
    while (books.hasNext()) {
        const QString book = QDir::cleanPath(books.next()), path = book + "/Entries", stamp = StampOf(path);
        if (stamp.isEmpty()) continue;
        Folder& now = found[GetFolderOfPath(book)] = folders_.value(GetFolderOfPath(book));
        if (std::exchange(now.stamp, stamp) == stamp) continue;
        if (const auto text = plat::ReadPlainFile(path.toStdString()))
            now.entries = Parse(QString::fromStdString(*text));
        else
            unreadable << path;
    }
    folders_ = found;
    return unreadable;
}

QHash<QString, CvsEntries::Entry> CvsEntries::Parse(const QString& text) {
    QHash<QString, Entry> entries;
    for (const QString& line : text.split('\n')) {
        const QStringList fields = line.split('/');
        if (fields.size() < 3 || fields[0] == "D" || entries.contains(fields[1])) continue;
        entries[fields[1]] = {fields[2], fields.value(3), !fields.value(5).trimmed().isEmpty()};
    }
    return entries;
}

CvsEntries::Entry CvsEntries::EntryOf(const QString& path) const {
    return folders_.value(GetFolderOfPath(path)).entries.value(GetFileNameOfPath(path));
}

// What was merged, or waits to be added, has a remark in place of a time.
bool CvsEntries::IsCommitted(const QString& path) const {
    const Entry entry = EntryOf(path);
    return !entry.revision.isEmpty() && !HasOtherTime(path, entry.time);
}

// The client neither commits nor overwrites a file that still has the time of its conflict, which stands
// behind "Result of merge+".
void CvsEntries::EndConflict(const QString& path) const {
    if (HasOtherTime(path, EntryOf(path).time.section('+', 1))) return;
    const std::string file = path.toStdString();
    std::error_code failure;
    const auto time = std::filesystem::last_write_time(file, failure);
    if (!failure) std::filesystem::last_write_time(file, time - std::chrono::seconds(1), failure);
}

FileVersion CvsEntries::VersionOf(const QString& path) const {
    const Entry entry = EntryOf(path);
    if (entry.revision.isEmpty()) return {VersionState::Unknown};
    if (entry.revision.startsWith('-')) return {VersionState::Removed};
    if (entry.revision == "0") return {VersionState::Added};
    const bool isMerged = entry.time.startsWith('R');
    const bool isChanged = !isMerged && HasOtherTime(path, entry.time);
    if (entry.isSticky)
        return {isChanged ? VersionState::StickyChanged : VersionState::StickyUnchanged, entry.revision};
    if (isMerged) return {VersionState::Merged};
    return {isChanged ? VersionState::Changed : VersionState::Unchanged};
}
