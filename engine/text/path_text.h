// Changes between "\" and "/" in paths; the second bytes of double-byte characters stay.
#pragma once

#include <string>

std::string BackslashToSlash(std::string path);
std::string SlashToBackslash(std::string path);

// For file URLs, which write ":" as "|".
std::string PathToUrlPath(std::string path);
