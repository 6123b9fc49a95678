// The classes of forms and their controls.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrPackageEntry standardPackage;

// All packages of programs that show forms. The factory of "root" is the program's.
std::span<const OzrPackageEntry* const> FormPackages();

// Makes the kinds of windows known that the controls use.
bool RegisterControlClasses();
