// The rows of the grid's classes, and of its operators.
#pragma once

#include "engine/core/classes/class_rows.h"

std::span<const OzrClassEntry* const> FlexClasses();
std::span<const OzrOperatorEntry> FlexOperators();
