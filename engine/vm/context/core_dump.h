// What the dump of a context shows of the program that it ran in.
#pragma once

#include <string>
#include <string_view>

// The words of a command line, each of which ends with a zero byte, as one text: without the name and
// password that a "user" switch asks for.
std::string CommandLineForDump(std::string_view words);
