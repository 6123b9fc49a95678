#include "designer/script/run/read_script.h"

#include "designer/script/text/script_source.h"

namespace {

std::optional<TextEncoding> EncodingOf(int codePage) {
    switch (codePage) {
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
    constexpr int shiftJis = 932;
    return EncodingOfScript(bytes, target) == encodingUtf8 &&
           CodePageOfScript(bytes, OzrClassManagerD(target)) == shiftJis;
}

TextEncoding EncodingOfScript(std::string_view bytes, RuntimeTarget target) {
    const auto named = EncodingOf(CodePageOfScript(bytes, OzrClassManagerD(target)));
    if (named && !ConvertTextToUtf8(bytes, *named).firstLoss) return *named;
    const TextEncoding detected = DetectFileEncoding(bytes);
    return detected == encodingPlain ? encodingSjis : detected;
}
