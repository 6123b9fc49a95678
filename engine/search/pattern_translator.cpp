#include "engine/search/pattern_translator.h"

#include "engine/search/pattern_search.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/twin_characters.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr char32_t lastCode = 0x10FFFF;
constexpr std::string_view wordStart =
    R"((?<![0-9A-Za-z_\x{80}-\x{10ffff}])(?=[0-9A-Za-z_\x{80}-\x{10ffff}]))";
constexpr std::string_view wordEnd = R"((?<=[0-9A-Za-z_\x{80}-\x{10ffff}])(?![0-9A-Za-z_\x{80}-\x{10ffff}]))";

CodeSet Digits() {
    CodeSet set;
    set.Add('0', '9');
    return set;
}

CodeSet Spaces() {
    CodeSet set;
    set.Add('\t', '\r');
    set.Add(' ', ' ');
    return set;
}

CodeSet WordCharacters() {
    CodeSet set = Digits();
    set.Add('a', 'z');
    set.Add('A', 'Z');
    set.Add('_', '_');
    set.Add(0x80, lastCode);
    return set;
}

char32_t ControlOf(char32_t letter) {
    constexpr std::string_view letters = "abfnrtv", controls = "\a\b\f\n\r\t\v";
    const size_t at = letter < 0x80 ? letters.find(static_cast<char>(letter)) : letters.npos;
    return at == letters.npos ? letter : static_cast<char32_t>(controls[at]);
}

std::string CodeText(char32_t code) {
    char text[16];
    std::snprintf(text, sizeof text, "\\x{%x}", static_cast<unsigned>(code));
    return text;
}

std::string Utf8Of(char32_t code) {
    std::u16string wide(1, static_cast<char16_t>(code));
    if (code > 0xFFFF)
        wide = {static_cast<char16_t>(0xD7C0 + (code >> 10)), static_cast<char16_t>(0xDC00 + (code & 0x3FF))};
    return plat::Utf8FromWide(wide);
}

bool IsLetter(char32_t code) {
    return (code | 32) >= 'a' && (code | 32) <= 'z';
}

} // namespace

void CodeSet::AddOtherCase() {
    const auto ranges = ranges_;
    for (const auto& [first, last] : ranges) {
        for (const char32_t base : {U'a', U'A'}) {
            const char32_t from = std::max(first, base), to = std::min<char32_t>(last, base + 25);
            if (from <= to) Add(from ^ 32, to ^ 32);
        }
    }
}

void CodeSet::AddTwins() {
    const auto ranges = ranges_;
    for (const std::u16string_view side : plat::twins) {
        for (const char16_t code : side) {
            const char16_t twin = plat::TwinOf(code);
            if (std::ranges::any_of(ranges, [code](const auto& range) {
                    return range.first <= code && code <= range.second;
                }))
                Add(twin, twin);
        }
    }
}

CodeSet CodeSet::Complement() const {
    auto ranges = ranges_;
    ranges.emplace_back('\n', '\n');
    ranges.emplace_back('\r', '\r');
    std::sort(ranges.begin(), ranges.end());
    CodeSet rest;
    char32_t next = 0;
    for (const auto& [first, last] : ranges) {
        if (first > next) rest.Add(next, first - 1);
        next = std::max<char32_t>(next, last + 1);
    }
    if (next <= lastCode) rest.Add(next, lastCode);
    return rest;
}

CodeSet CodeSet::WithoutLineEnds() const {
    return Complement().Complement();
}

std::string CodeSet::Text() const {
    std::string text = "[";
    for (const auto& [first, last] : ranges_) text += CodeText(first) + '-' + CodeText(last);
    return ranges_.empty() ? "(?:(?!))" : text + ']';
}

PatternTranslator::PatternTranslator(std::string_view pattern, bool matchCase)
    : pattern_(pattern), matchCase_(matchCase) {
    Translate();
    EndRun();
    if (!openGroups_.empty()) throw PatternError{R"(\( without \))"};
}

char32_t PatternTranslator::Take() {
    const plat::Utf8Character character = plat::Utf8At(pattern_, at_);
    at_ += character.length;
    return character.code;
}

void PatternTranslator::Translate() {
    if (pattern_.starts_with('^')) {
        AddMark("^");
        ++at_;
    }
    while (!AtEnd()) {
        const char32_t code = Take();
        if (code == '.')
            AddAtom(".");
        else if (code == '[')
            AddAtom(TakeSet().Text());
        else if (code == '*' || code == '+' || code == '?')
            TakeRepeat(code);
        else if (code == '$' && AtEnd())
            AddMark("$");
        else if (code == '\\' && !AtEnd())
            TakeEscape();
        else
            AddLiteral(code);
    }
}

void PatternTranslator::TakeEscape() {
    const char32_t code = Take();
    CodeSet set;
    if (AddClass(code, set)) {
        AddAtom(set.WithoutLineEnds().Text());
    } else if (code == '(') {
        AddMark("(");
        openGroups_.push_back(++groups_);
    } else if (code == ')') {
        if (openGroups_.empty()) throw PatternError{R"(\) without \()"};
        AddMark(")");
        closedGroups_.push_back(openGroups_.back());
        openGroups_.pop_back();
    } else if (code == '<' || code == '>') {
        AddMark(code == '<' ? wordStart : wordEnd);
    } else if (code >= '1' && code <= '9') {
        TakeBackReference(code);
    } else if (code == 'x') {
        const char32_t named = TakeHex(); // exactly this character, in any mode
        set.Add(named, named);
        AddAtom(set.WithoutLineEnds().Text());
    } else {
        AddLiteral(ControlOf(code));
    }
}

void PatternTranslator::TakeBackReference(char32_t digit) {
    if (std::find(closedGroups_.begin(), closedGroups_.end(), static_cast<int>(digit - '0')) ==
        closedGroups_.end())
        throw PatternError{"reference to a group that is not there"};
    AddMark("\\g{" + std::string(1, static_cast<char>(digit)) + "}");
}

// "\x" without two digits is an "x".
char32_t PatternTranslator::TakeHex() {
    const std::string digits(pattern_.substr(at_, 2));
    if (digits.size() < 2 || digits.find_first_not_of("0123456789abcdefABCDEF") != digits.npos) return 'x';
    at_ += 2;
    return static_cast<char32_t>(std::stoi(digits, nullptr, 16));
}

bool PatternTranslator::AddClass(char32_t letter, CodeSet& set) const {
    switch (letter) {
    case 'd': set.Add(Digits()); return true;
    case 'D': set.Add(Digits().Complement()); return true;
    case 's': set.Add(Spaces()); return true;
    case 'S': set.Add(Spaces().Complement()); return true;
    case 'w': set.Add(WordCharacters()); return true;
    case 'W': set.Add(WordCharacters().Complement()); return true;
    default: return false;
    }
}

// No value for a class of characters, which has joined the set then.
std::optional<char32_t> PatternTranslator::TakeMember(CodeSet& set) {
    const char32_t code = Take();
    if (code != '\\' || AtEnd()) return code;
    const char32_t escaped = Take();
    if (AddClass(escaped, set)) return {};
    return escaped == 'x' ? TakeHex() : ControlOf(escaped);
}

// Behind "[": "^" turns the set round, and a "]" that comes first belongs to it.
CodeSet PatternTranslator::TakeSet() {
    CodeSet set;
    const bool isNegated = pattern_.substr(at_).starts_with('^');
    if (isNegated) ++at_;
    for (const size_t first = at_; AtEnd() || pattern_[at_] != ']' || at_ == first;) {
        if (AtEnd()) throw PatternError{"[ without ]"};
        const std::optional<char32_t> from = TakeMember(set);
        const std::string_view rest = pattern_.substr(at_);
        if (!from) continue;
        if (rest.size() < 2 || rest[0] != '-' || rest[1] == ']') {
            set.Add(*from, *from);
            continue;
        }
        ++at_;
        const char32_t to = TakeMember(set).value_or(*from);
        set.Add(std::min(*from, to), std::max(*from, to));
    }
    ++at_;
    if (!matchCase_) set.AddOtherCase();
    set.AddTwins();
    return isNegated ? set.Complement() : set.WithoutLineEnds();
}

// "*" and "+" with a "?" behind them take as little as they can, unless the pattern ends there.
void PatternTranslator::TakeRepeat(char32_t sign) {
    if (last_ == Last::Mark) throw PatternError{"nothing to repeat"};
    if (last_ == Last::Repeat) return; // says nothing new
    run_.resize(std::min(lastLiteral_, run_.size()));
    EndRun();
    result_ += static_cast<char>(sign);
    last_ = Last::Repeat;
    if (sign == '?' || !pattern_.substr(at_).starts_with('?')) return;
    ++at_;
    if (!AtEnd()) result_ += '?';
}

void PatternTranslator::AddLiteral(char32_t code) {
    if (code == '\n' || code == '\r') return AddAtom(CodeSet().Text());
    if (const char16_t twin = plat::TwinOf(code)) return AddAtom('[' + CodeText(code) + CodeText(twin) + ']');
    const std::string literal = Utf8Of(code);
    if (!IsLetter(code))
        result_ += CodeText(code);
    else if (matchCase_)
        result_ += literal;
    else
        result_ += {'[', literal[0], static_cast<char>(literal[0] ^ 32), ']'};
    lastLiteral_ = run_.size();
    run_ += literal;
    last_ = Last::Atom;
}

void PatternTranslator::AddAtom(std::string_view text) {
    EndRun();
    result_ += text;
    last_ = Last::Atom;
}

void PatternTranslator::AddMark(std::string_view text) {
    EndRun();
    result_ += text;
    last_ = Last::Mark;
}

void PatternTranslator::EndRun() {
    if (run_.size() > needed_.size()) needed_ = run_;
    run_.clear();
    lastLiteral_ = 0;
}
