// The frames of the machine with their variables.
#include "engine/debug/debugged_scripts.h"
#include "engine/debug/inspector.h"
#include "engine/debug/shown_values.h"
#include "engine/vm/machine/ozr_function_object.h"

#include <ranges>

namespace {

std::string NameOrAddress(const OzrObject& object) {
    return object.Name().empty() ? AddressText(object.Identity()) + " (" + object.Class().Name() + ')'
                                 : object.Name();
}

OzrObject* ObjectIn(const OzrData& value, ReferenceKind kind) {
    return value.IsReference(kind) ? AsObject(value.Node()) : nullptr;
}

// A variable may stand for another one, or hold its value in a box.
OzrData Resolved(OzrData value, const OzrContext& context, const FrameView& frame) {
    if (value.IsReference(ReferenceKind::Variable)) value = context.FrameLocal(frame.identity, value.Index());
    return value.Type() == OzrDataType::Handle ? value.HandleTarget() : value;
}

std::string LabelOf(const OzrContext& context, const FrameView& frame) {
    const std::string code = frame.function ? NameOrAddress(*frame.function) : ">>>";
    const OzrObject* self = ObjectIn(Resolved(frame.self, context, frame), ReferenceKind::Object);
    return self ? code + '.' + NameOrAddress(*self) : code;
}

std::string PathOf(const OzrData& value, const FrameView& frame, int32_t slot) {
    if (!value.IsReference()) return AddressText(frame.identity) + ':' + std::to_string(slot);
    if (const OzrObject* object = ObjectIn(value, ReferenceKind::Object)) return OzrObjectPath(*object);
    if (const OzrObject* owner = ObjectIn(value, ReferenceKind::Property))
        return OzrObjectPath(*owner) + '.' + GetMemberName(*owner, value.Index());
    return value.Class() ? "class Reference (" + value.Class()->Name() + ')' : "";
}

std::u16string ValueOf(const OzrData& value, OzrObject* object) {
    if (OzrObject* owner = ObjectIn(value, ReferenceKind::Property)) return ShortValue(*owner, value.Index());
    if (object) return ShortValue(*object);
    return value.IsNull() ? u"null" : value.IsUndefined() ? u"undefined" : u"";
}

} // namespace

void Inspector::WriteVariable(const FrameView& frame, const ScriptDebugInfo::Variable& variable) {
    const OzrData value = Resolved(context_.FrameLocal(frame.identity, variable.slot), context_, frame);
    ReplyElement element("var");
    element.With("name", variable.name).With("offset", variable.slot);
    if (const std::string path = PathOf(value, frame, variable.slot); !path.empty())
        element.With("path", path);
    NodeRef<OzrObject> object(ObjectIn(value, ReferenceKind::Object));
    const bool holdsValue = value.IsPlain() && !value.IsNull() && !value.IsUndefined();
    if (holdsValue || value.IsReference(ReferenceKind::Property))
        object = context_.Objects().ObjectOfValue(value);
    element.With("class", object ? object->Class().Name() : "")
        .With("baseClass", object ? object->Class().NativeClass().Name() : "")
        .With("value", ValueOf(value, object.get()));
    reply_.Add(element);
}

// Each frame lies inside its caller's.
void Inspector::WriteStackList(const DebugCommand&) {
    reply_.Open(ReplyElement("stacklist"));
    const std::vector<FrameView> frames = context_.Machine().Frames();
    for (const FrameView& frame : frames | std::views::reverse) {
        const SourcePosition& at = frame.position;
        reply_.Open(ReplyElement("stack")
                        .With("url", at.url)
                        .With("id", at.resourceId)
                        .With("position", scripts_.ToDesigner(at.resourceId, at.offset))
                        .With("label", LabelOf(context_, frame)));
        for (const auto& variable : scripts_.VariablesAt(at)) WriteVariable(frame, variable);
    }
}
