// The classes Number and Fixed: floating-point numbers with their notations, and decimals with their
// rounding.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry numberClass;
extern const OzrClassEntry fixedClass;
