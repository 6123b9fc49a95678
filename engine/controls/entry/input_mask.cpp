#include "engine/controls/entry/input_mask.h"

#include "engine/controls/entry/input_text.h"
#include "platform/ui/services/letter_forms.h"

#include <algorithm>

namespace {

enum Accepts : int {
    Digits = 0x01,
    Signs = 0x02,
    Letters = 0x04,
    Blanks = 0x08,
    Others = 0x30, // symbols, kana, and all wide characters as they are
    Anything = Digits | Signs | Letters | Blanks | Others,
    Required = 0x40,
    Upper = 0x80,
    Lower = 0x100,
};

// 0: the character is a literal.
int AcceptedBy(char16_t maskCharacter) {
    switch (maskCharacter) {
    case u'#': return Digits | Signs | Blanks;
    case u'0': return Digits | Required;
    case u'9': return Digits;
    case u'?':
    case u'L': return Letters | Required;
    case u'l': return Letters;
    case u'A': return Letters | Digits | Required;
    case u'a': return Letters | Digits;
    case u'&':
    case u'C': return Anything | Required;
    case u'c': return Anything;
    default: return 0;
    }
}

int KindOf(char16_t character) {
    if (IsDigit(character)) return Digits;
    if (IsLetter(character)) return Letters;
    if (character == u'+' || character == u'-') return Signs;
    return character == u' ' ? Blanks : Others;
}

// Full-width digits, letters and signs count as the half-width ones.
char16_t Narrowed(char16_t character) {
    const plat::Text half = plat::FormOf({&character, 1}, plat::LetterForm::HalfWidth);
    return half.size() == 1 ? half[0] : character;
}

bool IsHalfOfPair(char16_t unit) {
    return unit >= 0xD800 && unit < 0xE000;
}

} // namespace

InputMask::InputMask(plat::TextView pattern) {
    int letterCase = 0;
    for (size_t at = 0; at < pattern.size(); at++) {
        const char16_t character = pattern[at];
        const plat::TextView rest = pattern.substr(at + 1);
        if (character == u';') {
            if (rest.size() == 1) placeholder_ = rest[0];
            break;
        }
        if (character == u'>') {
            letterCase = Upper;
        } else if (character == u'<') {
            letterCase = rest.starts_with(u'>') ? 0 : int(Lower);
            at += rest.starts_with(u'>');
        } else if (character == u'\\' && !rest.empty()) {
            positions_.push_back({.literal = pattern[++at]});
        } else if (const int accepts = AcceptedBy(character)) {
            positions_.push_back({.accepts = accepts | letterCase});
        } else {
            positions_.push_back({.literal = character});
        }
    }
}

bool InputMask::TakesOnlyKeys() const {
    return !IsEmpty() &&
           std::ranges::none_of(positions_, [](const Position& each) { return each.accepts & Others; });
}

plat::Text InputMask::ApplyMask(plat::TextView value) const {
    plat::Text typed(value);
    if (IsEmpty()) return typed;
    std::erase_if(typed, [](char16_t each) { return each == u'\r' || each == u'\n'; });
    plat::Text shown;
    size_t next = 0;
    for (const Position& position : positions_)
        shown += !position.accepts ? position.literal : next < typed.size() ? typed[next++] : placeholder_;
    return shown;
}

plat::Text InputMask::StripMask(plat::TextView shown) const {
    if (IsEmpty()) return plat::Text(shown);
    plat::Text value;
    for (size_t at = 0; at < positions_.size(); at++)
        if (positions_[at].accepts) value += at < shown.size() ? shown[at] : placeholder_;
    return value;
}

bool InputMask::IsComplete(plat::TextView shown) const {
    for (int at = 0; at < Count(); at++) {
        const auto [accepts, literal] = positions_[at];
        const char16_t character = static_cast<size_t>(at) < shown.size() ? shown[at] : placeholder_;
        const bool fits = !accepts                    ? character == literal
                          : character == placeholder_ ? !(accepts & Required)
                                                      : AcceptChar(at, character) != 0;
        if (!fits) return false;
    }
    return true;
}

char16_t InputMask::AcceptChar(int position, char16_t character) const {
    if (position >= Count() || character < u' ' || character == u'\x7F' || IsHalfOfPair(character)) return 0;
    const int accepts = positions_[position].accepts;
    if (!(accepts & Others)) character = Narrowed(character);
    if (!(accepts & KindOf(character))) return 0;
    return accepts & Upper ? ToUpper(character) : accepts & Lower ? ToLower(character) : character;
}

int InputMask::FindInputAtOrAfter(int position) const {
    while (position < Count() && !IsInput(position)) position++;
    return std::min(position, Count());
}

int InputMask::FindInputBefore(int position) const {
    for (int at = std::min(position, Count()) - 1; at >= 0; at--)
        if (IsInput(at)) return at;
    return FindInputAtOrAfter(0);
}

void InputMask::SelectFrom(EditState& state, int position) const {
    state.start = FindInputAtOrAfter(position);
    state.end = std::min(state.start + 1, Count());
}

// Afterwards the text has the pattern's length and literals, whatever it was before.
void InputMask::ClearRange(plat::Text& shown, int from, int to) const {
    shown = ApplyMask(StripMask(shown));
    for (int at = from; at < std::min(to, Count()); at++)
        if (IsInput(at)) shown[at] = placeholder_;
}

bool InputMask::Type(EditState& state, char16_t character) const {
    const int target = FindInputAtOrAfter(state.start);
    const char16_t stored = AcceptChar(target, character);
    if (!stored) return false;
    ClearRange(state.text, state.start, state.end);
    state.text[target] = stored;
    SelectFrom(state, target + 1);
    return state.start == Count();
}

void InputMask::Paste(EditState& state, plat::TextView text, int classes) const {
    ClearRange(state.text, state.start, state.end);
    int at = state.start, behindWritten = state.start;
    for (const char16_t character : text) {
        while (at < Count() && !IsInput(at) && positions_[at].literal != character) at++;
        if (at >= Count()) break;
        if (!IsInput(at)) {
            at++;
        } else if (const char16_t stored =
                       IsCharAllowed(character, classes) ? AcceptChar(at, character) : 0) {
            state.text[at] = stored;
            behindWritten = ++at;
        }
    }
    SelectFrom(state, behindWritten);
}

void InputMask::Backspace(EditState& state) const {
    if (state.end - state.start < 2) Left(state);
    ClearSelection(state);
}

void InputMask::ClearSelection(EditState& state) const {
    ClearRange(state.text, state.start, state.end);
    SelectFrom(state, state.start);
}

void InputMask::LeaveEnd(EditState& state) const {
    if (state.start < Count()) return;
    int at = FindInputAtOrAfter(0);
    while (at < Count() && state.text[at] != placeholder_) at = FindInputAtOrAfter(at + 1);
    SelectFrom(state, at < Count() ? at : FindInputBefore(Count()));
}

void InputMask::Right(EditState& state) const {
    SelectFrom(state, std::max(state.start + 1, state.end));
}
