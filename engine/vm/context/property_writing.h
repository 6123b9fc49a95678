// The rules for writing into a property, whoever does it. What changes beyond it is the writer's matter.
#pragma once

#include "engine/vm/context/ozr_context.h"

// Plug-ins give references to objects only, and their errors name the class in place of the object.
enum class PropertyWriter : uint8_t { Script, Plugin };

// Makes the value what the property will hold. Null, with an error pending, when it may not be written now or
// not hold that.
const OzrPropertyEntry* ConvertForProperty(OzrContext& context, const OzrObject& object, int id,
                                           OzrData& value, PropertyWriter writer);

// A literal block becomes a reference to the object that it describes. False with an error pending.
bool BuildLiteral(OzrContext& context, OzrData& value);
std::string LiteralTag(const OzrData& literal); // "<csv>"; it stands in front of the block's content
