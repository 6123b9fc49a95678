#include "engine/text/ignore_case.h"

#include "platform/base/text/codepage.h"

namespace {

template <class Unit>
Unit Lower(Unit unit) {
    return unit >= 'A' && unit <= 'Z' ? static_cast<Unit>(unit + ('a' - 'A')) : unit;
}

// The character at the offset, whole.
std::string_view CharacterAt(std::string_view text, size_t offset) {
    return text.substr(offset, plat::CharLength(text, offset));
}

bool IsSameCharacter(std::string_view a, std::string_view b) {
    return a == b || (a.size() == 1 && b.size() == 1 && Lower(a[0]) == Lower(b[0]));
}

std::u16string LowerText(std::u16string text) {
    for (char16_t& unit : text) unit = Lower(unit);
    return text;
}

} // namespace

std::string LowerCase(std::string text) {
    for (size_t at = 0; at < text.size(); at += plat::CharLength(text, at)) text[at] = ToLowerAscii(text[at]);
    return text;
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) {
    if (a.size() != b.size()) return false;
    for (size_t at = 0; at < a.size(); ++at) {
        if (a[at] != b[at]) {
            if (Lower(a[at]) != Lower(b[at])) return false;
        } else if (plat::CharLength(a, at) == 2) {
            ++at;
            if (a[at] != b[at]) return false;
        }
    }
    return true;
}

bool EqualsIgnoreCaseN(std::string_view a, std::string_view b, size_t bytes) {
    return EqualsIgnoreCase(a.substr(0, bytes), b.substr(0, bytes));
}

bool MatchWildcardIgnoreCase(std::string_view name, std::string_view pattern) {
    size_t inName = 0, inPattern = 0;
    while (inName < name.size()) {
        if (inPattern == pattern.size()) return false;
        std::string_view wanted = CharacterAt(pattern, inPattern);
        if (IsSameCharacter(CharacterAt(name, inName), wanted)) {
            inName += wanted.size();
            inPattern += wanted.size();
            continue;
        }
        if (wanted != "*") return false;
        std::string_view rest = pattern.substr(++inPattern);
        if (rest.empty()) return true;
        std::string_view next = CharacterAt(rest, 0);
        while (inName < name.size() && CharacterAt(name, inName) != next)
            inName += plat::CharLength(name, inName);
        // Names without a dot match "*.*" too.
        if (inName == name.size()) return rest == ".*";
    }
    return inPattern == pattern.size();
}

int CompareIgnoreCase(const DualString& a, const DualString& b) {
    if (a.IsWide() || b.IsWide()) return LowerText(a.GetWide()).compare(LowerText(b.GetWide()));
    return LowerCase(a.GetMultiByte()).compare(LowerCase(b.GetMultiByte()));
}
