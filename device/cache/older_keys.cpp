#include "device/cache/older_keys.h"

#include "platform/base/text/codepage.h"

namespace {

constexpr char toSmall = 'a' - 'A';

// The first character from there on whose second byte looks like a capital.
size_t FindChangeable(const std::string& key, size_t at) {
    if (key.ends_with(' ')) return key.npos; // names a user, not a file
    for (size_t length; at < key.size(); at += length) {
        length = plat::CharLength(key, at);
        if (length == 2 && key[at + 1] >= 'A' && key[at + 1] <= 'Z') return at;
    }
    return key.npos;
}

bool IsCharacter(const std::string& bytes) {
    return plat::FromNarrow(bytes) != u"\uFFFD";
}

} // namespace

bool MayBeOlderKey(const std::string& key) {
    return FindChangeable(key, 0) != key.npos;
}

std::optional<std::string> FromOlderKey(std::string key) {
    for (size_t at = 0; (at = FindChangeable(key, at)) != key.npos; at += 2) {
        const std::string same = key.substr(at, 2), small{same[0], static_cast<char>(same[1] + toSmall)};
        if (IsCharacter(same) == IsCharacter(small)) return {};
        if (IsCharacter(small)) key.replace(at, 2, small);
    }
    return key;
}
