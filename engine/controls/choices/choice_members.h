// The rows that the controls with items, and their items, share.
#pragma once

#include "engine/controls/control_members.h"

inline constexpr OzrConstantEntry unselected[] = {Named("$UNSELECTED", -1)};
inline constexpr OzrPropertyEntry indexProperty =
    IntegerProperty("Value", PropertyId::Value, nullptr, unselected);
inline constexpr OzrPropertyEntry selectedProperty = FlagProperty("Selected", ControlId::Selected, falseTrue);

inline constexpr auto choiceProperties = JoinRows(std::array{indexProperty, toolTipProperty}, colorProperties,
                                                  declaredFontProperties, displayProperties);
inline constexpr std::array boxProperties = {
    Declared(FlagProperty("Border", DisplayId::Border, falseTrue)),
    Declared(IntegerProperty("Scroll", DisplayId::Scroll, nullptr, scrollModes))};
inline constexpr auto groupProperties = JoinRows(choiceProperties, boxProperties, tabKeyProperties);
inline constexpr auto listEvents = JoinRows(focusEvents, displayEvents);

// Lines of lists have no window; the items of groups have.
inline constexpr std::array lineProperties = {ValueProperty(), selectedProperty, titleProperty, useChange};
inline constexpr auto lineEvents = JoinRows(touchEvents, std::array{changeEvents[0]});
inline constexpr OzrClassEntry::Flags lineFlags{.attachable = true, .itemOnly = true};

inline constexpr auto markItemProperties =
    JoinRows(std::array{ValueProperty(), selectedProperty, titleProperty, toolTipProperty}, displayProperties,
             focusProperties);
inline constexpr auto markItemEvents = JoinRows(touchEvents, focusEvents, displayEvents);
inline constexpr OzrClassEntry::Flags markItemFlags{
    .attachable = true, .focusable = true, .itemOnly = true, .innerDisplay = true, .inForms = true};
