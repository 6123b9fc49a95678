#include "designer/base/files/encodings.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "engine/text/text_conversion.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

bool HasMark(std::string_view bytes, TextEncoding encoding) {
    return (encoding == encodingUtf8 && bytes.starts_with("\xEF\xBB\xBF")) ||
           (encoding == encodingUtf16 && bytes.starts_with("\xFF\xFE"));
}

DecodedText Decode(std::string_view bytes, TextEncoding encoding) {
    ConvertedText decoded = DecodeText(bytes, encoding);
    const bool isPlain = encoding == encodingPlain;
    return {.utf8 = std::move(decoded.text),
            .encoding = isPlain ? encodingUtf8 : encoding,
            .hasMark = HasMark(bytes, encoding),
            .isPlain = isPlain,
            .firstLoss = decoded.firstLoss};
}

bool Confirm(TextEncoding encoding) {
    const char* name = encoding == encodingJis     ? "JIS"
                       : encoding == encodingSjis  ? "MBCS"
                       : encoding == encodingEuc   ? "EUC"
                       : encoding == encodingUtf16 ? "UNICODE(UTF-16LE)"
                                                   : "UTF-8";
    return AskYesNo(Tr("encoding.question", name));
}

bool IsConverted(TextEncoding encoding, TextEncoding target) {
    return encoding != target && encoding != encodingPlain && encoding != encodingBinary;
}

} // namespace

DecodedText ConvertTextToUtf8(std::string_view bytes, TextEncoding encoding, bool confirm) {
    if (encoding == encodingPlain) encoding = DetectTextEncoding(bytes);
    if (confirm && IsConverted(encoding, encodingUtf8) && !Confirm(encoding))
        return {std::string(bytes), encodingUtf8};
    return Decode(bytes, encoding);
}

EncodedText ConvertUtf8ToEncoding(std::string_view utf8, TextEncoding encoding, bool withMark) {
    ConvertedText encoded = EncodeText(utf8, encoding, withMark);
    return {std::move(encoded.text), encoded.firstLoss};
}

NarrowText ConvertTextToMbcs(std::string_view bytes, TextEncoding encoding, bool confirm) {
    if (encoding == encodingPlain) encoding = DetectTextEncoding(bytes);
    if (encoding == encodingBinary) return {std::string(bytes), encodingBinary};
    if (!IsConverted(encoding, encodingSjis) || (confirm && !Confirm(encoding)))
        return {std::string(bytes), encodingSjis};
    const DecodedText text = Decode(bytes, encoding);
    EncodedText narrow = ConvertUtf8ToEncoding(text.utf8, encodingSjis);
    return {std::move(narrow.bytes), encoding, text.firstLoss || narrow.firstLoss};
}

EncodedText ConvertMbcsToEncoding(std::string_view narrow, TextEncoding encoding) {
    if (!IsConverted(encoding, encodingSjis)) return {std::string(narrow)};
    const DecodedText text = Decode(narrow, encodingSjis);
    EncodedText encoded = ConvertUtf8ToEncoding(text.utf8, encoding);
    if (text.firstLoss) encoded.firstLoss = std::min(*text.firstLoss, encoded.firstLoss.value_or(SIZE_MAX));
    return encoded;
}

QString EncodingName(int encoding) {
    switch (encoding) {
    case encodingJis: return "JIS";
    case encodingSjis: return "ShiftJIS";
    case encodingEuc: return "EUC-JP";
    case encodingUtf16: return "UTF-16LE";
    case encodingUtf8: return "UTF-8";
    case encodingLatin1: return "ISO-8859-1";
    default: return "BIN";
    }
}

QString FromUtf8(std::string_view utf8) {
    return QString::fromUtf8(utf8.data(), static_cast<qsizetype>(utf8.size()));
}

QString FromNarrow(std::string_view narrow) {
    return QString::fromStdU16String(plat::FromNarrow(narrow));
}

std::string ToNarrow(const QString& text) {
    return plat::ToNarrow(text.toStdU16String());
}

QString FromUtf8OrNarrow(std::string_view bytes) {
    return plat::IsValidUtf8(bytes) ? FromUtf8(bytes) : FromNarrow(bytes);
}
