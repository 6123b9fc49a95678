#include "designer/script/run/read_script.h"

#include "designer/script/text/script_source.h"
#include "engine/text/text_conversion.h"
#include "platform/base/text/codepage.h"

namespace {

std::optional<TextEncoding> EncodingOf(int codePage) {
    switch (codePage) {
    case 0:
    case 932: return encodingSjis;
    case 1200: return encodingUtf16;
    case 1252: return encodingLatin1;
    case 51932: return encodingEuc;
    case 65001: return encodingUtf8;
    default: return {}; // no editor has it
    }
}

} // namespace

bool LacksMark(std::string_view bytes, RuntimeTarget target) {
    return EncodingOfScript(bytes, target) == encodingUtf8 &&
           EncodingOf(CodePageOfScript(bytes, OzrClassManagerD(target))) == encodingSjis;
}

TextEncoding EncodingOfScript(std::string_view bytes, RuntimeTarget target) {
    const auto named = EncodingOf(CodePageOfScript(bytes, OzrClassManagerD(target)));
    if (named && !ConvertTextToUtf8(bytes, *named).firstLoss) return *named;
    const TextEncoding detected = DetectFileEncoding(bytes);
    return detected == encodingPlain ? encodingSjis : detected;
}

TextEncoding EncodingForScript(std::string_view text, std::string_view old, TextEncoding before,
                               RuntimeTarget target) {
    const OzrClassManagerD classes(target);
    const int named = CodePageOfScript(plat::NarrowFromUtf8(text), classes);
    const bool isNew = named != CodePageOfScript(plat::NarrowFromUtf8(old), classes) ||
                       (before == encodingLatin1 && !NamesLatin1(text));
    return isNew ? EncodingOf(named).value_or(before) : before;
}
