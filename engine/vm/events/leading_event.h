// An event of what the user's own entry has set going, such as a timer that its handler has started. It comes
// unasked, but leads on in a list as that handler does:
//     event->completion = LeadingEvent();
#pragma once

#include "engine/vm/events/ozr_event_object.h"

struct LeadingEvent {
    decltype(OzrEventObject::completion) then = {};

    void operator()(OzrObject& target, OzrEventObject& event, OzrEventObject::Phase phase) const {
        if (then) then(target, event, phase);
    }
    static bool Is(const OzrEventObject* event) { return event && event->completion.target<LeadingEvent>(); }
};
