// Removes block comments from scripts that are packed or exported.
#pragma once

#include <string>

// Cuts "/*" to "*/" outside of string literals and literal blocks (csv, xml, json), which are data. A blank
// takes the place of a comment that stood between two signs. One without an end takes the rest of the script
// with it. True when a whole comment was removed.
bool StripBlockComments(std::string& script);
