#include "engine/text/narrow_find.h"

#include <algorithm>

namespace {

// Bytes that cannot be the second one of a character end the one in front for certain.
bool IsSecondByte(std::string_view narrow, size_t offset) {
    if (!plat::IsTrailByte(static_cast<unsigned char>(narrow[offset]))) return false;
    size_t leads = 0;
    while (leads < offset && plat::IsLeadByte(static_cast<unsigned char>(narrow[offset - leads - 1])))
        ++leads;
    return leads % 2 == 1;
}

// What follows a whole character of UTF-8 begins another one: the script has yet to convert this text.
bool IsHalf(std::string_view text, size_t offset) {
    if (!IsSecondByte(text, offset)) return false;
    const plat::Utf8Character before = plat::Utf8At(text, offset - std::min<size_t>(offset, 3));
    return !before.isValid || before.length < 3;
}

} // namespace

size_t FindCharacters(std::string_view text, std::string_view sought) {
    size_t at = text.find(sought);
    while (at < text.size() && IsSecondByte(text, at)) at = text.find(sought, at + 1);
    return at;
}

size_t FindInScriptText(std::string_view text, std::string_view sought, size_t start) {
    size_t at = text.find(sought, start);
    while (at < text.size() && IsHalf(text, at)) at = text.find(sought, at + 1);
    return at;
}

size_t FindLastInScriptText(std::string_view text, std::string_view sought, size_t start) {
    size_t at = text.rfind(sought, start);
    while (at < text.size() && IsHalf(text, at)) at = text.rfind(sought, at - 1);
    return at;
}
