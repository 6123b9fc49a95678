// What people, spreadsheets and other programs write for a number or a date. Scripts read less: Val("1,234")
// is 1.
#pragma once

#include "engine/core/value/ozr_data.h"

bool IsNumeric(OzrDataType type);

// "1,234.50", "1 250", "1,250-" and "12.5 kg", too. None: the text is no number as a whole.
std::optional<OzrData> ReadWrittenNumber(std::string_view text, OzrDataType type);

// As ParseDateText takes it: "2026-02-05 14:30:05" for "2026-02-05T14:30:05.123", "2026/2/5" for
// "2026年2月5日".
std::string PlainDateText(std::string_view text);

// For a value of that type. What is no number or date as a whole is 0.
OzrData ReadLoadedValue(const OzrLocale& locale, std::string_view text, OzrDataType type);
