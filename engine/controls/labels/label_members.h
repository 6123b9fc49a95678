// The rows that Label and ImageLabel share.
#pragma once

#include "engine/controls/control_members.h"

inline constexpr OzrPropertyEntry::Range borderStyleRange{0, 12};

inline constexpr auto labelBoxProperties = JoinRows(
    std::array{ValueProperty(), FlagProperty("Transparent", DisplayId::Transparent, falseTrue),
               FlagProperty("Border", DisplayId::Border, falseTrue),
               IntegerProperty("BorderStyle", DisplayId::BorderStyle, &borderStyleRange, borderStyles),
               cornerRadiusProperty, noPrefixProperty, toolTipProperty, tapAndHoldProperty},
    colorProperties, displayProperties);
inline constexpr auto labelEvents = JoinRows(displayEvents, clickEvents, buttonUpEvents);
