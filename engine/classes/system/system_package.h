// The package "System": the classes that every script has.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrPackageEntry systemPackage;

// A root object for programs without a user interface.
extern const OzrPackageEntry plainRootPackage;
