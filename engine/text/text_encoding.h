// Tells the encoding of a text from its bytes.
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
    encodingBinary = 0x2000, // also big-endian UTF-16
};

// Asks in this order: is there a mark, is it UTF-8, what does a script's header say, is it EUC-JP, is it
// Shift_JIS? Names no encoding in which the text does not decode.
TextEncoding DetectTextEncoding(std::string_view bytes);

// Whether a text that is in UTF-8 or in code page 932 is in the first one.
bool IsUtf8Text(std::string_view bytes);

// The same for a text of a script. It is in code page 932 unless there are letters such as 会 or é:
// half-width katakana such as ﾊｲ would be single letters of other languages.
bool IsRatherUtf8(std::string_view bytes);

// Whether the header of a script says so: nothing else tells these letters from Shift_JIS.
bool NamesLatin1(std::string_view script);
