// Finds the block comments of scripts: packing and exporting leaves them out.
#pragma once

#include <string>

// Cuts "/*" to "*/" outside of string literals and literal blocks (csv, xml, json), which are data. A blank
// takes the place of a comment that stood between two signs. One without an end takes the rest of the script
// with it. True when a whole comment was removed.
bool StripBlockComments(std::string& script);

// Whether a script that compiles is only the beginning of one: it ends within a comment, or in zero bytes, as
// a file does that is being copied.
bool IsCutOff(const std::string& script);
