// The packages ExternalObject and DB: what scripts know of components outside the engine.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrPackageEntry externalPackage;
extern const OzrPackageEntry databasePackage;
