#include "engine/display/input/input_events.h"

#include "engine/vm/context/ozr_context.h"

namespace {

void AddChild(const NodeRef<OzrEventObject>& event, const NameKey& className, std::string_view name,
              const OzrData& value) {
    if (!event) return;
    const auto child =
        NodeRef<OzrObject>::Adopt(event->Context().Objects().CreateObjectByClassName(className, name));
    if (child && child->SetProperty(PropertyId::Value, value, false)) event->InsertBefore(*child, nullptr);
}

} // namespace

void AddEventValue(const NodeRef<OzrEventObject>& event, std::string_view name, int value) {
    static const NameKey numberClass("Number");
    AddChild(event, numberClass, name, OzrData::OfInteger(value));
}

void AddEventValue(const NodeRef<OzrEventObject>& event, std::string_view name, std::string_view text) {
    static const NameKey stringClass("String");
    AddChild(event, stringClass, name, OzrData::OfText(text));
}

NodeRef<OzrEventObject> NewEventFor(OzrObject& target, int code) {
    if (target.IsDeleted()) return {};
    return NodeRef<OzrEventObject>::Adopt(ContextOf(target).NewEvent(target, code));
}

bool PostEventObject(NodeRef<OzrEventObject> event) {
    if (!event) return false;
    IOzrContext& context = event->Context();
    return context.PostEvent(*event.Detach());
}
