// How values that stand for something else are followed to what they stand for.
#pragma once

#include "engine/vm/context/ozr_context.h"

// Members that every object has without a property slot.
bool IsIntrinsicProperty(int id);

// Whether an object of its own stands for a value of the type when a member of it is asked for.
constexpr bool IsBoxed(OzrDataType type) {
    return type == OzrDataType::Integer || type == OzrDataType::Number || type == OzrDataType::Date ||
           type == OzrDataType::String || type == OzrDataType::Fixed;
}

// Each is false with an error pending.
bool FollowProperties(OzrContext& context, OzrData& value); // a reference to a property becomes its value
bool ReadReference(OzrContext& context, OzrData& value);    // one to an object, too; nothing becomes a text
bool ReadMember(OzrObject& object, int id, OzrData& output);

// Why the value cannot be called; 0: it can.
int CallError(const OzrData& callee);
