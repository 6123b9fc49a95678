// The package "csv": tables of texts, and what they do with arrays.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrPackageEntry csvPackage;
