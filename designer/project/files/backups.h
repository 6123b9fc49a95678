#pragma once

#include <QString>
#include <system_error>

// Keeps the file as "~NAME.bk1" beside it, with its rights; the two backups before it move one place down.
void RotateBackups(const QString& path);

// A whole copy, or none. A new one has the rights of its source.
std::error_code CopyWhole(const QString& source, const QString& target);
