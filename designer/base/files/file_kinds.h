// What a file's extension, without the point, says of it.
#pragma once

#include <QString>
#include <optional>

std::optional<bool> IsTextExtension(const QString& extension); // in exact letter case; no value: unknown
bool IsImageExtension(const QString& extension);
