// Names reach the members of a function's own object. People write "TextBox1" for "^.TextBox1", an object
// that stands beside or around it.
#pragma once

#include <optional>
#include <string>

class OzrScriptDocument;

// The path, in UTF-8, that the one ending at the offset was meant to be; nothing when its name is none of
// these.
std::optional<std::string> FindNeighbour(const OzrScriptDocument& script, size_t offset);
