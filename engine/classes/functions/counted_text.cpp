#include "engine/classes/functions/counted_text.h"

#include "engine/classes/functions/text_functions.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

constexpr size_t charactersPerMark = 256;

std::vector<size_t> MarksOf(std::string_view text) {
    std::vector<size_t> marks;
    for (size_t at = 0; at < text.size();
         at = AdvanceTextUnits(text, at, charactersPerMark, TextUnit::Character))
        marks.push_back(at);
    return marks;
}

} // namespace

int CountCharacters(std::string_view text) {
    int count = 0;
    for (size_t at = 0; at < text.size(); at += plat::CharLength(text, at)) count++;
    return count;
}

size_t AdvanceTextUnits(std::string_view text, size_t from, int64_t units, TextUnit unit) {
    size_t at = from;
    while (units > 0 && at < text.size()) {
        const size_t length = plat::CharLength(text, at);
        units -= unit == TextUnit::Byte ? static_cast<int64_t>(length) : 1;
        at += length;
    }
    return at;
}

int CountedText::CountBefore(size_t place, TextUnit unit) const {
    if (isAscii_ || unit == TextUnit::Byte) return static_cast<int>(place);
    const auto mark = std::prev(std::upper_bound(marks_.begin(), marks_.end(), place));
    return static_cast<int>(static_cast<size_t>(mark - marks_.begin()) * charactersPerMark) +
           CountCharacters(text_.substr(*mark, place - *mark));
}

size_t CountedText::PlaceBehind(int64_t units, TextUnit unit) const {
    if (units <= 0) return 0;
    const auto wanted = static_cast<size_t>(units);
    if (isAscii_) return std::min(wanted, text_.size());
    if (unit == TextUnit::Byte) {
        const size_t mark = *std::prev(std::upper_bound(marks_.begin(), marks_.end(), wanted));
        return AdvanceTextUnits(text_, mark, static_cast<int64_t>(wanted - mark), unit);
    }
    const size_t mark = std::min(wanted / charactersPerMark, marks_.size() - 1);
    return AdvanceTextUnits(text_, marks_[mark], static_cast<int64_t>(wanted - mark * charactersPerMark),
                            unit);
}

size_t CountedText::PlaceBehind(size_t from, int64_t units, TextUnit unit) const {
    if (!isAscii_ && units < static_cast<int64_t>(charactersPerMark))
        return AdvanceTextUnits(text_, from, units, unit);
    return PlaceBehind(CountBefore(from, unit) + std::max<int64_t>(units, 0), unit);
}

CountedText CountedTexts::Of(const OzrData& text) {
    CountedText counted(text.Text());
    counted.isAscii_ = text.IsAsciiText();
    if (counted.isAscii_ || counted.text_.size() <= charactersPerMark) return counted;
    auto known = std::ranges::find_if(known_, [&](const Known& each) { return each.text.SharesText(text); });
    if (known == known_.end()) {
        known = known_.begin() + static_cast<ptrdiff_t>(oldest_);
        oldest_ = (oldest_ + 1) % known_.size();
        *known = {text, MarksOf(text.Text())};
    }
    counted.marks_ = known->marks;
    return counted;
}

std::string_view CountedTexts::Field(const OzrData& text, std::string_view separator, int index) {
    constexpr size_t shortText = 256;
    const std::string_view whole = text.Text();
    if (whole.size() <= shortText) return TextField(whole, separator, index);
    const bool goesOn =
        field_.text.SharesText(text) && field_.separator == separator && index >= field_.index;
    if (!goesOn) field_ = {text, std::string(separator)};
    const std::string_view found = TextField(whole.substr(field_.place), separator, index - field_.index);
    if (found.data()) field_.index = index, field_.place = static_cast<size_t>(found.data() - whole.data());
    return found;
}
