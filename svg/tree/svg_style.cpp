#include "svg/tree/svg_style.h"

#include "svg/geometry/svg_text_scan.h"
#include "xml/dom/xml_element.h"

#include <algorithm>
#include <strings.h>

namespace {

constexpr std::string_view referenceStart = "url(#";

bool IsReference(std::string_view value) {
    return value.size() >= referenceStart.size() &&
           strncasecmp(value.data(), referenceStart.data(), referenceStart.size()) == 0;
}

std::string IdIn(std::string_view reference) {
    reference.remove_prefix(referenceStart.size());
    return std::string(svg::Trimmed(reference.substr(0, reference.size() - 1)));
}

} // namespace

SvgStyle::SvgStyle(const xmlElement& element)
    : element_(element), text_(Attribute(SvgAttributeCode::Style)) {}

std::optional<std::string_view> SvgStyle::Value(SvgAttributeCode code) {
    return Remembered(static_cast<int>(code), code, &SvgStyle::ReadValue);
}

std::optional<std::string_view> SvgStyle::Reference(SvgAttributeCode code) {
    return Remembered(static_cast<int>(code) + std::ssize(svgAttributeNames), code, &SvgStyle::ReadReference);
}

std::optional<std::string_view> SvgStyle::Remembered(int key, SvgAttributeCode code, Reader read) {
    Known& known = known_[static_cast<size_t>(key)];
    if (known == Known::NotYet) {
        std::optional<std::string> text = (this->*read)(code);
        known = text ? Known::Answered : Known::Silent;
        if (text) answers_.push_front({key, std::move(*text)});
    }
    if (known == Known::Silent) return {};
    return std::ranges::find(answers_, key, &Answer::key)->text;
}

std::string SvgStyle::Attribute(SvgAttributeCode code) const {
    return std::string(svg::Trimmed(element_.GetAttributeByCode(SvgCodeSet, static_cast<int>(code))));
}

// The value behind a name that was found; none when that is a part of a longer name, or of another value.
std::optional<std::string_view> SvgStyle::DeclarationAt(size_t place, size_t length) const {
    if ((place > 0 && text_[place - 1] == '-') || text_[place + length] == '-') return {};
    const size_t colon = text_.find_first_of(":;", place);
    if (colon == text_.npos || text_[colon] == ';') return {};
    return std::string_view(text_).substr(colon + 1, text_.find(';', colon) - colon - 1);
}

// The last declaration wins.
std::optional<std::string> SvgStyle::ReadValue(SvgAttributeCode code) const {
    if (std::string value = Attribute(code); !value.empty()) return value;
    const std::string_view name = GetSvgAttributeName(code);
    for (size_t place = text_.rfind(name); place != text_.npos;
         place = place ? text_.rfind(name, place - 1) : text_.npos) {
        const auto declared = DeclarationAt(place, name.size());
        if (!declared) continue;
        if (declared->empty() && text_.back() != ':') return {};
        std::string value(svg::Trimmed(*declared));
        if (IsReference(value)) return "";
        if (const size_t hash = value.find('#'); hash != value.npos) value.erase(hash, 1);
        if (value.find(')') != value.npos) value.pop_back();
        return std::string(svg::Trimmed(value));
    }
    return {};
}

// The first declaration wins.
std::optional<std::string> SvgStyle::ReadReference(SvgAttributeCode code) const {
    if (const std::string value = Attribute(code); !value.empty())
        return IsReference(value) ? IdIn(value) : "";
    const std::string_view name = GetSvgAttributeName(code);
    for (size_t place = text_.find(name); place != text_.npos; place = text_.find(name, place + 1)) {
        const auto declared = DeclarationAt(place, name.size());
        if (!declared || (place > 0 && text_[place - 1] == '#')) continue;
        const std::string_view value = svg::Trimmed(*declared);
        if (IsReference(value)) return IdIn(value);
        if (value.empty() && !declared->empty()) return "";
        break;
    }
    return {};
}
