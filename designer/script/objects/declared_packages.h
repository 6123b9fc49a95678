// Packages of runtimes on other devices. Scripts for those may name their classes and members; here they do
// nothing.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrPackageEntry ftpPackage;
extern const OzrPackageEntry speechPackage;
