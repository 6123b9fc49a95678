#pragma once

#include "svg/tree/svg_names.h"
#include "xml/dom/xml_forward.h"

#include <array>
#include <cstdint>
#include <forward_list>
#include <optional>

// What an element itself says about its properties, by attributes or in "style". The first answer stays for
// as long as the element lives.
class SvgStyle {
public:
    explicit SvgStyle(const xmlElement& element);

    // No value: it is left to the parent.
    std::optional<std::string_view> Value(SvgAttributeCode code);
    // The id in "url(#id)"; empty when the attribute says something else.
    std::optional<std::string_view> Reference(SvgAttributeCode code);

private:
    struct Answer {
        int key;
        std::string text;
    };
    using Reader = std::optional<std::string> (SvgStyle::*)(SvgAttributeCode) const;

    std::optional<std::string_view> Remembered(int key, SvgAttributeCode code, Reader read);
    std::optional<std::string> ReadValue(SvgAttributeCode code) const;
    std::optional<std::string> ReadReference(SvgAttributeCode code) const;
    std::string Attribute(SvgAttributeCode code) const;
    std::optional<std::string_view> DeclarationAt(size_t place, size_t length) const;

    enum class Known : uint8_t { NotYet, Silent, Answered };

    const xmlElement& element_;
    std::string text_;
    std::array<Known, 2 * std::size(svgAttributeNames)> known_{}; // values, then references
    std::forward_list<Answer> answers_;
};
