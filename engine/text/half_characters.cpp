#include "engine/text/half_characters.h"

#include "platform/base/text/codepage.h"

namespace {

// Or the text's size.
size_t FindHalf(std::string_view narrow, size_t at) {
    for (; at < narrow.size(); ++at) {
        if (!plat::IsLeadByte(static_cast<unsigned char>(narrow[at]))) continue;
        if (plat::CharLength(narrow, at) == 1) return at;
        ++at;
    }
    return narrow.size();
}

} // namespace

std::string MendHalfCharacters(std::string_view narrow) {
    std::string mended(narrow);
    for (size_t at = 0; (at = FindHalf(mended, at)) < mended.size();) mended[at] = '?';
    return mended;
}

std::optional<std::string> MendUnlessUtf8(std::string_view text) {
    if (FindHalf(text, 0) == text.size() || plat::IsValidUtf8(text)) return {};
    return MendHalfCharacters(text);
}
