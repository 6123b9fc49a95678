// What a text, or who gives it, says of its encoding. encodingPlain: nothing that is known here.
#pragma once

#include "engine/text/text_encoding.h"

TextEncoding EncodingOfMark(std::string_view bytes);

// As servers, files and scripts name it, in any letter case. encodingBinary is big-endian UTF-16.
TextEncoding EncodingOfName(std::string_view name);
