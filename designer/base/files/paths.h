// Paths, with "/", and whole files.
#pragma once

#include <QString>
#include <optional>
#include <string>
#include <string_view>

QString GetFolderOfPath(const QString& path); // with the "/" at its end
QString GetFileNameOfPath(const QString& path);
QString RemoveFileExtension(const QString& path);
QString GetFileExtension(const QString& path); // without the point
QString GetRelativePath(const QString& fromFolder, const QString& toPath);
QString GetFullPathResolvingShortcut(QString path); // without quotes, absolute, and behind all links
QString GetLongPathOnDisk(const QString& path);     // in the disk's letter case; empty when it is missing
[[nodiscard]] bool CreateFolderTree(const QString& folder); // true when it is there afterwards

// URLs are narrow text, which marks the letters that it lacks.
QString UrlText(const QString& typed);
// The path of a file in that folder. What names no file may have a query already.
QString UrlPathOf(const QString& relativePath, const QString& folder);

// Not writable for this user, or for nobody at all, which stops an administrator too.
bool IsReadOnly(const QString& path);

// Changes whenever the file is written; empty when it is missing.
QString StampOf(const QString& path);

// No value when the file cannot be read; message 13 then says why, unless quiet.
std::optional<std::string> ReadFileToString(const QString& path, bool quiet = false,
                                            QString* reason = nullptr);

// Whole or not at all. The reason of a failure, or an empty text.
[[nodiscard]] QString WriteSafeFile(const QString& path, std::string_view bytes, unsigned rights = 0666);
[[nodiscard]] bool WriteOrReport(const QString& path, std::string_view bytes); // false after message 13
