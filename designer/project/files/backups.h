#pragma once

#include <QString>
#include <system_error>

// Keeps the file as "~NAME.bk1" beside it, with its rights; the two backups before it move one place down. A
// file that is missing needs none.
std::error_code RotateBackups(const QString& path);

// The name, or the first of NAME2, NAME3 ... that nothing has yet. The ending stays behind the number.
QString UnusedName(const QString& name, const QString& ending = {});

// A whole copy, or none, in place of a link too. A new one has the rights of its source.
[[nodiscard]] std::error_code CopyWhole(const QString& source, const QString& target);
