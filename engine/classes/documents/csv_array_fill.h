// CSV rows on the right of an array: each row goes into one element, each column into the member that its
// name says. In a container that shows pages, a full page is shown and its elements serve again; events tell
// where the value of a key column changes.
#pragma once

#include "engine/core/classes/class_rows.h"

#include <vector>

bool FillArrayFromCsvLiteral(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& array,
                             const OzrData& right, OzrData& result);
bool FillArrayFromCsvDocument(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& array,
                              const OzrData& right, OzrData& result);

// The living children that are no functions: in an array, what each element repeats.
std::vector<OzrObject*> ListMembers(const OzrObject& object);
