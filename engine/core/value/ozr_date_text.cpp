// Texts that people, mails and servers write for dates, read into serials.
#include "engine/core/value/ozr_date.h"
#include "engine/text/ignore_case.h"
#include "platform/base/text/ascii.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using plat::IsDigit;
using plat::IsLetter;
bool BeginsWith(std::string_view text, std::string_view name) {
    return !name.empty() && EqualsIgnoreCaseN(text, name, name.size());
}

// Reads a text from left to right; what is not there reads as nothing.
class Reader {
public:
    explicit Reader(std::string_view text) : rest_(text) {}

    int Number(size_t maxDigits) {
        int value = 0;
        for (; maxDigits > 0 && !rest_.empty() && IsDigit(rest_[0]); --maxDigits, rest_.remove_prefix(1))
            value = std::min(value * 10 + (rest_[0] - '0'), 99999999);
        return value;
    }
    bool Skip(char wanted) { return SkipOneOf({&wanted, 1}); }
    bool SkipOneOf(std::string_view wanted) {
        const bool isThere = !rest_.empty() && wanted.find(rest_[0]) != std::string_view::npos;
        if (isThere) rest_.remove_prefix(1);
        return isThere;
    }
    void SkipBlanks() {
        while (Skip(' ') || Skip('\t')) {
        }
    }
    void SkipLetters() {
        while (!rest_.empty() && IsLetter(rest_[0])) rest_.remove_prefix(1);
    }
    // The number of the first name that comes next, which is skipped; -1 for none.
    template <class Names>
    int Name(const Names& names) {
        for (size_t i = 0; i < names.size(); ++i)
            if (BeginsWith(rest_, names[i])) {
                rest_.remove_prefix(names[i].size());
                return static_cast<int>(i);
            }
        return -1;
    }
    std::string_view Rest() const { return rest_; }

private:
    std::string_view rest_;
};

constexpr std::array<std::string_view, 7> Weekdays{"Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"};
constexpr std::array<std::string_view, 12> Months{"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                                  "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
constexpr std::array<std::string_view, 10> Zones{"UT",  "GMT", "EST", "EDT", "CST",
                                                 "CDT", "MST", "MDT", "PST", "PDT"};
constexpr std::array<int, 10> ZoneHours{0, 0, -5, -4, -6, -5, -7, -6, -8, -7};

bool IsNamedForm(std::string_view text) {
    Reader reader(text);
    if (reader.Name(Weekdays) >= 0) return true;
    reader.Number(2);
    reader.SkipBlanks();
    return reader.Name(Months) >= 0;
}

// Seconds east of universal time.
int ReadZone(Reader& reader) {
    const int zone = reader.Name(Zones);
    if (zone < 0) reader.SkipLetters();
    const bool isWest = reader.Skip('-');
    if (!isWest && !reader.Skip('+')) return zone < 0 ? 0 : ZoneHours[static_cast<size_t>(zone)] * 3600;
    const int hours = reader.Number(2);
    const int seconds = hours * 3600 + reader.Number(2) * 60;
    return isWest ? -seconds : seconds;
}

double ParseNamedForm(std::string_view text) {
    Reader reader(text);
    reader.Name(Weekdays);
    reader.Skip(',');
    reader.SkipBlanks();
    const int day = reader.Number(2);
    reader.SkipBlanks();
    const int month = reader.Name(Months) + 1;
    reader.SkipBlanks();
    const int year = reader.Number(4);
    reader.SkipBlanks();
    const int hour = reader.Number(2);
    reader.Skip(':');
    const int minute = reader.Number(2);
    reader.Skip(':');
    const int second = reader.Number(2);
    reader.SkipBlanks();
    const double serial = MakeDateSerial(year, month, day, hour, minute, second);
    return serial == 0 ? 0 : LocalFromUniversal(serial - ReadZone(reader) / 86400.0);
}

// The digits between separators: how many groups there are, and how long each is.
struct Groups {
    std::array<std::string_view, 5> digits;
    size_t count = 0;
};

// Cuts groups off the text up to a blank, the end or a character that is no separator; one separator may
// follow the last group. False for more groups than anybody asks for.
bool CutGroups(std::string_view& text, std::string_view separators, Groups& groups) {
    while (true) {
        const size_t length =
            static_cast<size_t>(std::find_if_not(text.begin(), text.end(), IsDigit) - text.begin());
        const bool isLast = length == text.size() || separators.find(text[length]) == std::string_view::npos;
        if (length > 0 || !isLast) {
            if (groups.count == groups.digits.size()) return false;
            groups.digits[groups.count++] = text.substr(0, length);
        }
        text.remove_prefix(isLast ? length : length + 1);
        if (isLast) return true;
    }
}

void SkipBlanks(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
}

int NumberOf(std::string_view digits) {
    return Reader(digits).Number(digits.size());
}

// Year, month and day of a text of digits only.
bool SplitDigits(Groups& groups, bool hasEra) {
    const std::string_view all = groups.digits[0];
    if (all.size() < 5) return false;
    const size_t year = hasEra ? 2 : all.size() - 4;
    groups.digits = {all.substr(0, year), all.substr(year, 2), all.substr(year + 2)};
    groups.count = 3;
    return true;
}

const OzrEraEntry* ReadEra(const OzrLocale& locale, std::string_view& text) {
    for (const OzrEraEntry& era : locale.eras) {
        if (era.startYear == 0) continue; // the marker in front
        for (const std::string_view name : {std::string_view(era.name), std::string_view(era.symbol)})
            if (BeginsWith(text, name)) {
                text.remove_prefix(name.size());
                if (!text.empty() && text[0] == '.') text.remove_prefix(1);
                return &era;
            }
    }
    return nullptr;
}

bool ReadTime(std::string_view text, int& hour, int& minute, int& second) {
    Groups time;
    while (!text.empty()) {
        if (!CutGroups(text, ":", time)) return false;
        const size_t before = text.size();
        SkipBlanks(text);
        if (!text.empty() && (before == text.size() || text[0] == ':')) return false;
    }
    if (time.count == 1 || time.count > 4) return false;
    hour = NumberOf(time.digits[0]);
    minute = NumberOf(time.digits[1]);
    second = NumberOf(time.digits[2]);
    return true;
}

// Hour 24 is the midnight behind the day. The difference of two dates is written with zeros for the day.
double SerialOf(int year, int month, int day, int hour, int minute, int second) {
    const int daysOver = hour == 24 && minute == 0 && second == 0;
    if (daysOver) hour = 0;
    const bool hasDay = year || month || day;
    const double serial = hasDay ? MakeDateSerial(year, month, day, hour, minute, second)
                                 : MakeDateSerial(1900, 1, 1, hour, minute, second);
    if (serial == 0) return 0;
    return daysOver + (hasDay ? serial : (hour * 3600 + minute * 60 + second) / 86400.0);
}

double ParseNumericForm(const OzrLocale* locale, std::string_view text, bool mustExist) {
    constexpr size_t LongestText = 127;
    text = text.substr(0, LongestText);
    const OzrEraEntry* era = nullptr;
    if (!IsDigit(text[0])) {
        era = locale ? ReadEra(*locale, text) : nullptr;
        if (!era) return 0;
    }
    Groups date;
    if (!CutGroups(text, "/-.", date)) return 0;
    if (date.count == 1 && !SplitDigits(date, era != nullptr)) return 0;
    if (date.count != 3) return 0;
    if (!text.empty() && text[0] != ' ') return 0;
    SkipBlanks(text);
    int hour = 0, minute = 0, second = 0;
    if (!ReadTime(text, hour, minute, second)) return 0;

    const int eraYear = era ? NumberOf(date.digits[0]) : 0;
    const int year =
        eraYear ? eraYear + era->startYear - 1 : FullYear(NumberOf(date.digits[0]), date.digits[0].size());
    const int month = NumberOf(date.digits[1]), day = NumberOf(date.digits[2]);
    if (mustExist && month == 2 && day == 29 && year % 4 != 0) return 0;
    return SerialOf(year, month, day, hour, minute, second);
}

} // namespace

int FullYear(int year, size_t digits) {
    switch (digits) {
    case 1: return year + (year < 5 ? 2000 : 1990);
    case 2: return year + (year < 50 ? 2000 : 1900);
    case 3: return year + (year < 500 ? 2000 : 1000);
    default: return year;
    }
}

double ParseDateText(const OzrLocale* locale, std::string_view text, bool mustExist) {
    const auto begins = [](char c) {
        return plat::IsLeadByte(static_cast<unsigned char>(c)) || IsDigit(c) || IsLetter(c);
    };
    text.remove_prefix(static_cast<size_t>(std::find_if(text.begin(), text.end(), begins) - text.begin()));
    if (text.empty()) return 0;
    return IsNamedForm(text) ? ParseNamedForm(text) : ParseNumericForm(locale, text, mustExist);
}
