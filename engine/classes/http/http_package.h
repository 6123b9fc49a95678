// The package "http": sessions with servers, their requests and responses.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrPackageEntry httpPackage;
