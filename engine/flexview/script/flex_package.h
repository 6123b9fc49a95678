// All packages of programs that show forms with grids.
#pragma once

#include "engine/core/classes/class_rows.h"

// FormPackages, with the grid's classes behind the others of their package.
std::span<const OzrPackageEntry* const> VisiblePackages();
