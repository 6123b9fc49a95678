// The package "json": documents of Arrays.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrPackageEntry jsonPackage;
