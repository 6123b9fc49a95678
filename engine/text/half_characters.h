// Narrow texts that were cut inside a character, as a file's Read(count) gives them. The half that is left
// would take along the quote or bracket that is written behind it.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Writes "?" for each half.
std::string MendHalfCharacters(std::string_view narrow);

// The same, but a text that is UTF-8 from its beginning to its end stays: scripts write it for services.
// None: the text can be written as it is.
std::optional<std::string> MendUnlessUtf8(std::string_view text);
