#include "engine/core/classes/name_key.h"

#include "engine/text/ignore_case.h"

bool NameKey::EqualsInOtherCase(std::string_view name) const {
    return EqualsIgnoreCase(text, name);
}
