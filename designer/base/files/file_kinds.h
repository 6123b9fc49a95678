// What a file's extension, without the point, says of it.
#pragma once

#include <QString>
#include <optional>

std::optional<bool> IsTextExtension(const QString& extension); // in exact letter case; no value: unknown
bool IsImageExtension(const QString& extension);
bool IsTextForScripts(const QString& extension); // which the runtime reads as Shift_JIS, whatever it holds
