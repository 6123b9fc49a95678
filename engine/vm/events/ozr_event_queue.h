// What waits for the machine's thread: events, and changes that windows made to their objects. Any thread
// posts.
#pragma once

#include "engine/vm/events/ozr_event_object.h"
#include "platform/base/system/users_work.h"

#include <deque>
#include <mutex>

class OzrContext;

class OzrEventQueue {
public:
    using Event = NodeRef<OzrEventObject>;
    using Change = std::function<void()>;

    explicit OzrEventQueue(OzrContext& context) : context_(context) {}

    // An event whose target lies in a visible top-level class is dispatched at once, on the calling thread.
    bool Push(Event event);
    void PushAll(std::vector<Event> events);
    void PushChange(Change change);
    void PushMark(Change reached); // runs in its turn too, but later changes need not wait for it
    bool HasChanges() const;       // a later change must not overtake them
    void Clear();
    bool IsEmpty() const;
    bool IsNextUnasked() const;

    struct Entry {
        Event event;
        Change change; // in place of an event
        bool isMark = false;
        plat::UsersWork::Cause cause = plat::UsersWork::Now(); // what comes of the user's work is his, too
    };
    Entry Pop(); // the oldest one; empty when there is none
    Event TakeAnswer(const ShellMessage& message);

    // The script method PostEvent.
    bool PostFromScript(OzrObject& sender, std::span<OzrData> arguments);

    void Dump(std::FILE* file) const;

    std::atomic<bool> tracesEvents{false}; // to the debugger

private:
    void TraceEvent(OzrEventObject& event) const;
    void Append(Event event);
    bool PassOn(OzrObject& sender);

    OzrContext& context_;
    mutable std::mutex mutex_;
    std::deque<Entry> entries_;
    size_t changes_ = 0;
};
