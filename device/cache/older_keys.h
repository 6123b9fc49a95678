// Older programs have taken the second byte of a character for a letter, so that "ホット.png" and
// "セット.png" had one key. What they have left there may be the file of either.
#pragma once

#include <optional>
#include <string>

// Whether an older program can have made the key otherwise than this one would.
bool MayBeOlderKey(const std::string& key);

// The key that the file has now; no value when it can be one of several files.
std::optional<std::string> FromOlderKey(std::string key);
