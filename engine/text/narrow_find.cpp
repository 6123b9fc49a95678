#include "engine/text/narrow_find.h"

#include "engine/text/text_encoding.h"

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

// In UTF-8 nothing is. The text around tells: scripts walk through long ones from find to find.
bool IsHalf(std::string_view text, size_t offset) {
    if (!IsSecondByte(text, offset)) return false;
    constexpr size_t reach = 40;
    const auto cutsCharacter = [&](size_t at) { return at < text.size() && (text[at] & 0xC0) == 0x80; };
    size_t begin = offset - std::min(offset, reach), end = offset + reach;
    while (begin > 0 && cutsCharacter(begin)) --begin;
    while (cutsCharacter(end)) ++end;
    return !IsRatherUtf8(text.substr(begin, end - begin));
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
