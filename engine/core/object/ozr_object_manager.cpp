#include "engine/core/object/ozr_object_manager.h"

#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/classes/targets_with.h"
#include "engine/core/object/element_members.h"
#include "engine/core/value/ozr_errors.h"
#include "platform/base/system/memory_load.h"

OzrObjectManager::OzrObjectManager(IOzrContext& context) : context_(context) {}

// While the layouts are there, which the objects use.
OzrObjectManager::~OzrObjectManager() {
    FreeAllNodes();
}

const ObjectLayout* OzrObjectManager::FindLayout(const OzrClassDescriptor& scriptClass) const {
    const auto found = layouts_.find(scriptClass.ShapeWithoutChildren());
    return found == layouts_.end() ? nullptr : found->second.get();
}

const ObjectLayout* OzrObjectManager::KeepLayout(const OzrClassDescriptor& scriptClass,
                                                 std::unique_ptr<ObjectLayout> layout) {
    return (layouts_[scriptClass.ShapeWithoutChildren()] = std::move(layout)).get();
}

void OzrObjectManager::RaiseError(int number, MessageArguments arguments) const {
    context_.Errors().SetError("OZR", number, arguments);
}

// Whatever a class makes of its new child, the views above it follow.
bool OzrObjectManager::AttachChild(OzrNode& parent, OzrNode& child, int32_t arrayIndex) {
    if (!OzrNodeManager::AttachChild(parent, child, arrayIndex)) return false;
    if (AsObject(&child)->IsChanged()) AsObject(&parent)->MarkChanged();
    context_.Bindings().NotifyAdded(*AsObject(&child));
    return true;
}

void OzrObjectManager::OnElementsAdded(OzrNode& first, OzrNode& last) {
    IOzrBindings& bindings = context_.Bindings();
    for (OzrNode* each = &first; each; each = each == &last ? nullptr : each->NextElement())
        bindings.NotifyAdded(*AsObject(each));
    bindings.NotifyMoved(*AsObject(&first));
}

OzrObject* OzrObjectManager::CreateObject(const OzrClassDescriptor& objectClass, std::string_view name) {
    if (!objectClass.factory) {
        RaiseError(OzrErrors::AbstractClass, {objectClass.Name()});
        return nullptr;
    }
    if (memoryCheckInterval.count() > 0) CheckMemory();
    OzrObject* object = objectClass.factory(context_, objectClass, name);
    if (object && !object->Manager()) Register(*object); // some factories need it registered earlier
    return object;
}

void OzrObjectManager::CheckMemory() {
    constexpr int high = 80;
    const auto now = std::chrono::steady_clock::now();
    if (now - lastMemoryCheck_ < memoryCheckInterval) return;
    lastMemoryCheck_ = now;
    if (plat::MemoryLoadPercent() >= high) CollectGarbage(HasUnfinishedSweep() ? 160 : 80, false);
}

OzrObject* OzrObjectManager::CreateObjectByClassName(const NameKey& className, std::string_view name) {
    if (const OzrClassDescriptor* found = context_.Classes().FindClassToMake(className))
        return CreateObject(*found, name);
    RaiseError(OzrErrors::NoSuchClass, {className.text});
    return nullptr;
}

size_t OzrObjectManager::CountObjects(const OzrClassDescriptor* wanted) const {
    size_t count = 0;
    ForEachNode([&](OzrNode& node) {
        const OzrObject& object = *AsObject(&node);
        if (node.RefCount() == 0 || object.isModel) return;
        count += (!wanted || object.IsKindOfClass(*wanted)) + object.CountFoldedMembers(wanted);
    });
    return count;
}

OzrObject* OzrObjectManager::CreateArrayObject(const NameKey& className, std::string_view name,
                                               int32_t count) {
    OzrObject* array = CreateObjectByClassName(className, name);
    if (array) MakeArray(*array, count);
    return array;
}

OzrObject* OzrObjectManager::CreateValueObject(const OzrData& value) {
    static const NameKey number("Number"), date("Date"), fixed("Fixed"), string("String");
    const NameKey* className = &string;
    switch (value.Type()) {
    case OzrDataType::Integer:
    case OzrDataType::Number: className = &number; break;
    case OzrDataType::Date: className = &date; break;
    case OzrDataType::Fixed: className = &fixed; break;
    default: break;
    }
    OzrObject* object = CreateObjectByClassName(*className, {});
    if (!object) return nullptr;
    object->isTemporary = true;
    OzrData argument = value;
    object->Initialize({&argument, 1});
    return object;
}

namespace {

std::string NumberedName(const char* format, int number) {
    char name[32];
    std::snprintf(name, sizeof name, format, number);
    return name;
}

std::string EventName(const OzrObject* target, int code) {
    constexpr int firstOfDisplays = 10000; // user codes from here on are their classes' own
    const bool isUsers = code >= EventCode::User;
    if (!target && !isUsers) return NumberedName("SystemEvent%3.3d", code);
    const bool isClassEvent =
        !isUsers || (target && target->Class().Kind() == ClassKind::Control && code >= firstOfDisplays);
    if (const OzrEventEntry* event = isClassEvent ? target->Class().FindEventByCode(code) : nullptr)
        return event->name;
    return isUsers ? NumberedName("UserEvent%3.3d", code - EventCode::User) : std::string();
}

// For new objects: nobody depends on them yet.
void Store(OzrObject& object, int property, const OzrData& value) {
    if (OzrPropertySlot* slot = object.GetPropertyEntry(property)) slot->value = value;
}

} // namespace

OzrObject* OzrObjectManager::CreateEventObject(OzrObject* target, int code, std::string_view name,
                                               std::string_view className) {
    static const NameKey eventClass("Event");
    const std::string eventName = name.empty() ? EventName(target, code) : std::string(name);
    const bool isKnown = !className.empty() && context_.Classes().FindClass(className);
    OzrObject* event = CreateObjectByClassName(isKnown ? NameKey(className) : eventClass, eventName);
    if (!event) return nullptr;
    Store(*event, PropertyId::Value, OzrData::OfInteger(code));
    Store(*event, PropertyId::EventFrom, OzrData::OfReference(target));
    Store(*event, PropertyId::EventName, OzrData::OfText(eventName));
    return event;
}

OzrObject* OzrObjectManager::CreateExceptionObject(std::string_view package, int number,
                                                   std::optional<std::string_view> text) {
    static const NameKey exceptionClass("Exception");
    OzrObject* exception = CreateObjectByClassName(exceptionClass, {});
    if (!exception) return nullptr;
    Store(*exception, PropertyId::ExceptionMethod, OzrData::OfText(package));
    Store(*exception, PropertyId::ExceptionCode, OzrData::OfInteger(number));
    Store(*exception, PropertyId::Value,
          OzrData::OfText(text ? std::string(*text) : context_.Messages().Format(package, number)));
    return exception;
}

namespace {

// Whether a function hides another one of its name, which stands before it among the children.
bool Hides(const FunctionOrigin& later, const FunctionOrigin& earlier) {
    if (!later.owningClass != !earlier.owningClass) return !later.owningClass;
    if (later.owningClass != earlier.owningClass && later.owningClass->depth != earlier.owningClass->depth)
        return later.owningClass->depth > earlier.owningClass->depth;
    return later.module >= earlier.module;
}

} // namespace

OzrObject* OzrObjectManager::FindChildObject(const OzrObject& parent, const NameKey& name) const {
    OzrNode* child = parent.FindChild(name);
    while (child && child->IsDeleted()) child = parent.FindNextNamesake(*child);
    OzrObject* found = AsObject(child);
    if (!found || !found->Origin()) return found;
    while ((child = parent.FindNextNamesake(*child))) {
        const FunctionOrigin* origin = AsObject(child)->Origin();
        if (origin && !child->IsDeleted() && Hides(*origin, *found->Origin())) found = AsObject(child);
    }
    return found;
}

namespace {

template <class Accepts>
OzrObject* FindLivingChild(const OzrObject& parent, Accepts accepts) {
    for (OzrNode* child = parent.FirstChild(); child; child = child->NextSibling())
        if (!child->IsDeleted() && accepts(*AsObject(child))) return AsObject(child);
    return nullptr;
}

} // namespace

OzrObject* OzrObjectManager::FindChildOfClass(const OzrObject& parent,
                                              const OzrClassDescriptor& wanted) const {
    return FindLivingChild(parent, [&](const OzrObject& child) { return child.IsKindOfClass(wanted); });
}

OzrObject* OzrObjectManager::FindFunctionOfModule(const OzrObject& parent, uint32_t module) const {
    return FindLivingChild(
        parent, [&](const OzrObject& child) { return child.Origin() && child.Origin()->module == module; });
}

OzrObject* OzrObjectManager::FindConstructor(const OzrObject& object,
                                             const OzrClassDescriptor& owningClass) const {
    if (object.Layout()) return object.Layout()->FindConstructor(owningClass);
    return FindLivingChild(object, [&](const OzrObject& child) {
        const FunctionOrigin* origin = child.Origin();
        return origin && origin->isConstructor && origin->owningClass == &owningClass;
    });
}

std::vector<OzrObject*> OzrObjectManager::ListChildren(const OzrObject& parent) const {
    std::vector<OzrObject*> children;
    for (OzrNode* child = parent.FirstChild(); child; child = child->NextSibling()) {
        const bool isMember = child->Kind() == NodeKind::Template || child->Kind() == NodeKind::Element;
        if (!child->IsDeleted() && !isMember && !AsObject(child)->Class().IsFunction())
            children.push_back(AsObject(child));
    }
    return children;
}

OzrObject* OzrObjectManager::FindEnclosingPageForm(OzrObject& object) const {
    for (OzrObject* each = &object; each; each = each->ParentObject())
        if (each->Class().Flags().topLevel) return each->Class().Flags().innerDisplay ? each : nullptr;
    return nullptr;
}

namespace {

// Members that no class table lists.
struct CommonMember {
    NameKey name;
    ReferenceKind kind;
    int32_t id;
    bool (*exists)(NodeKind node, uint16_t apiWord);
};

bool Always(NodeKind, uint16_t) {
    return true;
}
bool InArrays(NodeKind node, uint16_t) {
    return node == NodeKind::Array;
}
bool InElements(NodeKind node, uint16_t) {
    return node == NodeKind::Element;
}
bool InArraysAndElements(NodeKind node, uint16_t) {
    return node == NodeKind::Array || node == NodeKind::Element;
}
bool InArraysAndMembers(NodeKind node, uint16_t) {
    return node == NodeKind::Array || node == NodeKind::Template;
}
bool SinceClassName(NodeKind, uint16_t word) {
    return TargetsWith::classNameMember.Holds(word);
}
bool SinceClass(NodeKind, uint16_t word) {
    return TargetsWith::classMember.Holds(word);
}

const CommonMember* FindCommon(std::span<const CommonMember> members, const OzrObject& object,
                               const NameKey& name) {
    for (const CommonMember& each : members)
        if (name.Names(each.name.text, each.name.hash) &&
            each.exists(object.Kind(), object.Context().Classes().ApiWord()))
            return &each;
    return nullptr;
}

} // namespace

OzrData OzrObjectManager::ResolveMember(OzrObject& object, const NameKey& name) const {
    OzrObject* child = FindChildObject(object, name);
    if (!child) child = FindMemberOfRows(object, name);
    return child ? OzrData::OfReference(child) : ResolveClassMember(object, name);
}

OzrData OzrObjectManager::ResolveClassMember(OzrObject& object, const NameKey& name) const {
    static const CommonMember ofArrays[] = {
        {"length", ReferenceKind::Property, PropertyId::Length, InArraysAndMembers},
        {"index", ReferenceKind::Property, PropertyId::Index, InElements},
        {"Truncate", ReferenceKind::Method, MethodId::Truncate, InArrays},
        {"GetCSV", ReferenceKind::Method, MethodId::GetCsv, InArrays},
        {"Insert", ReferenceKind::Method, MethodId::Insert, InArraysAndElements},
    };
    static const CommonMember ofAll[] = {
        {"Name", ReferenceKind::Property, PropertyId::Name, Always},
        {"ClassName", ReferenceKind::Property, PropertyId::ClassName, SinceClassName},
        {"DataType", ReferenceKind::Property, PropertyId::DataType, Always},
        {"Class", ReferenceKind::Property, PropertyId::ClassName, SinceClass},
    };
    const OzrClassDescriptor& owner = object.Class();
    const CommonMember* common =
        object.Kind() == NodeKind::Plain ? nullptr : FindCommon(ofArrays, object, name);
    if (!common)
        if (const OzrPropertyEntry* property = owner.FindProperty(name))
            return OzrData::OfReference(&object, ReferenceKind::Property, property->id);
    if (!common) common = FindCommon(ofAll, object, name);
    if (common) return OzrData::OfReference(&object, common->kind, common->id);
    if (const OzrMethodEntry* method = owner.FindMethod(name))
        return OzrData::OfReference(&object, ReferenceKind::Method, method->id);
    OzrData member = OzrData::OfReference(nullptr);
    if (const OzrMethodEntry* method = owner.FindStaticMethod(name))
        member.SetStaticMethod(&owner, method->id);
    return member;
}
