// The class Exception: an error with its message, and the place in the script where it arose.
#pragma once

#include "engine/core/class_rows.h"

extern const OzrClassEntry exceptionClass;
