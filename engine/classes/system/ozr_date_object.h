// The class Date: a date with its time of day, in local time.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry dateClass;
