#include "engine/controls/event_batch.h"

#include "engine/display/input/input_events.h"
#include "engine/vm/context/ozr_context.h"

EventBatch::~EventBatch() {
    if (!events_.empty()) static_cast<OzrContext&>(context_).PostEvents(std::move(events_));
}

void EventBatch::Add(OzrObject& target, int code) {
    if (NodeRef<OzrEventObject> event = NewEventFor(target, code)) events_.push_back(std::move(event));
}

void EventBatch::Notice(OzrObject& target, int property) {
    NodeRef<OzrEventObject> event = NewEventFor(target, EventCode::PropertyChanged);
    if (!event) return;
    event->GetPropertyEntry(PropertyId::EventProperty)->value = OzrData::OfInteger(property);
    events_.push_back(std::move(event));
}
