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

// The signs and digits around a word are never half of a character.
bool IsInUtf8Word(std::string_view text, size_t offset) {
    const auto endsWord = [](char byte) { return static_cast<unsigned char>(byte) < 0x40; };
    const auto at = text.begin() + static_cast<ptrdiff_t>(offset);
    const auto begin = std::find_if(std::reverse_iterator(at), text.rend(), endsWord).base();
    return IsUtf8Text({begin, std::find_if(at, text.end(), endsWord)});
}

bool IsHalf(std::string_view text, size_t offset) {
    return IsSecondByte(text, offset) && !IsInUtf8Word(text, offset);
}

} // namespace

size_t FindCharacters(std::string_view text, std::string_view sought, size_t start) {
    size_t at = text.find(sought, start);
    while (at < text.size() && IsHalf(text, at)) at = text.find(sought, at + 1);
    return at;
}

size_t FindLastCharacters(std::string_view text, std::string_view sought, size_t start) {
    size_t at = text.rfind(sought, start);
    while (at < text.size() && IsHalf(text, at)) at = text.rfind(sought, at - 1);
    return at;
}
