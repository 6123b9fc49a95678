#include "designer/script/run/read_script.h"

#include "designer/script/text/script_source.h"
#include "engine/text/text_conversion.h"
#include "platform/base/text/codepage.h"

namespace {

TextEncoding EncodingOf(int codePage) {
    switch (codePage) {
    case 1200:
    case 1201: return encodingUtf16; // which has one order of bytes here
    case 1252: return encodingLatin1;
    case 51932: return encodingEuc;
    case 65001: return encodingUtf8;
    default: return encodingSjis;
    }
}

// A line in UTF-16 says nothing to the runtime, and one that names it is not written so.
bool IsWide(std::string_view bytes) {
    return bytes.find('\0') != bytes.npos && DetectTextEncoding(bytes) == encodingUtf16;
}

// A colleague's target can know "#encoding" though this one does not.
int NamedCodePage(std::string_view bytes, RuntimeTarget target) {
    constexpr RuntimeTarget latest{.apiWord = 0};
    const int codePage = CodePageOfScript(bytes, OzrClassManagerD(target));
    return codePage ? codePage : CodePageOfScript(bytes, OzrClassManagerD(latest));
}

} // namespace

bool LacksMark(std::string_view bytes, RuntimeTarget target) {
    return EncodingOf(CodePageOfScript(bytes, OzrClassManagerD(target))) == encodingSjis &&
           IsRatherUtf8(bytes);
}

TextEncoding EncodingOfScript(std::string_view bytes, RuntimeTarget target) {
    const TextEncoding named = EncodingOf(NamedCodePage(bytes, target));
    const bool fits = (named == encodingUtf16) == IsWide(bytes);
    if (fits && !ConvertTextToUtf8(bytes, named).firstLoss) return named;
    const TextEncoding detected = DetectTextEncoding(bytes);
    return detected == encodingPlain ? encodingSjis : detected;
}

TextEncoding EncodingForScript(std::string_view text, std::string_view old, TextEncoding before,
                               RuntimeTarget target) {
    const int named = NamedCodePage(plat::NarrowFromUtf8(text), target);
    const bool isNew = named != NamedCodePage(plat::NarrowFromUtf8(old), target) ||
                       (before == encodingLatin1 && !NamesLatin1(text));
    return isNew ? EncodingOf(named) : before;
}
