// Members and constants that only other devices have. Scripts for them are designed here as well.
#pragma once

#include "engine/core/classes/class_rows.h"

// These packages, their classes with all members that a design may name.
std::vector<const OzrPackageEntry*> WithDeclaredMembers(std::span<const OzrPackageEntry* const> packages);
