// Arrays whose elements have text members, as methods return lists of named things.
#pragma once

#include "engine/core/ozr_object_manager.h"

using TextRows = std::vector<std::vector<std::string>>;

// The array's class, the names of its members, and a row of texts for each element.
bool MakeTableOfTexts(IOzrContext& context, const char* className, std::initializer_list<const char*> members,
                      const TextRows& rows, OzrData& result);
