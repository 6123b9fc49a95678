// An event on its way: to a handler, to the machine itself, or with an answer to a frame that waits.
#pragma once

#include "engine/core/ozr_object.h"

class ShellMessage;

class OzrEventObject : public OzrObject {
public:
    using OzrObject::OzrObject;

    // Property ids.
    enum : int { Reason = 0, From = 21, Enum = 22, Callback = 25, EventName = 30 };
    // Codes that the machine handles itself.
    enum : int {
        None = -999,
        FocusForward = 1,
        FocusBackward = 2,
        PropertyChanged = 3,
        Answer = 5,
        Change = 11,
        User = 5000
    };

    NodeRef<OzrObject> resumeFrom; // where a handler asked for the event to travel on
    OzrObject* current = nullptr;  // whose handler runs
    bool isHandled = false;
    bool travelsOn = false;
    bool isSynchronous = false;
    std::function<void(OzrObject& target, OzrEventObject&, int phase)>
        completion;                        // 0 begin, 1 handler found, 2 end
    std::unique_ptr<ShellMessage> message; // an answer carries the very message that was posted
};
