// Between the bytes of files and the UTF-8 that editors hold. Zero bytes are characters like any other.
#pragma once

#include "engine/text/text_encoding.h"

#include <QString>
#include <optional>
#include <string>
#include <string_view>

struct DecodedText {
    std::string utf8;      // without a mark; binary bytes stay as they are
    TextEncoding encoding; // plain text counts as encodingUtf8
    bool hasMark;
    std::optional<size_t> firstLoss; // in utf8: the first U+FFFD that stands for bytes which did not decode
};

// encodingPlain asks for detection.
DecodedText ConvertTextToUtf8(std::string_view bytes, TextEncoding encoding = encodingPlain);

struct EncodedText {
    std::string bytes;
    std::optional<size_t> firstLoss; // in the UTF-8: the first character that the encoding lacks
};

// Only UTF-8 and UTF-16 have a mark. Plain and binary leave the bytes as they are.
EncodedText ConvertUtf8ToEncoding(std::string_view utf8, TextEncoding encoding, bool withMark = true);

QString EncodingName(int encoding); // "ShiftJIS", ..., "BIN"

QString FromUtf8(std::string_view utf8);
QString FromNarrow(std::string_view narrow);
std::string ToNarrow(const QString& text);
QString FromUtf8OrNarrow(std::string_view bytes); // what programs print
