#include "engine/core/name_key.h"

#include "platform/base/codepage.h"

namespace {

char LowerCase(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}

} // namespace

// Both have the same length.
bool NameKey::EqualsInOtherCase(std::string_view name) const {
    for (size_t i = 0; i < text.size();) {
        const size_t length = plat::CharLength(text, i);
        if (length == 2) {
            if (text[i] != name[i] || text[i + 1] != name[i + 1]) return false;
        } else if (LowerCase(text[i]) != LowerCase(name[i])) {
            return false;
        }
        i += length;
    }
    return true;
}
