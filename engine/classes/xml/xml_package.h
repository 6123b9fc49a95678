// The packages "XML" and "XPath": documents, and questions to them.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrPackageEntry xmlPackage;
extern const OzrPackageEntry xpathPackage;
