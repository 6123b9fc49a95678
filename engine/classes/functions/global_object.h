// The object on which scripts call the global functions.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry globalObjectClass;

OzrObject* CreateGlobalObject(IOzrContext& context, const OzrClassDescriptor& itsClass,
                              std::string_view name);
