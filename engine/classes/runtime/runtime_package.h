// The package "Runtime": files, the class of that name, and classes of other devices that scripts may name.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrPackageEntry runtimePackage;
