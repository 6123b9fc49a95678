// Conversions between Shift_JIS, ISO-2022-JP and EUC-JP.
// Double-byte codes follow Shift_JIS-2004; what has no counterpart becomes "?".
#pragma once

#include <string>
#include <string_view>

// Half-width katakana become full-width, and the text ends in ASCII.
std::string SjisToJis(std::string_view sjis);
std::string JisToSjis(std::string_view jis);
std::string SjisToEuc(std::string_view sjis);
std::string EucToSjis(std::string_view euc);
