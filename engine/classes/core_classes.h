// The classes on which the machine itself rests: functions, events, exceptions and the system object.
#pragma once

#include "engine/core/class_rows.h"

extern const OzrClassEntry functionClass;
extern const OzrClassEntry eventClass;
extern const OzrClassEntry exceptionClass;
extern const OzrClassEntry recordClass;
extern const OzrClassEntry systemObjectClass;
