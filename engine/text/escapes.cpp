#include "engine/text/escapes.h"

#include "platform/base/text/codepage.h"

std::string XmlEscapeText(std::string_view text, bool singleBytes) {
    std::string out;
    out.reserve(text.size());
    for (size_t at = 0; at < text.size(); ++at) {
        const std::string_view entity = XmlEntityOf(static_cast<unsigned char>(text[at]));
        entity.empty() ? out += text[at] : out += entity;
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
        for (const char plain : {'<', '>', '&', '"'}) {
            const std::string_view entity = XmlEntityOf(plain);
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
