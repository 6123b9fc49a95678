#include "platform/base/files/name_marks.h"

#include "platform/base/text/codepage.h"

#include <charconv>

namespace plat {

namespace {

constexpr std::string_view mark = "％";

std::string Marked(std::string_view bytes) {
    constexpr char digits[] = "0123456789abcdef";
    std::string marked;
    for (const char byte : bytes)
        marked.append(mark) += {digits[static_cast<unsigned char>(byte) >> 4], digits[byte & 15]};
    return marked;
}

// A byte that is no character by itself, or would be a sign of the path, has a form that UTF-8 forbids.
std::string FormOfByte(char byte) {
    return {'\xE0', static_cast<char>(0x80 | static_cast<unsigned char>(byte) >> 6),
            static_cast<char>(0x80 | (byte & 0x3F))};
}

// Nothing else comes out of marks, above all no "/".
bool HasForm(char byte) {
    return static_cast<unsigned char>(byte) >= 0x80 ||
           std::string_view("\\|?%").find(byte) != std::string::npos;
}

struct MarkedPart {
    std::string meaning;
    size_t length = 0; // in the text; 0 when nothing is marked there
};

MarkedPart MarkedAt(std::string_view text, size_t at) {
    constexpr size_t step = mark.size() + 2, longest = 4;
    std::string bytes;
    for (; bytes.size() < longest && text.substr(at).starts_with(mark); at += step) {
        const std::string_view digits = text.substr(at + mark.size(), 2);
        unsigned char byte = 0;
        const char* const end = digits.data() + digits.size();
        if (digits.size() < 2 || std::from_chars(digits.data(), end, byte, 16).ptr != end) break;
        bytes += static_cast<char>(byte);
    }
    if (bytes.size() < 2) return {};
    const Utf8Character first = Utf8At(bytes, 0);
    if (first.isValid && first.length > 1) return {bytes.substr(0, first.length), first.length * step};
    const char byte = bytes.size() < 3 ? '\0' : static_cast<char>(bytes[1] << 6 | (bytes[2] & 0x3F));
    return HasForm(byte) && bytes.starts_with(FormOfByte(byte)) ? MarkedPart{{byte}, 3 * step} : MarkedPart{};
}

} // namespace

std::string WithMarks(std::string_view name, std::string_view alsoMarked) {
    std::string text;
    for (size_t at = 0; at < name.size();) {
        const Utf8Character next = Utf8At(name, at);
        const std::string_view character = name.substr(at, next.length);
        if (!next.isValid || alsoMarked.find(character) != alsoMarked.npos)
            for (const char byte : character) text += Marked(FormOfByte(byte));
        else if (next.length > 1 &&
                 (MarkedAt(name, at).length > 0 || !ToNarrowExact(WideFromUtf8(character))))
            text += Marked(character);
        else
            text += character;
        at += next.length;
    }
    return text;
}

std::string WithoutMarks(std::string text) {
    for (size_t at = text.find(mark); at != text.npos; at = text.find(mark, at)) {
        const MarkedPart part = MarkedAt(text, at);
        text.replace(at, part.length, part.meaning);
        at += part.length > 0 ? part.meaning.size() : mark.size();
    }
    return text;
}

} // namespace plat
