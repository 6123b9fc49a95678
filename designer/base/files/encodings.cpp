#include "designer/base/files/encodings.h"

#include "engine/text/encoding_names.h"
#include "engine/text/text_conversion.h"
#include "platform/base/text/codepage.h"

DecodedText ConvertTextToUtf8(std::string_view bytes, TextEncoding encoding) {
    if (encoding == encodingPlain) encoding = DetectTextEncoding(bytes);
    if (encoding == encodingPlain) encoding = encodingUtf8;
    ConvertedText decoded = DecodeText(bytes, encoding);
    return {std::move(decoded.text), encoding, EncodingOfMark(bytes) == encoding, decoded.firstLoss};
}

EncodedText ConvertUtf8ToEncoding(std::string_view utf8, TextEncoding encoding, bool withMark) {
    ConvertedText encoded = EncodeText(utf8, encoding, withMark);
    return {std::move(encoded.text), encoded.firstLoss};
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
