// Downloaded texts, whatever they are written in.
#pragma once

#include <string>
#include <string_view>

// In the engine's code page. A byte-order mark decides, then the character set that the server names for all
// its files. Without either, it is whether the bytes are UTF-8.
std::string TextOfBody(std::string_view body, std::string_view charset);
