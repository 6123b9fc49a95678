// Between the bytes of files and UTF-8. Zero bytes are characters like any other.
#pragma once

#include "engine/text/text_encoding.h"

#include <optional>
#include <string>
#include <string_view>

struct ConvertedText {
    std::string text;
    std::optional<size_t> firstLoss; // in the UTF-8: the first character that did not come through
};

// Plain and binary leave the bytes as they are. Only UTF-8 and UTF-16 have a mark, which decoding drops.
ConvertedText DecodeText(std::string_view bytes, TextEncoding encoding);
ConvertedText EncodeText(std::string_view utf8, TextEncoding encoding, bool withMark = true);
