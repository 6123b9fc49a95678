#include "designer/base/files/encodings.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "engine/text/text_conversion.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

bool HasMark(std::string_view bytes, TextEncoding encoding) {
    return (encoding == kEncodingUtf8 && bytes.starts_with("\xEF\xBB\xBF")) ||
           (encoding == kEncodingUtf16 && bytes.starts_with("\xFF\xFE"));
}

DecodedText Decode(std::string_view bytes, TextEncoding encoding) {
    ConvertedText decoded = DecodeText(bytes, encoding);
    const bool isPlain = encoding == kEncodingPlain;
    return {.utf8 = std::move(decoded.text),
            .encoding = isPlain                      ? kEncodingUtf8
                        : encoding < kEncodingUnsure ? encoding
                                                     : kEncodingBinary,
            .hasMark = HasMark(bytes, encoding),
            .isPlain = isPlain,
            .firstLoss = decoded.firstLoss};
}

bool Confirm(TextEncoding encoding) {
    const char* name = encoding == kEncodingJis     ? "JIS"
                       : encoding == kEncodingSjis  ? "MBCS"
                       : encoding == kEncodingEuc   ? "EUC"
                       : encoding == kEncodingUtf16 ? "UNICODE(UTF-16LE)"
                                                    : "UTF-8";
    return AskYesNo(Tr("encoding.question", name));
}

bool IsConverted(TextEncoding encoding, TextEncoding target) {
    return encoding != target && encoding != kEncodingPlain && encoding < kEncodingUnsure;
}

} // namespace

DecodedText ConvertTextToUtf8(std::string_view bytes, TextEncoding encoding, bool confirm) {
    if (encoding == kEncodingPlain) encoding = DetectFileEncoding(bytes);
    if (confirm && IsConverted(encoding, kEncodingUtf8) && !Confirm(encoding))
        return {std::string(bytes), kEncodingUtf8};
    return Decode(bytes, encoding);
}

EncodedText ConvertUtf8ToEncoding(std::string_view utf8, TextEncoding encoding, bool withMark) {
    ConvertedText encoded = EncodeText(utf8, encoding, withMark);
    return {std::move(encoded.text), encoded.firstLoss};
}

NarrowText ConvertTextToMbcs(std::string_view bytes, TextEncoding encoding, bool confirm) {
    if (encoding == kEncodingPlain) encoding = DetectFileEncoding(bytes);
    if (encoding >= kEncodingUnsure) return {std::string(bytes), kEncodingBinary};
    if (!IsConverted(encoding, kEncodingSjis) || (confirm && !Confirm(encoding)))
        return {std::string(bytes), kEncodingSjis};
    const DecodedText text = Decode(bytes, encoding);
    EncodedText narrow = ConvertUtf8ToEncoding(text.utf8, kEncodingSjis);
    return {std::move(narrow.bytes), encoding, text.firstLoss || narrow.firstLoss};
}

EncodedText ConvertMbcsToEncoding(std::string_view narrow, TextEncoding encoding) {
    if (!IsConverted(encoding, kEncodingSjis)) return {std::string(narrow)};
    const DecodedText text = Decode(narrow, kEncodingSjis);
    EncodedText encoded = ConvertUtf8ToEncoding(text.utf8, encoding);
    if (text.firstLoss) encoded.firstLoss = std::min(*text.firstLoss, encoded.firstLoss.value_or(SIZE_MAX));
    return encoded;
}

QString EncodingName(int encoding) {
    switch (encoding) {
    case kEncodingJis: return "JIS";
    case kEncodingSjis: return "ShiftJIS";
    case kEncodingEuc: return "EUC-JP";
    case kEncodingUtf16: return "UTF-16LE";
    case kEncodingUtf8: return "UTF-8";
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
