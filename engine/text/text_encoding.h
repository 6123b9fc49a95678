// Guesses the encoding of a text from its bytes.
#pragma once

#include <string_view>

// The numbers are part of the system's files and messages.
enum TextEncoding : int {
    kEncodingPlain = 0, // single bytes only
    kEncodingJis = 0x100,
    kEncodingSjis = 0x200,
    kEncodingEuc = 0x400,
    kEncodingUtf16 = 0x800, // little-endian
    kEncodingUtf8 = 0x801,
    kEncodingUnsure = 0x1000, // multibyte text, none clearly ahead
    kEncodingBinary = 0x2000, // also big-endian UTF-16
};

TextEncoding DetectTextEncoding(std::string_view bytes);

// Looks for JIS and UTF-8 first; the debug link guesses this way.
TextEncoding DetectTextEncoding2(std::string_view bytes);
