#include "engine/core/name_key.h"

#include "engine/core/ozr_text_case.h"

// Both have the same length.
bool NameKey::EqualsInOtherCase(std::string_view name) const {
    return BeginsWithIgnoringCase(text, name);
}
