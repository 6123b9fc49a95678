// Files for the tests of projects.
#pragma once

#include "designer/base/files/paths.h"

#include <QDir>
#include <string_view>

inline void Put(const QString& path, std::string_view bytes) {
    CreateFolderTree(GetFolderOfPath(path));
    if (const QString reason = WriteSafeFile(path, bytes); !reason.isEmpty())
        throw std::runtime_error(reason.toStdString());
}

inline std::string BytesOf(const QString& path) {
    return ReadFileToString(path, true).value_or("(missing)");
}

inline QStringList FilesIn(const QString& folder) {
    return QDir(folder).entryList(QDir::Files | QDir::Hidden, QDir::Name);
}

inline std::string WithCrLf(const char* text) {
    return QByteArray(text).replace("\n", "\r\n").toStdString();
}

// As the designer writes its XML files.
inline std::string Stored(const std::string& text) {
    return "\xEF\xBB\xBF" + WithCrLf(("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n\n" + text).c_str());
}
