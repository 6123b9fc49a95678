// One style definition, such as "fore:#0000FF,bold". What it does not name has no value.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

struct StyleSpec {
    enum class Case { Mixed, Upper, Lower };

    // False for an empty definition. Later items win, unknown ones are passed over.
    bool Parse(std::string_view definition);

    std::optional<std::string> font;
    std::optional<int> size;
    std::optional<uint32_t> fore, back; // red in the lowest byte
    std::optional<bool> bold, italics, eolFilled, underlined, visible, changeable;
    std::optional<Case> letterCase;
};
