#include "engine/display/ozr_display_object_method.h"

#include "engine/vm/context/ozr_context.h"

bool OzrDisplayObjectMethod::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    const bool isRun = IsRunEdition();
    switch (id) {
    case DisplayMethod::SetFocus:
        if (isRun) RequestFocus();
        return true;
    case DisplayMethod::MoveFocus: return !isRun || MoveFocus(arguments);
    default: return OzrDisplayObjectBase::CallMethod(id, arguments, result);
    }
}

bool OzrDisplayObjectMethod::MoveFocus(std::span<OzrData> arguments) {
    int direction = DisplayEvent::FocusForward;
    if (!arguments.empty()) {
        if (!Context().ToInteger(arguments[0])) return false;
        direction = arguments[0].Integer();
    }
    const bool isKnown = direction == DisplayEvent::FocusForward || direction == DisplayEvent::FocusBackward;
    return !isKnown || RaiseEvent(direction);
}
