#include "engine/controls/entry/typed_value.h"

#include "engine/controls/entry/date_field_editor.h"
#include "engine/controls/entry/input_text.h"
#include "engine/core/value/written_value.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/window/input.h"

#include <algorithm>

namespace {

constexpr std::string_view digits = "0123456789", signsAndBlanks = " +-";

// What the picture shows in front of a number, the currency and its own text, and behind it. Signs and blanks
// come and go with the number.
std::pair<std::string, std::string> TextsAround(std::string_view picture, const OzrLocale& locale) {
    const OzrData probe = OzrData::OfInteger(7);
    // This twin has "_" for each byte of the picture's own texts, which may hold digits.
    const std::string twin = probe.FormatNumberForEdit(&locale, picture, -1, -1);
    const size_t first = twin.find_first_of(digits);
    if (first == twin.npos) return {};
    const std::string text = probe.FormatNumber(&locale, picture, -1, -1);
    std::string front = text.substr(0, first), end = text.substr(twin.find_last_of(digits) + 1);
    std::erase_if(front, [](char each) { return signsAndBlanks.find(each) != signsAndBlanks.npos; });
    return {front, end.erase(0, end.find_first_not_of(signsAndBlanks))};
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

// Without the picture's texts.
std::string_view NumberIn(std::string_view typed, std::string_view picture, const OzrLocale& locale) {
    if (typed.find_first_not_of("0123456789.", typed.starts_with('-')) == typed.npos)
        return typed; // most are plain
    const auto [front, end] = TextsAround(picture, locale);
    std::string_view number = WithoutFront(typed, front);
    if (!end.empty() && !IsDigit(end[0]) && number.ends_with(end)) number.remove_suffix(end.size());
    return number;
}

// A text may tell the time more exactly than its picture does.
const char* TimeLeftOut(const DateMask& mask) {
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
    const bool isOfDates = !picture_.empty() && DateMask::Of(locale, picture_);
    const std::string dates = isOfDates ? picture_ : "YYYY/MM/DD";
    mask_ = DateMask::Of(locale, dates).value();
    mask_ = DateMask::Of(locale, dates + TimeLeftOut(mask_)).value_or(mask_);
    mask_.TakeFullYear();
}

std::optional<OzrData> TypedValueReader::Read(std::string_view text, OzrDataType type) const {
    if (!IsNumeric(type) && type != OzrDataType::Date) return OzrData::OfText(text);
    const bool isNothing = text.find_first_not_of("0 .:,/-") == text.npos; // as an empty date may look
    if (IsNumeric(type)) return ReadWrittenNumber(isNothing ? "0" : NumberIn(text, picture_, locale_), type);
    OzrData value;
    value.SetDateSerial(ReadDate(text));
    return value.ToBoolean() || isNothing ? std::optional(value) : std::nullopt;
}

double TypedValueReader::ReadDate(std::string_view text) const {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    const double date = ReadByPicture(text);
    return date != 0 ? date : ReadByPicture(PlainDateText(text));
}

// Fields show "2026/02/05" while they are edited, whatever their picture.
double TypedValueReader::ReadByPicture(std::string_view text) const {
    if (const std::optional<double> date = isFromFile_ ? ReadPlainDate(text) : std::nullopt) return *date;
    if (text.find('/') == 4 && !mask_.HasUsualOrder())
        if (const double date = ReadOtherDate(text); date != 0) return date;
    const std::optional<double> date =
        DateFieldEditor(locale_, mask_, false, reference_).ReadText(plat::FromNarrow(text));
    const bool isDuration = dateBefore_ > 0 && dateBefore_ < 1 && !mask_.Has(DateLetters::date);
    const bool mayBeOther = !date || (*date == 0 && !isFromFile_ && text.size() == 8); // 20260205 in YYMMDD
    if (mayBeOther) return ReadOtherDate(text);
    if (*date == 0 || !isDuration) return *date;
    return ParseDateText(nullptr, "0000/00/00 " + FormatDateSerial(nullptr, *date, "HH24:MI:SS"));
}

// Nobody looks at each date of a file: without the picture's separators it may have another order, too.
std::optional<double> TypedValueReader::ReadPlainDate(std::string_view text) const {
    const double date = ParseDateText(&locale_, text, true);
    const size_t mark = text.find_first_of("./-:"), own = picture_.find_first_of("./-:");
    if (mark != text.npos && (own == picture_.npos || text[mark] != picture_[own])) return date;
    const size_t row = std::min(text.find_first_not_of(digits), text.size());
    const bool isOtherRow = mark == text.npos && row > 4 && row != picture_.size();
    return date != 0 && (isOtherRow || mask_.HasUsualOrder()) ? std::optional(date) : std::nullopt;
}

// Some texts are dates whatever the picture: "2026-02-05", "20260205", "R8/2/5" and "5 Feb 2026".
double TypedValueReader::ReadOtherDate(std::string_view text) const {
    const size_t row = std::min(text.find_first_not_of(digits), text.size());
    if (isFromFile_ || (row % 2 == 0 && row != 2))
        return isFromFile_ || mask_.HasUsualOrder() ? ParseDateText(&locale_, text, true)
                                                    : TypedValueReader(locale_, {}).ReadDate(text);
    const bool hasName = std::ranges::any_of(text, plat::IsLetter);
    return hasName && mask_.FirstLetter() != 'D' ? TypedValueReader(locale_, "DD.MM.YYYY").ReadDate(text) : 0;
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
