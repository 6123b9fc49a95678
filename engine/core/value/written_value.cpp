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

// Mails and spreadsheets write "2026年2月5日(木)" and "令和元年5月1日". "8年2月5日" lacks its era.
std::string WithSlashes(std::string_view text) {
    std::u16string date = plat::FromNarrow(text);
    const size_t year = date.find(u'年'), weekday = date.find_first_of(u"(（");
    const bool isDate = year != date.npos && year > 0 && date.find(u'月') != date.npos;
    if (!isDate || (plat::IsDigit(date[0]) && year != 4)) return std::string(text);
    if (weekday != date.npos) date.erase(weekday, 3);
    if (date[year - 1] == u'元') date[year - 1] = u'1';
    for (char16_t& each : date) each = each == u'日' ? u' ' : each == u'年' || each == u'月' ? u'/' : each;
    return plat::ToNarrow(date);
}

} // namespace

bool IsNumeric(OzrDataType type) {
    return type == OzrDataType::Integer || type == OzrDataType::Number || type == OzrDataType::Fixed;
}

std::optional<OzrData> ReadWrittenNumber(std::string_view text, OzrDataType type) {
    text = WithoutFirstBlanks(text);
    size_t length = 0;
    double number = plat::ParseDouble(text, &length);
    std::string plain;
    if (length < text.size()) { // most are plain
        text = plain = PlainNumberText(text);
        number = plat::ParseDouble(text, &length);
    }
    const size_t next = text.find_first_of(digits, length);
    const bool isWhole = // as "12.5 kg" and "12.5 m2"
        length && (next == text.npos || (text[length] == ' ' && plat::IsLetter(text[next - 1])));
    if (!isWhole) return std::nullopt;
    OzrData value;
    type == OzrDataType::Fixed ? value.SetFixed(ParseFixed(text)) : value.SetNumber(number);
    return value;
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
    double date = ParseDateText(&locale, text);
    if (date == 0) {
        std::string plain = PlainDateText(text);
        const bool mayHaveTime = plain.size() == 12 || plain.size() == 14; // "20260205143005"
        if (mayHaveTime && plain.find_first_not_of(digits) == plain.npos)
            plain.insert(12, ":").insert(10, ":").insert(8, " ");
        date = ParseDateText(&locale, plain);
    }
    OzrData value;
    value.SetDateSerial(date);
    return value;
}
