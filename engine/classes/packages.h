// All packages that need no user interface, for the programs that register them.
#pragma once

#include "engine/core/classes/class_rows.h"

std::span<const OzrPackageEntry* const> AllPackages();
