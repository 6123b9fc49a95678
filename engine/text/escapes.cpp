#include "engine/text/escapes.h"

#include "platform/base/text/codepage.h"

#include <utility>

namespace {

constexpr std::pair<char, std::string_view> kEntities[] = {
    {'<', "&lt;"}, {'>', "&gt;"}, {'&', "&amp;"}, {'"', "&quot;"}};

void AppendXml(std::string& out, char character) {
    for (auto [plain, entity] : kEntities) {
        if (character != plain) continue;
        out += entity;
        return;
    }
    out += character;
}

} // namespace

std::string XmlEscapeText(std::string_view text, bool singleBytes) {
    std::string out;
    out.reserve(text.size());
    for (size_t at = 0; at < text.size(); ++at) {
        AppendXml(out, text[at]);
        if (!singleBytes && plat::CharLength(text, at) == 2) out += text[++at];
    }
    return out;
}

std::string XmlUnescapeText(std::string_view text) {
    std::string out;
    out.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        char character = text[at];
        size_t length = 1;
        for (auto [plain, entity] : kEntities) {
            if (!text.substr(at).starts_with(entity)) continue;
            character = plain;
            length = entity.size();
            break;
        }
        out += character;
        at += length;
    }
    return out;
}

std::string EscapeQuotesAndBackslashes(std::string_view text) {
    std::string out;
    out.reserve(text.size());
    for (size_t at = 0, length; at < text.size(); at += length) {
        length = plat::CharLength(text, at);
        if (text[at] == '\\' || text[at] == '"') out += '\\';
        out += text.substr(at, length);
    }
    return out;
}

std::string UnescapeBackslashes(std::string_view text) {
    std::string out;
    out.reserve(text.size());
    for (size_t at = 0, length; at < text.size(); at += length) {
        if (text[at] == '\\' && ++at == text.size()) break;
        length = plat::CharLength(text, at);
        out += text.substr(at, length);
    }
    return out;
}
