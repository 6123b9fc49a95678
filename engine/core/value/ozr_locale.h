// What a context knows of its user's language when it reads and writes values: eras, day names, pictures,
// currency.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include <vector>

struct OzrEraEntry {
    int startYear = 0, startMonth = 0, startDay = 0;
    int previousStartYear = 0; // of the era before it, less 1; 0 for the first
    std::string name, symbol;
};

struct OzrLocale {
    static constexpr std::string_view DefaultCurrency = "\\"; // the yen sign of code page 932

    std::vector<OzrEraEntry>
        eras; // by start date; a first entry of start year 0 switches the era pictures on
    std::array<std::string, 7> dayNames{"MON", "TUE", "WED", "THU",
                                        "FRI", "SAT", "SUN"}; // padded to one length
    std::string dateTimeFormat = "YYYY/MM/DD HH24:MI:SS";
    std::string dateFormat = "YYYY/MM/DD";
    std::string timeFormat = "HH24:MI:SS";
    std::string currencySymbol{DefaultCurrency};

    // Keeps the eras sorted; a name that is there already stays as it is.
    void AddEra(OzrEraEntry era);

    // Monday first; pads the names with blanks to the longest.
    void SetDayNames(std::array<std::string, 7> names) {
        size_t longest = 0;
        for (const std::string& name : names) longest = std::max(longest, name.size());
        for (std::string& name : names) name.resize(longest, ' ');
        dayNames = std::move(names);
    }
};
