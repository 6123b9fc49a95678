// The class ByteArray: bytes, also zero ones, made of numbers and texts.
#pragma once

#include "engine/core/classes/class_rows.h"

extern const OzrClassEntry byteArrayClass;
