// The distance between dates, as spreadsheets count it, and dates from other values.
#pragma once

#include "engine/classes/functions/global_function_types.h"
#include "engine/core/value/ozr_data.h"

// Whole years "y", months "m" or days "d"; days without the months "md" and without the years "yd"; months
// without the years "ym". Below 0 when the end lies before the start.
Checked<int> DateDifference(DateSerial start, DateSerial end, std::string_view unit);

OzrData DateOfValue(const OzrLocale* locale, const OzrData& value);
std::string EraName(const OzrLocale* locale, DateSerial date);
OzrData LocalDateNow();
OzrData UniversalDateNow();
