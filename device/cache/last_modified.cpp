#include "device/cache/last_modified.h"

#include "engine/text/ignore_case.h"

#include <algorithm>
#include <cstdio>
#include <ctime>

namespace {

int MonthOf(std::string_view name) {
    constexpr std::string_view names[] = {"jan", "feb", "mar", "apr", "may", "jun",
                                          "jul", "aug", "sep", "oct", "nov", "dec"};
    const auto found = std::ranges::find_if(names, [&](auto each) { return EqualsIgnoreCase(each, name); });
    return found == std::end(names) ? -1 : static_cast<int>(found - names);
}

} // namespace

std::optional<int64_t> ParseLastModified(const std::string& text) {
    constexpr size_t tooLong = 35;
    if (text.size() >= tooLong || (text.size() > 3 && (text[3] & 0x80))) return 0;
    std::tm time{};
    char month[tooLong] = "";
    int &day = time.tm_mday, &year = time.tm_year, &h = time.tm_hour, &m = time.tm_min, &s = time.tm_sec;
    const char form = text.size() > 3 ? text[3] : '\0', *from = text.c_str();
    const int fields =
        form == ','   ? std::sscanf(from, "%*s %5d %s %5d %5d:%5d:%5d", &day, month, &year, &h, &m, &s)
        : form == ' ' ? std::sscanf(from, "%*s %s %5d %5d:%5d:%5d %5d", month, &day, &h, &m, &s, &year)
                      : std::sscanf(from, "%*s %5d-%3s-%5d %5d:%5d:%5d", &day, month, &year, &h, &m, &s);
    if (form == ',' || form == ' ') year -= 1900;
    time.tm_mon = MonthOf(month);
    time.tm_isdst = -1;
    const bool isDate = fields == 6 && year >= 0 && time.tm_mon >= 0 && day >= 1 && day <= 31;
    const bool isTime = std::min({h, m, s}) >= 0 && h < 24 && m < 60 && s < 60;
    return isDate && isTime ? std::optional<int64_t>(std::mktime(&time)) : std::nullopt;
}
