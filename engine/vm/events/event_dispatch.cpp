#include "engine/vm/events/event_dispatch.h"

#include "engine/core/object/object_walkers.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/events/focus_target.h"
#include "engine/vm/machine/ozr_function_object.h"

namespace {

// The keyboard's order begins at the active form.
OzrObject* FocusScope(OzrContext& context, const OzrObject& target) {
    OzrObject* scope = context.Shell().GetCurrentObject();
    if (!scope) scope = context.Root();
    return scope == &target && context.Shell().GetWindowObject() ? nullptr : scope;
}

void MoveFocus(OzrContext& context, OzrObject& target, bool forward) {
    OzrObject* scope = FocusScope(context, target);
    if (!scope) return;
    OzrObjectFocusWalker walker(scope);
    walker.SetCurrent(&target);
    const OzrObject* first = nullptr;
    for (;;) {
        OzrObject* next = forward ? walker.NextObject() : walker.MovePrevious();
        if (!next || next == &target || next == first) return;
        if (!first) first = next;
        auto* wanted = dynamic_cast<IFocusTarget*>(next);
        const bool mayBeSkipped = !forward || scope != &target;
        if (!wanted || !wanted->StandsForItsGroup() || (mayBeSkipped && wanted->IsSkippedByTab())) continue;
        if (!wanted->RefusesFocus()) wanted->RequestFocus();
        return;
    }
}

int ChangedProperty(OzrEventObject& event) {
    OzrData property;
    event.GetProperty(PropertyId::EventProperty, property);
    return property.Type() == OzrDataType::Integer ? property.Integer() : 0;
}

// "clicked" is handled by "OnClicked"; none for events without a name.
std::string HandlerName(OzrEventObject& event) {
    std::string name = event.EventName();
    if (name.empty()) return {};
    if (name[0] >= 'a' && name[0] <= 'z') name[0] = static_cast<char>(name[0] - 'a' + 'A');
    return "On" + name;
}

// The event is the last declared parameter.
bool CallHandler(OzrContext& context, OzrEventObject& event, OzrObject& object, OzrFunctionObject& handler) {
    event.isHandled = true;
    event.current = &object;
    RunRequest request;
    request.code = handler.code;
    request.self.SetReference(&object);
    request.symbols = handler.symbols;
    request.event = &event;
    request.function = &handler;
    request.isTopLevel = !context.Machine().HasFrame(); // the dispatch holds all that it goes on with
    request.bodyClass = handler.origin.owningClass;
    if (handler.parameterCount > 0) {
        request.arguments.resize(static_cast<size_t>(handler.parameterCount));
        request.arguments.back().SetReference(&event);
    }
    OzrData result;
    return context.RunFrame(request, result);
}

void Forget(OzrEventObject& event) {
    event.isHandled = event.travelsOn = false;
    event.resumeFrom = {};
}

// The innermost handler runs; the ones around it only when it says so.
bool CallHandlers(OzrContext& context, OzrEventObject& event, OzrObject& target) {
    NodeRef<OzrObject> at(event.resumeFrom ? event.resumeFrom->ParentObject() : &target);
    Forget(event);
    const std::string name = HandlerName(event);
    const NameKey handlerName(name);
    const auto completion = event.completion;
    if (completion) completion(target, event, OzrEventObject::Phase::Begin);
    for (; at; at = NodeRef<OzrObject>(at->ParentObject())) {
        if (at->IsDeleted() || name.empty()) continue;
        const NodeRef<OzrObject> handler(context.Objects().FindChildObject(*at, handlerName));
        if (!handler || !handler->Class().IsFunction()) continue;
        if (completion) completion(target, event, OzrEventObject::Phase::Handler);
        if (!CallHandler(context, event, *at, static_cast<OzrFunctionObject&>(*handler))) return false;
        if (event.isHandled && !event.travelsOn) break;
        Forget(event);
    }
    event.current = nullptr;
    if (completion) completion(target, event, OzrEventObject::Phase::End);
    return true;
}

bool IsDetachedWindow(const OzrObject& target) {
    return target.Class().IsDisplay() && !target.Parent() && target.Class().Name() != "root";
}

} // namespace

bool DispatchEvent(OzrContext& context, OzrEventObject& event) {
    const int code = event.Code();
    if (code == OzrEventObject::None) return true;
    OzrData from;
    event.GetProperty(PropertyId::EventFrom, from);
    if (!from.IsReference(ReferenceKind::Object)) {
        context.Errors().SetError("OZR", OzrErrors::NoEvent);
        return false;
    }
    if (!from.Node()) return true;
    OzrObject& target = *AsObject(from.Node());
    switch (code) {
    case OzrEventObject::PropertyChanged:
        context.Bindings().RunChangesNow(target, ChangedProperty(event));
        context.RequestSync();
        return true;
    case OzrEventObject::Answer: return true; // the frame that waited for it is gone
    default: break;
    }
    if (IsDetachedWindow(target)) return true;
    if (code == OzrEventObject::FocusForward || code == OzrEventObject::FocusBackward) {
        if (event.completion) event.completion(target, event, OzrEventObject::Phase::Begin);
        if (!event.isHandled) MoveFocus(context, target, code == OzrEventObject::FocusForward);
        return true;
    }
    return CallHandlers(context, event, target);
}

bool RunEventHandlerRecord(OzrContext& context, OzrEventObject& event, OzrObject& object,
                           const OzrEventHandler& handler) {
    if (!handler.peeks) event.isHandled = true;
    event.current = &object;
    RunRequest request;
    request.code = handler.code;
    request.self.SetReference(&object);
    request.symbols = std::static_pointer_cast<const OzrvmSymbolTable>(handler.module);
    request.event = &event;
    OzrData result;
    if (context.RunFrame(request, result)) return true;
    context.Errors().Report();
    return false;
}
