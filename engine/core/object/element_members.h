// An array declared inside another one has a place in each element: "orders[0].lines". The members that its
// rows have belong to "orders.lines", the declaration. When a script names one of them for a single array, as
// in "orders[0].lines.amount", an object is made there that stands for this member of all rows of that array.
#pragma once

#include "engine/core/object/ozr_object.h"

OzrObject* FindMemberOfRows(OzrObject& array, const NameKey& name); // null: the rows have no such member
bool StandsForRows(const OzrNode& member);
