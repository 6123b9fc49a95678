// JSON text as Arrays: an object by its names, an array by its indexes.
#pragma once

#include "engine/classes/arrays/ozr_array_object.h"
#include "engine/io/formats/json_text.h"

// Fills a new Array; what was read before an error stays in it.
JsonReadResult ReadJsonInto(OzrArrayObject& array, std::u16string_view text);

// Narrow text; none when the Array holds itself or too many levels.
std::optional<std::string> WriteJson(OzrArrayObject& array);
