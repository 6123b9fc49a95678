// What << does with a grid.
#pragma once

#include "engine/core/classes/class_rows.h"

bool LoadFromCsv(IOzrContext&, const OzrOperatorEntry&, OzrObject& view, const OzrData& document, OzrData&);
bool LoadFromStream(IOzrContext&, const OzrOperatorEntry&, OzrObject& view, const OzrData& reader, OzrData&);
bool SaveToCsv(IOzrContext&, const OzrOperatorEntry&, OzrObject& document, const OzrData& view, OzrData&);
