#include "engine/text/base64.h"

#include <algorithm>
#include <cstdint>

namespace {

constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::string_view lineEnd = "\r\n";

void AppendGroup(std::string& out, std::string_view bytes) {
    uint32_t bits = 0;
    for (size_t at = 0; at < 3; ++at) bits = bits << 8 | (at < bytes.size() ? bytes[at] & 0xFF : 0);
    for (size_t at = 0; at < 4; ++at)
        out += at <= bytes.size() ? alphabet[bits >> (18 - 6 * at) & 0x3F] : '=';
}

bool IsBase64(char character) {
    return character == '=' || alphabet.find(character) != alphabet.npos;
}

// Three bytes, or fewer when the group is padded; no value for a group that is not Base64.
std::optional<std::string> DecodeGroup(std::string_view group) {
    if (group.size() < 4 || !std::all_of(group.begin(), group.end(), IsBase64)) return std::nullopt;
    size_t used = std::min(group.find('='), group.size());
    if (used == 1) return std::nullopt;
    uint32_t bits = 0;
    for (size_t at = 0; at < 4; ++at)
        bits = bits << 6 | (at < used ? static_cast<uint32_t>(alphabet.find(group[at])) : 0);
    const char bytes[] = {static_cast<char>(bits >> 16), static_cast<char>(bits >> 8),
                          static_cast<char>(bits)};
    return std::string(bytes, used == 0 ? 0 : used - 1);
}

} // namespace

std::string Base64Encode(std::string_view bytes, size_t groupsPerLine) {
    std::string out;
    out.reserve(bytes.size() / 3 * 4 + 6);
    for (size_t at = 0, groups = 1; at < bytes.size(); at += 3, ++groups) {
        std::string_view group = bytes.substr(at, 3);
        AppendGroup(out, group);
        if (groupsPerLine > 0 && (groups % groupsPerLine == 0 || group.size() < 3)) out += lineEnd;
    }
    return out;
}

std::optional<std::string> Base64Decode(std::string_view text) {
    text = text.substr(0, text.find('\0'));
    std::string out;
    out.reserve(text.size() / 4 * 3);
    for (size_t at = text.find_first_not_of(lineEnd); at < text.size();
         at = text.find_first_not_of(lineEnd, at + 4)) {
        std::optional<std::string> bytes = DecodeGroup(text.substr(at, 4));
        if (!bytes) return std::nullopt;
        out += *bytes;
        if (bytes->size() < 3) break;
    }
    return out;
}
