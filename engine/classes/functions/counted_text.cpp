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
    const auto number = static_cast<size_t>(mark - marks_.begin());
    const size_t passed = number == 0 ? 0 : number * charactersPerMark - skipped_;
    return static_cast<int>(passed) + CountCharacters(text_.substr(*mark, place - *mark));
}

size_t CountedText::PlaceBehind(int64_t units, TextUnit unit) const {
    if (units <= 0) return 0;
    const auto wanted = static_cast<size_t>(units);
    if (isAscii_) return std::min(wanted, text_.size());
    if (unit == TextUnit::Byte) {
        const size_t mark = *std::prev(std::upper_bound(marks_.begin(), marks_.end(), wanted));
        return AdvanceTextUnits(text_, mark, static_cast<int64_t>(wanted - mark), unit);
    }
    const size_t mark = std::min((skipped_ + wanted) / charactersPerMark, marks_.size() - 1);
    const size_t passed = mark == 0 ? 0 : mark * charactersPerMark - skipped_;
    return AdvanceTextUnits(text_, marks_[mark], static_cast<int64_t>(wanted - passed), unit);
}

size_t CountedText::PlaceBehind(size_t from, int64_t units, TextUnit unit) const {
    if (!isAscii_ && units < static_cast<int64_t>(charactersPerMark))
        return AdvanceTextUnits(text_, from, units, unit);
    return PlaceBehind(CountBefore(from, unit) + std::max<int64_t>(units, 0), unit);
}

// Who reads a text line by line cuts off its beginning each time: the marks behind it stay.
bool CountedTexts::MarkEnd(const Known& whole, Known& end) {
    const std::string_view text = whole.text.Text(), rest = end.text.Text();
    if (!text.ends_with(rest)) return false;
    const size_t start = text.size() - rest.size();
    const auto last = std::prev(std::ranges::upper_bound(whole.marks, start));
    const std::string_view gone = text.substr(*last, start - *last);
    const auto count = static_cast<size_t>(CountCharacters(gone));
    if (AdvanceTextUnits(text, *last, static_cast<int64_t>(count), TextUnit::Character) != start)
        return false; // the rest begins within a character
    end.skipped = count + (last == whole.marks.begin() ? whole.skipped : 0);
    end.marks = {0};
    for (auto mark = last + 1; mark != whole.marks.end(); ++mark) end.marks.push_back(*mark - start);
    return true;
}

CountedTexts::Known CountedTexts::MarksFor(const OzrData& text) const {
    Known marked{text, {}};
    for (const Known& each : known_)
        if (!each.marks.empty() && MarkEnd(each, marked)) return marked;
    marked.marks = MarksOf(text.Text());
    return marked;
}

CountedText CountedTexts::Of(const OzrData& text) {
    CountedText counted(text.Text());
    counted.isAscii_ = text.IsAsciiText();
    if (counted.isAscii_ || counted.text_.size() <= charactersPerMark) return counted;
    auto known = std::ranges::find_if(known_, [&](const Known& each) { return each.text.SharesText(text); });
    if (known == known_.end()) {
        known = known_.begin() + static_cast<ptrdiff_t>(oldest_);
        oldest_ = (oldest_ + 1) % known_.size();
        *known = MarksFor(text);
    }
    counted.marks_ = known->marks;
    counted.skipped_ = known->skipped;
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
