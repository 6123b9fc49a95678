// What every visible object can tell of the pointer, and the pointer's look.
#include "engine/display/input/input_events.h"
#include "engine/display/object/display_host.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/window/input.h"

NodeRef<OzrEventObject> OzrDisplayObjectBase::CreateEventObject(int code, std::optional<plat::POINT> units,
                                                                OzrObject* target) {
    if (!IsRunEdition()) return {};
    NodeRef<OzrEventObject> event = NewEventFor(target ? *target : *this, code);
    AddEventValue(event, "ShiftKey", plat::IsKeyDown(plat::VK_SHIFT));
    AddEventValue(event, "CtrlKey", plat::IsKeyDown(plat::VK_CONTROL));
    AddEventValue(event, "AltKey", plat::IsKeyDown(plat::VK_MENU));
    if (!units) return event;
    AddEventValue(event, "xPos", units->x);
    AddEventValue(event, "yPos", units->y);
    return event;
}

bool OzrDisplayObjectBase::RaisePointerEvent(int code, plat::POINT client, OzrObject* target) {
    if (!IsRunEdition()) return false;
    if (code != DisplayEvent::RClicked || Host().usesMouse)
        PostEventObject(CreateEventObject(code, ContentScaler().UnscalePoint(client), target));
    return true;
}

bool OzrDisplayObjectBase::IsTapAndHold(plat::POINT client, OzrObject* item) {
    OzrData isWanted;
    (item ? item : this)->GetProperty(DisplayId::UseTapAndHold, isWanted);
    return IsRunEdition() && isWanted.ToBoolean() &&
           plat::RecognizeGesture(window_, client) == plat::GESTURE_HOLD;
}

bool OzrDisplayObjectBase::OnSetCursor() {
    if (!IsRunEdition() || !Context().Root()) return false;
    const bool waits = Host().showsWaitCursor;
    if (!waits && Host().usesMouse) return false;
    plat::SetCursor(waits ? plat::LoadCursor(plat::CursorKind::Wait) : nullptr);
    return true;
}
