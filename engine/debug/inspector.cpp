#include "engine/debug/inspector.h"

#include "engine/debug/creation_records.h"
#include "engine/debug/debugged_scripts.h"
#include "engine/debug/shown_values.h"
#include "engine/vm/machine/value_resolution.h"
#include "platform/base/text/codepage.h"

namespace {

constexpr int deepestTree = 200; // scripts can chain objects without end, but the thread's stack has one
constexpr std::string_view unnamedGroup = "*";

bool IsEnginesEvent(OzrObject& object) {
    constexpr int lastOwnEvent = 9;
    if (!object.Class().Key().Names("Event")) return false;
    const OzrPropertySlot* number = object.GetPropertyEntry(PropertyId::Value);
    return number && number->value.ToInteger() <= lastOwnEvent;
}

} // namespace

struct Inspector::Question {
    DebugCommand::Code code;
    DebugNotification::Code answer;
    void (Inspector::*write)(const DebugCommand&);
};

const Inspector::Question* Inspector::FindQuestion(int32_t code) {
    using Ask = DebugCommand;
    using Tell = DebugNotification;
    static constexpr Question questions[] = {
        {Ask::RequestNodeList, Tell::NodeList, &Inspector::WriteNodeList},
        {Ask::RequestPropertyList, Tell::PropertyList, &Inspector::WritePropertyList},
        {Ask::RequestStackList, Tell::StackList, &Inspector::WriteStackList},
        {Ask::RequestContextNodeList, Tell::ContextNodeList, &Inspector::WriteContextNodeList},
        {Ask::Evaluate, Tell::Evaluation, &Inspector::WriteEvaluation},
        {Ask::RequestClassInfo, Tell::ClassInfo, &Inspector::WriteClassInfo},
    };
    const auto found = std::ranges::find(questions, code, &Question::code);
    return found == std::end(questions) ? nullptr : found;
}

Inspector::Inspector(OzrContext& context, const DebuggedScripts& scripts, const CreationRecords& creations)
    : context_(context),
      scripts_(scripts),
      creations_(creations),
      keepsError_(context.Errors()),
      current_(context.Machine().HasFrame() ? context.Machine().CurrentThis() : nullptr) {}

bool Inspector::IsQuestion(const DebugCommand& command) {
    return FindQuestion(command.code) != nullptr;
}

DebugNotification Inspector::Answer(const DebugCommand& question) {
    const Question& row = *FindQuestion(question.code);
    try {
        (this->*row.write)(question);
    } catch (const std::exception&) { // the designer waits for an answer, and gets what there is
    }
    return {row.answer, reply_.Finish()};
}

// The last step may be a property: then it is the object that this refers to, or a new one with its value.
NodeRef<OzrObject> Inspector::Find(std::string_view path) const {
    OzrObjectManager& objects = context_.Objects();
    NodeRef<OzrObject> object = objects.FindObjectByPath(path);
    const size_t point = path.rfind('.');
    if (object || point == path.npos) return object;
    const NodeRef<OzrObject> owner = objects.FindObjectByPath(path.substr(0, point));
    const std::optional<int> member = owner ? FindMember(*owner, path.substr(point + 1)) : std::nullopt;
    OzrData value;
    if (!member || !(IsIntrinsicProperty(*member) ? OzrContext::GetIntrinsicProperty(*owner, *member, value)
                                                  : owner->GetProperty(*member, value)))
        return {};
    return objects.ObjectOfValue(std::move(value));
}

// Without functions, and without the objects that stand for the static methods of classes.
std::vector<OzrObject*> Inspector::ChildrenOf(const OzrObject& parent, bool withElements) const {
    std::vector<OzrObject*> children;
    for (OzrNode* node = parent.FirstChild(); node; node = node->NextSibling()) {
        OzrObject& child = *AsObject(node);
        const bool standsForClass = &parent == context_.Global() && child.Name() == child.Class().Name();
        if (child.IsDeleted() || child.Class().IsFunction() || standsForClass ||
            child.Kind() == NodeKind::Element)
            continue;
        children.push_back(&child);
        for (size_t i = 0; withElements && child.IsArray() && i < child.CountLivingElements(); i++)
            children.push_back(AsObject(child.LivingElement(i)));
    }
    return children;
}

std::vector<NodeRef<OzrObject>> Inspector::TopLevelObjects() const {
    context_.Machine().DropSpareObjects();
    std::vector<NodeRef<OzrObject>> objects = ListObjects(context_.Objects());
    std::erase_if(objects, [&](const NodeRef<OzrObject>& each) {
        return (each->Parent() && !each->IsDeleted()) || each->Kind() == NodeKind::Element ||
               each.get() == context_.Root() || each.get() == context_.Global() || IsEnginesEvent(*each);
    });
    return objects;
}

// Up to its first blank it is a step of a path.
std::string Inspector::NameOf(const OzrObject& object) const {
    const std::string suffix = object.IsArray() && object.ArrayIndex() >= 0 ? "[]" : "";
    const bool hasPlace = object.Parent() ? !object.IsDeleted() : &object == context_.Root();
    if (object.Name().empty() || !hasPlace)
        return context_.Messages().Format("DEBUG", 9002,
                                          {int64_t(object.Identity()), suffix, object.Class().Name()});
    if (const FunctionOrigin* origin = object.Origin(); origin && origin->owningClass)
        return origin->owningClass->Name() + "::" + object.Name();
    if (object.Kind() == NodeKind::Element && object.ArrayOwner())
        return object.Name() + '[' + std::to_string(object.PositionInArray()) + ']';
    return object.Name() + suffix;
}

ReplyElement Inspector::GetNodeText(const OzrObject& object, std::string_view element) const {
    ReplyElement node(element);
    node.With("name", NameOf(object)).With("class", object.Class().Name());
    if (&object == current_) node.With("current", "true");
    if (object.IsArray() && object.ArrayIndex() >= 0) node.With("array", "true");
    node.With("baseClass", object.Class().NativeClass().Name());
    if (const CreationRecords::Record* made = creations_.Find(object))
        node.With("id", made->scriptId).With("position", scripts_.ToDesigner(made->scriptId, made->offset));
    return node;
}

void Inspector::WriteNodeTree(const OzrObject& object, int levelsLeft) {
    const std::vector<OzrObject*> children = ChildrenOf(object);
    if (children.empty() || levelsLeft == 0) return reply_.Add(GetNodeText(object));
    reply_.Open(GetNodeText(object));
    for (const OzrObject* child : children) WriteNodeTree(*child, levelsLeft - 1);
    reply_.Close();
}

void Inspector::WriteNodeList(const DebugCommand& question) {
    const bool groups = question.value1 != 0;
    reply_.Open(ReplyElement("nodelist"));
    if (const auto object = Find(plat::NarrowFromUtf8(question.text))) WriteNodeTree(*object, deepestTree);
    if (const OzrObject* global = context_.Global()) {
        if (groups) reply_.Open(GetNodeText(*global));
        for (const OzrObject* child : ChildrenOf(*global)) WriteNodeTree(*child, deepestTree);
        if (groups) reply_.Close();
    }
    if (groups) reply_.Open(ReplyElement("node").With("name", unnamedGroup));
    for (const auto& object : TopLevelObjects()) WriteNodeTree(*object, deepestTree);
}

// Open along the way to the current object.
void Inspector::WriteScopePath(const OzrObject& object) {
    const auto leadsThere = [this](const OzrObject& each) { return current_ && current_->IsBelow(each); };
    std::vector<OzrObject*> children;
    if (leadsThere(object)) children = ChildrenOf(object, true);
    std::erase_if(children, [&](const OzrObject* each) {
        return each->Kind() == NodeKind::Element && !leadsThere(*each);
    });
    if (children.empty()) return reply_.Add(GetNodeText(object));
    reply_.Open(GetNodeText(object));
    for (const OzrObject* child : children) WriteScopePath(*child);
    reply_.Close();
}

void Inspector::WriteContextNodeList(const DebugCommand&) {
    reply_.Open(ReplyElement("nodelist"));
    if (const OzrObject* root = context_.Root()) WriteScopePath(*root);
    if (const OzrObject* global = context_.Global(); global && !ChildrenOf(*global).empty())
        WriteScopePath(*global);
    reply_.Add(ReplyElement("node").With("name", unnamedGroup));
}

void Inspector::WriteProperties(OzrObject& object, bool yieldsToChildren) {
    for (const ShownProperty& each : ShownProperties(object, yieldsToChildren))
        reply_.Add(ReplyElement("property").With("name", each.name).With("value", each.value));
}

void Inspector::WritePropertyList(const DebugCommand& question) {
    reply_.Open(ReplyElement("propertylist"));
    if (const auto object = Find(plat::NarrowFromUtf8(question.text))) WriteProperties(*object, false);
}

void Inspector::WriteEvaluation(const DebugCommand& question) {
    const std::u16string asked = question.text.empty() ? u"root" : plat::WideFromUtf8(question.text);
    reply_.Open(ReplyElement("propertylist").With("path", asked).With("data", question.value2));
    std::string path = plat::NarrowFromUtf8(question.text);
    if (path == unnamedGroup) {
        for (const auto& object : TopLevelObjects()) reply_.Add(GetNodeText(*object));
        return;
    }
    if (path.starts_with("*.") && path.size() > 2) path.erase(0, 2);
    const NodeRef<OzrObject> object = Find(path);
    if (!object) return;
    reply_.Add(GetNodeText(*object, "pathnode"));
    if (question.value1) WriteProperties(*object, true);
    for (const OzrObject* child : ChildrenOf(*object, true)) reply_.Add(GetNodeText(*child));
}

void Inspector::WriteClassInfo(const DebugCommand& question) {
    const std::string name = plat::NarrowFromUtf8(question.text);
    reply_.Open(ReplyElement("classinfo")
                    .With("class", name)
                    .With("data1", question.value1)
                    .With("data2", question.value2));
    for (const OzrClassDescriptor* each = context_.Classes().FindClass(name); each; each = each->base) {
        ReplyElement element("class");
        element.With("name", each->Name());
        if (each->base) element.With("extends", each->base->Name());
        if (!each->definedIn.empty())
            element.With("id", each->definedIn)
                .With("position", scripts_.ToDesigner(each->definedIn, each->definedAt));
        reply_.Add(element);
    }
}
