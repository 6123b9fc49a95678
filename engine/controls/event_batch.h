// Events that belong to one change, and reach the script together when the batch ends.
#pragma once

#include "engine/vm/events/ozr_event_object.h"

class EventBatch {
public:
    explicit EventBatch(IOzrContext& context) : context_(context) {}
    ~EventBatch();
    EventBatch(const EventBatch&) = delete;
    EventBatch& operator=(const EventBatch&) = delete;

    void Add(OzrObject& target, int code);
    void Notice(OzrObject& target, int property); // bindings are to follow what the user has changed

private:
    IOzrContext& context_;
    std::vector<NodeRef<OzrEventObject>> events_;
};
