// Downloaded texts, whatever they are written in.
#pragma once

#include <string>
#include <string_view>

// In the engine's code page. The character set that the server names decides, but a byte-order mark wins over
// Shift_JIS and ISO-8859-1. Without either, it is whether the bytes are UTF-8.
std::string TextOfBody(std::string_view body, std::string_view charset);
