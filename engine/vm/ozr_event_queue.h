// The events that wait for the machine's thread. Any thread posts.
#pragma once

#include "engine/vm/ozr_event_object.h"

#include <deque>

class OzrContext;

class OzrEventQueue {
public:
    using Event = NodeRef<OzrEventObject>;

    explicit OzrEventQueue(OzrContext& context) : context_(context) {}

    bool Push(Event event);
    void PushAll(std::vector<Event> events);
    void Clear();
    bool IsEmpty() const;
    Event Pop();
    bool Contains(const std::function<bool(OzrEventObject&)>& matches) const;
    Event TakeAnswer(const ShellMessage* message);

    // The script method PostEvent.
    bool PostFromScript(OzrObject& sender, std::span<OzrData> arguments);

    void Dump(std::FILE* file) const;

private:
    void TraceEvent(OzrEventObject& event) const;

    OzrContext& context_;
    mutable std::recursive_mutex mutex_;
    std::deque<Event> events_;
};
