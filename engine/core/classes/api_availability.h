// Since when, until when and on which product lines the members of the script language exist, where that is
// not said by their rows.
#pragma once

#include "engine/core/classes/api_range.h"

#include <string_view>

enum class ApiEntry : uint8_t {
    Package,
    Class,
    Global,   // a constant of no class
    Property, // these four belong to a class
    Method,
    Event,
    Constant,
    Value, // a constant in a property's list; its owner is "Class.Property"
};

// Packages, classes and global constants have no owner.
ApiRange AvailabilityOf(Edition edition, ApiEntry kind, std::string_view owner, std::string_view name,
                        ApiRange declared);

// High half: the lowest target for which the designer's property window offers the property; bit 15: none.
uint32_t PropertyWindowWord(std::string_view className, std::string_view property);
