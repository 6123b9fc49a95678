// What the "Entries" files of a working copy say about its files.
#pragma once

#include <QHash>
#include <QString>

enum class VersionState {
    Unchanged,
    Changed,
    Unknown, // not in the repository
    Merged,
    Removed,
    Added,
    StickyUnchanged,
    StickyChanged,
};

struct FileVersion {
    VersionState state = VersionState::Unchanged;
    QString revision{}; // of the two sticky states only

    bool operator==(const FileVersion&) const = default;
};

class CvsEntries {
public:
    // Reads what has changed in the folder and below it. Returns the files that could not be read.
    QStringList Scan(const QString& folder);

    bool HasFolder(const QString& folder) const { return folders_.contains(folder); } // with "/" at its end
    FileVersion VersionOf(const QString& path) const;
    bool IsCommitted(const QString& path) const; // as it lies here
    void EndConflict(const QString& path) const; // the file's content is what the user wants

private:
    struct Entry {
        QString revision, time;
        bool isSticky = false;
    };
    struct Folder {
        QString stamp; // of the file when it was read
        QHash<QString, Entry> entries;
    };

    static QHash<QString, Entry> Parse(const QString& text);
    Entry EntryOf(const QString& path) const;

    QHash<QString, Folder> folders_;
};
