#include "engine/net/http/body_text.h"

#include "engine/text/encoding_names.h"
#include "engine/text/text_conversion.h"
#include "platform/base/text/codepage.h"

std::string TextOfBody(std::string_view body, std::string_view charset) {
    TextEncoding encoding = EncodingOfMark(body);
    if (encoding == encodingPlain) encoding = EncodingOfName(charset);
    if (encoding == encodingPlain) encoding = IsUtf8Text(body) ? encodingUtf8 : encodingSjis;
    if (encoding == encodingSjis) return std::string(body);
    if (encoding != encodingBinary) return plat::NarrowFromUtf8(DecodeText(body, encoding).text);
    const std::u16string wide = plat::FromCodePage(body, 1201).value_or(u""); // big-endian UTF-16
    return plat::ToNarrow(wide.substr(wide.starts_with(u'\uFEFF') ? 1 : 0));
}
