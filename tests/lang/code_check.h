// Walks compiled code along all its paths, as the machine would.
#pragma once

#include <string>
#include <string_view>

// "" when every instruction is known and complete, every jump lands at the start of one, and all paths agree
// on the depth of the value stack and on the current object; else what is wrong.
std::string CheckCode(std::string_view code);
