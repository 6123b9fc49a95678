// What a context knows of its user's language when it reads and writes values: eras, day names, pictures,
// currency.
#pragma once

#include <array>
#include <string>
#include <vector>

struct OzrEraEntry {
    int startYear = 0, startMonth = 0, startDay = 0;
    int previousStartYear = 0; // of the era before it, less 1; 0 for the first
    std::string name, symbol;
};

struct OzrLocale {
    std::vector<OzrEraEntry>
        eras; // by start date; a first entry of start year 0 switches the era pictures on
    std::array<std::string, 7> dayNames{"MON", "TUE", "WED", "THU",
                                        "FRI", "SAT", "SUN"}; // padded to one length
    std::string dateTimeFormat = "YYYY/MM/DD HH24:MI:SS";
    std::string dateFormat = "YYYY/MM/DD";
    std::string timeFormat = "HH24:MI:SS";
    std::string currencySymbol = "\\"; // the yen sign of code page 932
};
