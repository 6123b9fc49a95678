#include "engine/vm/events/ozr_event_queue.h"

#include "engine/core/object/ozr_object_manager.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/events/event_dispatch.h"

namespace {

bool IsPane(const OzrClassDescriptor& itsClass) {
    return itsClass.Flags().topLevel && itsClass.Flags().innerDisplay;
}

bool HasPanes(const OzrClassManager& classes) {
    bool hasAny = false;
    classes.ForEachClass([&](const OzrClassDescriptor& each) { hasAny |= IsPane(each); });
    return hasAny;
}

bool IsInPane(const OzrObject* target) {
    while (target && !IsPane(target->Class())) target = target->ParentObject();
    return target;
}

// Scripts may move or delete what stands above the target, so other threads look there with the lock only.
// Most hosts have no panes, and nobody waits.
bool IsDispatchedAtOnce(OzrContext& context, OzrEventObject& event) {
    if (event.Code() == OzrEventObject::Answer) return false;
    if (context.IsOnVmThread()) return IsInPane(event.Target());
    if (!HasPanes(context.Classes())) return false;
    const OzrContext::Locked locked(context);
    return IsInPane(event.Target());
}

} // namespace

bool OzrEventQueue::Push(Event event) {
    event->isQueued = true;
    if (tracesEvents && context_.Hooks()) {
        if (context_.IsOnVmThread())
            TraceEvent(*event);
        else
            PushMark([this, event] { TraceEvent(*event); }); // it looks at the target's path, too
    }
    if (IsDispatchedAtOnce(context_, *event)) {
        const OzrContext::Locked locked(context_);
        event->isSynchronous = true;
        const bool isDone = DispatchEvent(context_, *event);
        event->isQueued = false;
        if (!isDone && !context_.IsOnVmThread())
            context_.Errors().Report(); // no script is there to hear of it
        return isDone;
    }
    Append(std::move(event));
    return true;
}

void OzrEventQueue::Append(Event event) {
    event->isHandled = event->travelsOn = false;
    event->resumeFrom = {};
    const std::lock_guard guard(mutex_);
    entries_.push_back({std::move(event), {}});
}

void OzrEventQueue::PushAll(std::vector<Event> events) {
    for (Event& event : events) Push(std::move(event));
}

void OzrEventQueue::PushChange(Change change) {
    const std::lock_guard guard(mutex_);
    changes_++;
    entries_.push_back({{}, std::move(change)});
}

void OzrEventQueue::PushMark(Change reached) {
    const std::lock_guard guard(mutex_);
    entries_.push_back({{}, std::move(reached), true});
}

bool OzrEventQueue::HasChanges() const {
    const std::lock_guard guard(mutex_);
    return changes_ > 0;
}

void OzrEventQueue::Clear() {
    std::deque<Entry> dropped; // their nodes go without the lock
    const std::lock_guard guard(mutex_);
    dropped.swap(entries_);
    changes_ = 0;
}

bool OzrEventQueue::IsEmpty() const {
    const std::lock_guard guard(mutex_);
    return entries_.empty();
}

bool OzrEventQueue::IsNextUnasked() const {
    const std::lock_guard guard(mutex_);
    return !entries_.empty() && !entries_.front().cause;
}

OzrEventQueue::Entry OzrEventQueue::Pop() {
    const std::lock_guard guard(mutex_);
    if (entries_.empty()) return {};
    Entry oldest = std::move(entries_.front());
    entries_.pop_front();
    if (oldest.event) oldest.event->isQueued = false;
    if (oldest.change && !oldest.isMark) changes_--;
    return oldest;
}

OzrEventQueue::Event OzrEventQueue::TakeAnswer(const ShellMessage& message) {
    const std::lock_guard guard(mutex_);
    for (auto each = entries_.begin(); each != entries_.end(); ++each) {
        if (!each->event || each->event->message.get() != &message) continue;
        Event answer = std::move(each->event);
        if (each->cause) plat::UsersWork::GoOnFor(each->cause);
        entries_.erase(each);
        return answer;
    }
    return {};
}

void OzrEventQueue::TraceEvent(OzrEventObject& event) const {
    const int code = event.Code();
    if (code >= OzrEventObject::FocusForward && code <= OzrEventObject::Answer) return;
    const OzrObject* target = event.Target();
    const std::string path = target ? target->GetPath() : std::string();
    std::string name = event.EventName();
    if (name.empty()) name = std::to_string(code);
    context_.Hooks()->OnTrace("Event" + (path.empty() ? "" : " " + path) + "(" + name + ")\n");
}

// The event whose handler runs goes on to the objects around the sender.
bool OzrEventQueue::PassOn(OzrObject& sender) {
    OzrEventObject* event = context_.Machine().CurrentEvent();
    if (!event || event->current != &sender) {
        context_.Errors().SetError("OZR", event ? OzrErrors::EventRouteChanged : OzrErrors::NothingToPost);
        return false;
    }
    event->resumeFrom = NodeRef<OzrObject>(&sender);
    event->travelsOn = true;
    return true;
}

bool OzrEventQueue::PostFromScript(OzrObject& sender, std::span<OzrData> arguments) {
    if (arguments.empty()) return PassOn(sender);
    OzrData first = arguments[0];
    if (!context_.ResolveReference(first)) return false;
    auto* event =
        first.IsReference(ReferenceKind::Object) ? dynamic_cast<OzrEventObject*>(first.Node()) : nullptr;
    if (!event) {
        if (!context_.ToInteger(first)) return false;
        if (arguments.size() > 1 && !context_.ToString(arguments[1])) return false;
        const std::string_view name = arguments.size() > 1 ? arguments[1].Text() : std::string_view();
        OzrObject* made = context_.Objects().CreateEventObject(&sender, first.Integer(), name);
        return made && context_.PostEvent(*made);
    }
    if (event == context_.Machine().CurrentEvent() && event->current) return PassOn(sender);
    if (event->isQueued) {
        context_.Errors().SetError("OZR", OzrErrors::NotWritable, {event->Class().Name(), "FROM"});
        return false;
    }
    if (event->EventName().empty()) {
        const OzrEventEntry* known = sender.Class().FindEventByCode(event->Code());
        if (known && event->Code() < EventCode::User)
            event->GetPropertyEntry(PropertyId::EventName)->value.SetString(known->name);
    }
    event->SetTarget(&sender);
    event->AddRef();
    return context_.PostEvent(*event);
}

void OzrEventQueue::Dump(std::FILE* file) const {
    const std::lock_guard guard(mutex_);
    for (const Entry& each : entries_)
        if (each.event) each.event->Dump(file);
}
