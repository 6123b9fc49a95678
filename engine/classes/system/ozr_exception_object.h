// The class Exception: an error with its message, and the place in the script where it arose.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry exceptionClass;

// For classes of exceptions that add nothing of their own.
OzrObject* CreateExceptionObject(IOzrContext& context, const OzrClassDescriptor& itsClass,
                                 std::string_view name);
