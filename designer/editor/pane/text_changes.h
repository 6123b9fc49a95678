// How one text becomes another, by few and small replacements.
#pragma once

#include "designer/script/text/text_edit.h"

#include <string_view>
#include <utility>

// The lengths of the beginning and of the end that two texts have in common, in whole characters.
std::pair<size_t, size_t> CommonEnds(std::string_view a, std::string_view b);

// Line by line, so that whatever sticks to a line of the old text stays with it.
TextEdits ChangesBetween(std::string_view before, std::string_view after);
