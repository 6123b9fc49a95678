#include "engine/text/text_offsets.h"

#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

constexpr size_t markDistance = 64;

uint8_t WideLength(std::u16string_view wide, size_t at) {
    auto isSurrogate = [&](size_t place, char16_t kind) {
        return place < wide.size() && (wide[place] & 0xFC00) == kind;
    };
    return isSurrogate(at, 0xD800) && isSurrogate(at + 1, 0xDC00) ? 2 : 1;
}

// CR LF ends one line, not two.
bool EndsLine(std::u16string_view wide, size_t at) {
    return wide[at] == u'\n' || (wide[at] == u'\r' && (at + 1 == wide.size() || wide[at + 1] != u'\n'));
}

} // namespace

TextOffsets TextOffsets::OfNarrow(std::string_view text) {
    std::u16string wide = plat::FromNarrow(text);
    return {text, plat::Utf8FromWide(wide), wide};
}

TextOffsets TextOffsets::OfUtf8(std::string_view text) {
    std::u16string wide = plat::WideFromUtf8(text);
    return {plat::ToNarrow(wide), text, wide};
}

TextOffsets TextOffsets::OfWide(std::u16string_view text) {
    return {plat::ToNarrow(text), plat::Utf8FromWide(text), text};
}

// The three forms have the same characters, so one walk measures them all.
TextOffsets::TextOffsets(std::string_view narrow, std::string_view utf8, std::u16string_view wide) {
    steps_.reserve(wide.size());
    for (TextPlace place; place.wide < wide.size(); Advance(place, steps_.back())) {
        if (steps_.size() % markDistance == 0) marks_.push_back(place);
        steps_.push_back({.narrow = static_cast<uint8_t>(plat::CharLength(narrow, place.narrow)),
                          .utf8 = plat::Utf8At(utf8, place.utf8).length,
                          .wide = WideLength(wide, place.wide),
                          .endsLine = EndsLine(wide, place.wide)});
    }
}

void TextOffsets::Advance(TextPlace& place, Step step) {
    place.narrow += step.narrow;
    place.utf8 += step.utf8;
    place.wide += step.wide;
    place.column += step.wide;
    if (!step.endsLine) return;
    ++place.line;
    place.column = 1;
}

TextPlace TextOffsets::Find(size_t TextPlace::* form, size_t position) const {
    auto behind =
        std::upper_bound(marks_.begin(), marks_.end(), position,
                         [form](size_t wanted, const TextPlace& mark) { return wanted < mark.*form; });
    if (behind == marks_.begin()) return {};
    TextPlace place = *(behind - 1);
    for (size_t at = static_cast<size_t>(behind - marks_.begin() - 1) * markDistance; at < steps_.size();
         ++at) {
        TextPlace next = place;
        Advance(next, steps_[at]);
        if (next.*form > position) break;
        place = next;
    }
    return place;
}
