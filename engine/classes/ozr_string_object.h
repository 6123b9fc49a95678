// The class String: a text with the methods that scripts call on it.
#pragma once

#include "engine/core/class_rows.h"

extern const OzrClassEntry stringClass;

// An array of String objects.
bool StoreTextArray(IOzrContext& context, std::span<const std::string_view> texts, OzrData& result);
