// An event of what the user's own entry has set going: a timer that its handler has started, or a request
// that this timer has sent. It comes unasked, but leads on in a list as that handler does:
//     event->completion = LeadingEvent{{}, lead};
#pragma once

#include "engine/vm/events/ozr_event_object.h"
#include "platform/base/system/users_work.h"

struct LeadingEvent {
    using Lead = std::shared_ptr<bool>; // whether it is still to come. Null: nothing leads on

    decltype(OzrEventObject::completion) then;
    Lead lead;

    void operator()(OzrObject& target, OzrEventObject& event, OzrEventObject::Phase phase) const {
        if (then) then(target, event, phase);
    }

    // What the script that handles that event does, or sets going.
    static Lead LeadOf(const OzrEventObject* current) {
        if (plat::UsersWork::IsNow()) return std::make_shared<bool>(true);
        const auto* leading = current ? current->completion.target<LeadingEvent>() : nullptr;
        return leading ? leading->lead : nullptr;
    }
};
