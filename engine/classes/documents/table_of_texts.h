// Arrays as methods return them: of texts, and of elements that have text members.
#pragma once

#include "engine/core/object/ozr_object_manager.h"

using TextRows = std::vector<std::vector<std::string>>;

// The array's class, the names of its members, and a row of texts for each element.
bool MakeTableOfTexts(IOzrContext& context, const char* className, std::initializer_list<const char*> members,
                      const TextRows& rows, OzrData& result);

// An array of the class String.
bool MakeArrayOfTexts(IOzrContext& context, const std::vector<std::string_view>& texts, OzrData& result);
bool MakeArrayOfTexts(IOzrContext& context, const std::vector<std::string>& texts, OzrData& result);

// A Record with a Number for each name.
bool MakeRecordOfNumbers(IOzrContext& context, std::initializer_list<std::pair<const char*, double>> members,
                         OzrData& result);
