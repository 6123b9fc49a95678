// The classes LocalDB and LocalDBStatement: databases on a device. Here there are none: scripts may make the
// objects, and their methods say that they are not supported.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry localDbClass;
extern const OzrClassEntry localDbStatementClass;
