// The classes ExternalObject and ExtVal: objects of class libraries outside the engine, and values for them.
// Both check and keep what they are given; no library is reached.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry externalObjectClass;
extern const OzrClassEntry extValClass;
