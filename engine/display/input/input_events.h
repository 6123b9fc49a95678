// Events that carry their arguments as children.
#pragma once

#include "engine/vm/events/ozr_event_object.h"

// Each adds one child behind the others: a Number, or a String. Nothing happens without an event.
void AddEventValue(const NodeRef<OzrEventObject>& event, std::string_view name, int value);
void AddEventValue(const NodeRef<OzrEventObject>& event, std::string_view name, std::string_view text);

// Null when the target is deleted: what it would say no longer matters to anyone.
NodeRef<OzrEventObject> NewEventFor(OzrObject& target, int code);
bool PostEventObject(NodeRef<OzrEventObject> event); // false without one
