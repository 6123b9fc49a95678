#include "engine/controls/entry/typed_value.h"

#include "engine/controls/entry/date_field_editor.h"
#include "engine/controls/entry/input_text.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"
#include "platform/ui/window/input.h"

#include <algorithm>

namespace {

constexpr std::string_view digits = "0123456789", signsAndBlanks = " +-";

// The currency and the picture's own text. Signs and blanks come and go with the number.
std::string FrontOf(std::string_view picture, const OzrLocale& locale) {
    const OzrData probe = OzrData::OfInteger(7);
    // This twin has "_" for each byte of the picture's own texts, which may hold digits.
    const size_t first = probe.FormatNumberForEdit(&locale, picture, -1, -1).find_first_of(digits);
    if (first == digits.npos) return {};
    std::string front = probe.FormatNumber(&locale, picture, -1, -1).substr(0, first);
    std::erase_if(front, [](char each) { return signsAndBlanks.find(each) != signsAndBlanks.npos; });
    return front;
}

std::string_view WithoutFront(std::string_view typed, std::string_view front) {
    std::string_view rest = typed;
    const auto skipBlanks = [&] { rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size())); };
    for (const char character : front) {
        skipBlanks();
        if (!rest.starts_with(character)) return typed;
        rest.remove_prefix(1);
    }
    skipBlanks();
    return rest;
}

// As in "1 250 000", but not in "5 1250", which are two numbers.
std::string WithoutGaps(std::string_view number) {
    constexpr ptrdiff_t groupLength = 3;
    std::string joined;
    for (auto at = number.begin(); at != number.end(); ++at) {
        const auto before = std::find_if_not(std::reverse_iterator(at), number.rend(), IsDigit).base();
        const auto behind = std::find_if_not(at + 1, number.end(), IsDigit);
        const bool isGap =
            *at == ' ' && before != at && at - before <= groupLength && behind - at == groupLength + 1;
        if (!isGap) joined += *at;
    }
    return joined;
}

// What the picture puts behind the last digit.
std::string EndOf(std::string_view picture, const OzrLocale& locale, int number) {
    const OzrData probe = OzrData::OfInteger(number);
    const size_t last = probe.FormatNumberForEdit(&locale, picture, -1, -1).find_last_of(digits);
    return last == digits.npos ? std::string()
                               : probe.FormatNumber(&locale, picture, -1, -1).substr(last + 1);
}

// As in "1,250-", or "5- kg" where the picture ends so.
bool HasMinusBehind(std::string_view number, std::string_view picture, const OzrLocale& locale) {
    const size_t end = number.find_first_not_of("0123456789.,");
    if (end == 0 || end == number.npos || number[end] != '-') return false;
    const std::string_view rest = number.substr(end);
    if (rest.find_first_not_of(' ', 1) == rest.npos) return true;
    return EndOf(picture, locale, -7) == rest;
}

// Without the commas between digits, and without what the picture puts in front. The minus leads.
std::string PlainNumberText(std::string_view typed, std::string_view picture, const OzrLocale& locale) {
    constexpr ptrdiff_t shortestGroup = 3; // else it may have been meant as a decimal point
    if (typed.find_first_not_of("0123456789.", typed.starts_with('-')) == typed.npos)
        return std::string(typed); // most are plain
    const std::string number = WithoutGaps(WithoutFront(typed, FrontOf(picture, locale)));
    const auto end = std::min(number.find('.'), number.size());
    std::string plain(HasMinusBehind(number, picture, locale), '-');
    for (size_t at = 0; at < number.size(); at++) {
        const auto next = number.begin() + static_cast<ptrdiff_t>(at) + 1;
        const bool groups = number[at] == ',' && at > 0 && at < end && IsDigit(number[at - 1]) &&
                            std::find_if_not(next, number.end(), IsDigit) - next >= shortestGroup;
        if (!groups) plain += number[at];
    }
    return plain;
}

// Such as "12 5", or "1,5", where the comma is no decimal point. "12.5 kg" is one, and "AB12" none.
bool HoldsTwoNumbers(std::string_view typed, std::string_view picture, const OzrLocale& locale) {
    std::string number = PlainNumberText(typed, picture, locale);
    const std::string end = EndOf(picture, locale, 7); // which may have digits
    if (number.ends_with(end)) number.resize(number.size() - end.size());
    size_t used = 0;
    plat::ParseDouble(number, &used);
    return used > 0 && number.find_first_of(digits, used) != number.npos;
}

bool IsNumeric(OzrDataType type) {
    return type == OzrDataType::Integer || type == OzrDataType::Number || type == OzrDataType::Fixed;
}

// A text may tell the time more exactly than its picture does.
std::string_view TimeLeftOut(const DateMask& mask) {
    if (!mask.Has(DateLetters::time))
        return mask.Has("D") && mask.Has(DateLetters::year) ? " HH24:MI:SS" : "";
    return mask.Has("h") && !mask.Has("s") && mask.Letters().back() == 'm' ? ":SS" : "";
}

} // namespace

TypedValueReader::TypedValueReader(const OzrLocale& locale, std::string picture, double dateBefore,
                                   bool isFromFile)
    : locale_(locale),
      picture_(std::move(picture)),
      isFromFile_(isFromFile),
      dateBefore_(dateBefore),
      reference_(ReferenceDate(dateBefore)) {
    if (!picture_.empty()) mask_ = DateMask::Of(locale, picture_);
    if (!mask_) return;
    const double probe = MakeDateSerial(2001, 2, 3);
    hasUsualOrder_ = ParseDateText(&locale, FormatDateSerial(&locale, probe, picture_)) == probe;
    const std::string whole = picture_ + std::string(TimeLeftOut(*mask_));
    if (std::optional<DateMask> mask = DateMask::Of(locale, whole)) mask_ = std::move(mask);
    mask_->TakeFullYear();
}

OzrData TypedValueReader::Read(std::string_view text, OzrDataType type) const {
    OzrData value = OzrData::OfText(IsNumeric(type) ? PlainNumberText(text, picture_, locale_) : text);
    switch (type) {
    case OzrDataType::Integer:
    case OzrDataType::Number: value.SetNumber(value.ToDouble()); break;
    case OzrDataType::Fixed: value.SetFixed(value.ToFixed()); break;
    case OzrDataType::Date: value.SetDateSerial(ReadDate(text)); break;
    default: break;
    }
    return value;
}

bool TypedValueReader::IsAllRead(std::string_view text, const OzrData& value) const {
    constexpr std::string_view nothing = "0 .:,/-"; // as an empty date may look
    if (value.Type() == OzrDataType::Date)
        return value.ToDouble() != 0 || text.find_first_not_of(nothing) == text.npos;
    return !IsNumeric(value.Type()) || !HoldsTwoNumbers(text, picture_, locale_);
}

// A text such as "2026/02/05" has one meaning: fields show it while they are edited, whatever their picture.
// Others count in the order of the picture, if they fit it. Nobody looks at each date of a file: without the
// picture's separators it may have another order, too.
double TypedValueReader::ReadDate(std::string_view text) const {
    constexpr size_t yearLength = 4;
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    const double plain = ParseDateText(&locale_, text);
    if (!mask_ || (plain != 0 && (hasUsualOrder_ || text.find('/') == yearLength))) return plain;
    const size_t separator = text.find_first_of("./-");
    const bool isInRow = text.find_first_not_of(digits) == text.npos;
    const bool isOfPicture = separator == text.npos || picture_.find(text[separator]) != picture_.npos;
    if (isFromFile_ && (!isOfPicture || (isInRow && plain != 0))) return plain;
    if (isInRow && text.size() % 2) return 0; // "130" may be 13:0 or 1:30
    const std::optional<double> date =
        DateFieldEditor(locale_, *mask_, false, reference_).ReadText(plat::FromNarrow(text));
    const bool isDuration = dateBefore_ > 0 && dateBefore_ < 1 && !mask_->Has(DateLetters::date);
    if (!date || *date == 0 || !isDuration) return date.value_or(plain);
    return ParseDateText(nullptr, "0000/00/00 " + FormatDateSerial(nullptr, *date, "HH24:MI:SS"));
}

plat::Text PastedLine(plat::TextView text, OzrDataType type) {
    constexpr plat::TextView lineEnds = u"\r\n", cellEnds = u"\t\r\n";
    text = text.substr(0, text.find_last_not_of(lineEnds) + 1); // a spreadsheet ends its last line, too
    if (IsNumeric(type) || type == OzrDataType::Date) text = text.substr(0, text.find_first_of(cellEnds));
    return NormalizeInputText(text, 0, 0, InputFlag::SingleLine);
}

char16_t TypedCharacter(char16_t character, plat::LPARAM keyData, OzrDataType type) {
    return IsNumeric(type) && plat::IsDecimalKey(keyData) ? u'.' : character;
}
