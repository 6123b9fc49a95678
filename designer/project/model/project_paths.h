// Paths between the project's files, the designer and the disk.
#pragma once

#include "designer/base/files/paths.h"

#include <QHash>
#include <QString>

// The host in the URLs of projects that are mapped to none. Only the test server answers for it.
inline constexpr char virtualHost[] = "yoxdesigner.invalid";

QString StemOf(const QString& path); // the name without its extension
QString WithEndSlash(const QString& path);

// Whether a project's or profile's name can be offered as the name of a file.
bool IsGoodFileName(const QString& name);

bool HasScriptExtension(const QString& path);

// A file under its two names.
struct FilePlace {
    QString path; // absolute, in the letter case of the disk
    QString key;  // the same for all paths that lead to the file
};

// Remembers the folders that it has seen, so one of them serves one batch of paths.
class PlaceFinder {
public:
    FilePlace Find(const QString& path);

private:
    QHash<QString, FilePlace> folders_;
};

QString FileKey(const QString& path);

// As seen from the folder, with "/".
QString RelativePath(const QString& folder, const QString& path);

QString SideFileOf(const QString& projectFile, const QString& user);
