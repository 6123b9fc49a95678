// The class "Object", from which all others derive, for the room that registers the System package.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry objectClass;

// For classes whose objects need no C++ class of their own.
OzrObject* CreatePlainObject(IOzrContext& context, const OzrClassDescriptor& objectClass,
                             std::string_view name);
