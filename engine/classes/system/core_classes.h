// Small classes that need little of their own: functions, events, records, and the base of what loads by URL.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry functionClass;
extern const OzrClassEntry eventClass;
extern const OzrClassEntry netObjectClass;
extern const OzrClassEntry recordClass;
