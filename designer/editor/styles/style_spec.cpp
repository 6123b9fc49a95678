#include "designer/editor/styles/style_spec.h"

#include "designer/editor/styles/editor_properties.h"
#include "designer/editor/styles/word_list.h"

#include <algorithm>

namespace {

// Each is turned off by its name with "not" in front.
constexpr std::pair<std::string_view, std::optional<bool> StyleSpec::*> switches[] = {
    {"bold", &StyleSpec::bold},           {"italics", &StyleSpec::italics},
    {"eolfilled", &StyleSpec::eolFilled}, {"underlined", &StyleSpec::underlined},
    {"visible", &StyleSpec::visible},     {"changeable", &StyleSpec::changeable}};

uint32_t ColourOf(std::string_view value) {
    const std::string text = LowerAscii(value);
    const auto digit = [&](size_t at) {
        const size_t found = at < text.size() ? std::string_view("0123456789abcdef").find(text[at]) : 0;
        return found < 16 ? static_cast<uint32_t>(found) : 0;
    };
    const auto channel = [&](size_t at) { return digit(at) * 16 + digit(at + 1); };
    return channel(1) | channel(3) << 8 | channel(5) << 16;
}

StyleSpec::Case CaseOf(std::string_view value) {
    if (value.starts_with('u')) return StyleSpec::Case::Upper;
    return value.starts_with('l') ? StyleSpec::Case::Lower : StyleSpec::Case::Mixed;
}

} // namespace

bool StyleSpec::Parse(std::string_view definition) {
    for (const std::string_view item : SplitWords(definition, ",")) {
        const std::string_view name = item.substr(0, item.find(':'));
        const std::string_view value = item.substr(std::min(name.size() + 1, item.size()));
        if (name == "font") std::ranges::replace(font.emplace(value), '|', ',');
        if (name == "size") size = LeadingNumber(value);
        if (name == "fore") fore = ColourOf(value);
        if (name == "back") back = ColourOf(value);
        if (name == "case") letterCase = CaseOf(value);
        const bool isOff = name.starts_with("not");
        for (const auto& [word, member] : switches)
            if (word == name.substr(isOff ? 3 : 0)) this->*member = !isOff;
    }
    return !definition.empty();
}
