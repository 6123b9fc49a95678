// The class String: a text with the methods that scripts call on it.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry stringClass;
