#include "engine/vm/events/ozr_event_object.h"

OzrEventObject::OzrEventObject(const OzrEventObject& source)
    : OzrObject(source),
      resumeFrom(source.resumeFrom),
      isHandled(source.isHandled),
      travelsOn(source.travelsOn),
      isSynchronous(source.isSynchronous),
      completion(source.completion) {
    isQueued = false;
}

bool OzrEventObject::Initialize(std::span<OzrData> arguments) {
    if (arguments.empty() || arguments.size() > 2) return true;
    if (!Context().ToInteger(arguments[0])) return false;
    SetProperty(PropertyId::Value, arguments[0], false);
    if (arguments.size() == 1) return true;
    if (!Context().ToString(arguments[1])) return false;
    return SetProperty(PropertyId::EventName, arguments[1], false);
}

void OzrEventObject::ForgetNodes() {
    resumeFrom = {};
    current = nullptr;
    message.reset();
    OzrObject::ForgetNodes();
}

int OzrEventObject::Code() {
    OzrData code;
    GetProperty(PropertyId::Value, code);
    return code.ToInteger();
}

OzrObject* OzrEventObject::Target() {
    OzrData target;
    GetProperty(PropertyId::EventFrom, target);
    return target.IsReference(ReferenceKind::Object) ? AsObject(target.Node()) : nullptr;
}

void OzrEventObject::SetTarget(OzrObject* target) {
    if (OzrPropertySlot* slot = GetPropertyEntry(PropertyId::EventFrom)) slot->value.SetReference(target);
}

std::string OzrEventObject::EventName() {
    OzrData name;
    GetProperty(PropertyId::EventName, name);
    return name.GetText();
}
