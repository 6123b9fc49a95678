// Letter case of names, the same on every machine: Latin, Greek and Cyrillic letters, full-width ones too.
#pragma once

#include <string_view>

namespace plat {

char16_t LowerCase(char16_t unit);
bool EqualsInAnyCase(std::u16string_view a, std::u16string_view b);
bool LessInAnyCase(std::u16string_view a, std::u16string_view b);

} // namespace plat
