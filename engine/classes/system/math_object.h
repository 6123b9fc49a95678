// The class Math: constants, and functions that scripts call on the class's name.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry mathClass;
