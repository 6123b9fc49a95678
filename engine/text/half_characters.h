// Narrow texts that were cut inside a character, as a file's Read(count) gives them. The half that is left
// would take along the quote or bracket that is written behind it.
#pragma once

#include "platform/base/text/codepage.h"

// Bytes of the character that begins at the offset: 2, or 1 for single bytes and halves.
inline size_t WholeCharLength(std::string_view narrow, size_t offset) {
    const size_t length = plat::CharLength(narrow, offset);
    return length == 2 && plat::IsTrailByte(static_cast<unsigned char>(narrow[offset + 1])) ? 2 : 1;
}

// Writes "?" for each half.
std::string MendHalfCharacters(std::string_view narrow);

// The same, but a text that is UTF-8 from its beginning to its end stays: scripts write it for services.
// None: the text can be written as it is.
std::optional<std::string> MendUnlessUtf8(std::string_view text);
