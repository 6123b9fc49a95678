// What becomes of an event: focus moves, bindings that follow a change, answers for waiting frames, and the
// handlers of scripts.
#pragma once

#include "engine/vm/events/ozr_event_object.h"

class OzrContext;

// False: an error is pending.
bool DispatchEvent(OzrContext& context, OzrEventObject& event);

// Runs a handler that a script attached with catchevent or peekevent.
bool RunEventHandlerRecord(OzrContext& context, OzrEventObject& event, OzrObject& object,
                           const OzrEventHandler& handler);
