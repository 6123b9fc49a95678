// Percent escapes of URLs.
#pragma once

#include "engine/text/dual_string.h"

#include <string>
#include <string_view>

// What the escaped bytes of a multibyte text are: code page 932 or UTF-8. Wide texts always become UTF-8.
enum class UrlUtf8Mode : bool { Off, On };

std::string UrlEncode(const DualString& text, bool encodeSlash = false, UrlUtf8Mode mode = UrlUtf8Mode::Off);

// Wide in UTF-8 mode, else multibyte; an escaped zero byte ends the text.
DualString UrlDecode(std::string_view text, UrlUtf8Mode mode = UrlUtf8Mode::Off);
