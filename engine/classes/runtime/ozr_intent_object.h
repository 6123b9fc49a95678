// The classes Intent and ExternalService: requests to other applications and services of a device. Here there
// are none: scripts may make them, and their methods say that they are not supported.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry intentClass;
extern const OzrClassEntry externalServiceClass;
