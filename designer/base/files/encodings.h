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
    bool hasMark = false;
    bool isPlain = false;            // it had single bytes only, so it is in the other encodings just as well
    std::optional<size_t> firstLoss; // in utf8: the first U+FFFD that stands for bytes which did not decode
};

// encodingPlain asks for detection. With confirm the user is asked first; after No the bytes count as UTF-8.
DecodedText ConvertTextToUtf8(std::string_view bytes, TextEncoding encoding = encodingPlain,
                              bool confirm = false);

struct EncodedText {
    std::string bytes;
    std::optional<size_t> firstLoss; // in the UTF-8: the first character that the encoding lacks
};

// Only UTF-8 and UTF-16 have a mark. Plain and binary leave the bytes as they are.
EncodedText ConvertUtf8ToEncoding(std::string_view utf8, TextEncoding encoding, bool withMark = true);

// The same two ways for the engine's code page 932.
struct NarrowText {
    std::string bytes;
    TextEncoding encoding; // that it had; plain text counts as encodingSjis
    bool isLossy = false;
};
NarrowText ConvertTextToMbcs(std::string_view bytes, TextEncoding encoding = encodingPlain,
                             bool confirm = false);
EncodedText ConvertMbcsToEncoding(std::string_view narrow, TextEncoding encoding);

QString EncodingName(int encoding); // "ShiftJIS", ..., "BIN"

QString FromUtf8(std::string_view utf8);
QString FromNarrow(std::string_view narrow);
std::string ToNarrow(const QString& text);
QString FromUtf8OrNarrow(std::string_view bytes); // what programs print
