#include "engine/core/value/written_value.h"

#include "engine/core/value/ozr_date.h"
#include "engine/core/value/ozr_fixed.h"
#include "platform/base/text/ascii.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"

#include <algorithm>

namespace {

constexpr std::string_view digits = "0123456789";

std::string_view WithoutFirstBlanks(std::string_view text) {
    return text.substr(std::min(text.find_first_not_of(' '), text.size()));
}

// "1,234,567.5" and "1 250" have groups, but "1,5" and "5 1250" are two numbers.
bool IsBetweenGroups(std::string_view number, size_t at) {
    if (number[at] != ',' && number[at] != ' ') return false;
    const size_t before = at ? at - number.find_last_not_of(digits, at - 1) - 1 : 0;
    const size_t behind = std::min(number.find_first_not_of(digits, at + 1), number.size()) - at - 1;
    if (!before || at > number.find('.')) return false;
    return number[at] == ',' ? behind >= 3 : before <= 3 && behind == 3;
}

// Without groups. The minus leads, also that of "1,250-".
std::string PlainNumberText(std::string_view number) {
    std::string plain;
    for (size_t at = 0; at < number.size(); at++)
        if (!IsBetweenGroups(number, at)) plain += number[at];
    const size_t sign = plain.find_first_not_of("0123456789.");
    const bool isBehind = sign && sign != plain.npos && plain[sign] == '-' &&
                          plain.find_first_not_of(' ', sign + 1) == plain.npos;
    return std::string(isBehind, '-') + plain;
}

// Mails write "2026/2/5(木)", "2026年 2月 5日" and "令和元年5月1日". "8年2月5日" lacks its era.
std::string WithSlashes(std::string_view text) {
    std::u16string date = plat::FromNarrow(text);
    const size_t weekday = date.find_first_of(u"(（");
    if (weekday != date.npos && date.find_first_of(u")）") == weekday + 2) date.replace(weekday, 3, u" ");
    if (date.find(u'年') == date.npos || date.find(u'月') == date.npos) return plat::ToNarrow(date);
    std::erase(date, u' ');
    const size_t year = date.find(u'年');
    if (year != 4 && (year < 2 || plat::IsDigit(date[0]))) return std::string(text);
    if (date[year - 1] == u'元') date[year - 1] = u'1';
    for (char16_t& each : date) each = each == u'日' ? u' ' : each == u'年' || each == u'月' ? u'/' : each;
    return plat::ToNarrow(date);
}

} // namespace

bool IsNumeric(OzrDataType type) {
    return type == OzrDataType::Integer || type == OzrDataType::Number || type == OzrDataType::Fixed;
}

std::optional<OzrData> ReadWrittenNumber(std::string_view text, OzrDataType type) {
    const std::string plain = PlainNumberText(WithoutFirstBlanks(text));
    size_t length = 0;
    OzrData value;
    value.SetNumber(plat::ParseDouble(plain, &length));
    if (type == OzrDataType::Fixed) value.SetFixed(ParseFixed(plain));
    const size_t next = plain.find_first_of(digits, length);
    const bool isWhole = // as "12.5 kg" and "12.5 m2"
        length && (next == plain.npos || (plain[length] == ' ' && plat::IsLetter(plain[next - 1])));
    return isWhole ? std::optional(value) : std::nullopt;
}

std::string PlainDateText(std::string_view text) {
    std::string plain = WithSlashes(WithoutFirstBlanks(text));
    if (plain.find('.') == 19 && plain.find_last_not_of(digits) == 19) plain.resize(19);
    if (plain.find('-') == 4 && plain.find('T') == 10) plain[10] = ' ';
    return plain;
}

OzrData ReadLoadedValue(const OzrLocale& locale, std::string_view text, OzrDataType type) {
    if (IsNumeric(type)) return ReadWrittenNumber(text, type).value_or(OzrData::OfInteger(0));
    if (type != OzrDataType::Date) return OzrData::OfText(text);
    std::string date = PlainDateText(text);
    const bool hasTime = date.size() == 12 || date.size() == 14; // "20260205143005"
    if (hasTime && date.find_first_not_of(digits) == date.npos)
        date.insert(12, ":").insert(10, ":").insert(8, " ");
    OzrData value;
    value.SetDateSerial(ParseDateText(&locale, date, true));
    return value;
}
