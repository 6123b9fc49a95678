// Guesses the encoding of a text from its bytes.
#pragma once

#include <string_view>

// The numbers are part of the system's files and messages.
enum TextEncoding : int {
    encodingPlain = 0, // single bytes only
    encodingJis = 0x100,
    encodingSjis = 0x200,
    encodingEuc = 0x400,
    encodingUtf16 = 0x800, // little-endian
    encodingUtf8 = 0x801,
    encodingLatin1 = 0x802,  // only when a script names it
    encodingUnsure = 0x1000, // multibyte text, none clearly ahead
    encodingBinary = 0x2000, // also big-endian UTF-16
};

// Whether a text that is in UTF-8 or in code page 932 is in the first one.
bool IsUtf8Text(std::string_view bytes);

TextEncoding DetectTextEncoding(std::string_view bytes);

// Looks for JIS and UTF-8 first; the debug link guesses this way.
TextEncoding DetectTextEncoding2(std::string_view bytes);
