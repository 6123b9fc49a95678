// What scripts ask of every object: children found, listed and appended.
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/object/child_placement.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/core/value/ozr_errors.h"

namespace {

// A child is asked for by its class or by its name.
class ObjectQuery {
public:
    bool Read(IOzrContext& context, OzrData argument) {
        if ((class_ = argument.Class())) return true;
        if (!context.ToString(argument)) return false;
        name_ = argument.Text();
        return true;
    }
    bool Matches(const OzrObject& object) const {
        return class_ ? object.IsKindOfClass(*class_) : object.IsNamed(name_);
    }
    OzrObject* FindIn(const OzrObject& parent) const {
        const OzrObjectManager& objects = parent.Context().Objects();
        return class_ ? objects.FindChildOfClass(parent, *class_) : objects.FindChildObject(parent, name_);
    }

private:
    const OzrClassDescriptor* class_ = nullptr;
    std::string name_;
};

enum class SearchMode { Child, Ancestor, ScopePath, EventPath };

OzrObject* Search(OzrObject& receiver, const ObjectQuery& query, SearchMode mode) {
    if (mode != SearchMode::Ancestor)
        if (OzrObject* child = query.FindIn(receiver)) return child;
    if (mode == SearchMode::Child) return nullptr;
    if (mode == SearchMode::ScopePath && query.Matches(receiver)) return &receiver;
    for (OzrObject* each = receiver.ParentObject(); each; each = each->ParentObject()) {
        if (query.Matches(*each)) return each;
        if (mode == SearchMode::EventPath)
            if (OzrObject* child = query.FindIn(*each)) return child;
    }
    return nullptr;
}

} // namespace

bool OzrObjectManager::FindChildMethod(OzrObject& receiver, std::span<OzrData> arguments, OzrData& result) {
    ObjectQuery query;
    if (arguments.empty() || !query.Read(context_, arguments[0])) return false;
    result.SetReference(query.FindIn(receiver));
    return true;
}

bool OzrObjectManager::FindObjectMethod(OzrObject& receiver, std::span<OzrData> arguments, OzrData& result) {
    ObjectQuery query;
    if (arguments.empty() || !query.Read(context_, arguments[0])) return false;
    int mode = 0;
    if (arguments.size() > 1) {
        OzrData number = arguments[1];
        if (!context_.ToInteger(number)) return false;
        if (number.Integer() >= 0 && number.Integer() <= 3) mode = number.Integer();
    }
    result.SetReference(Search(receiver, query, static_cast<SearchMode>(mode)));
    return true;
}

bool OzrObjectManager::GetChildObjects(OzrObject& receiver, OzrData& result) {
    const auto array = NodeRef<OzrObject>::Adopt(CreateObjectByClassName("Array", {}));
    if (!array || !array->Class().indexOperator) return false;
    const OzrOperatorEntry& access = *array->Class().indexOperator;
    int unnamed = 0;
    for (OzrObject* child : ListChildren(receiver)) {
        const OzrData key =
            child->Name().empty() ? OzrData::OfInteger(unnamed++) : OzrData::OfText(child->Name());
        const OzrData reference = OzrData::OfReference(child);
        OzrData item;
        if (!access.function(context_, access, *array, key, item)) return false;
        item.SetHandleTargetValue(&reference);
    }
    result.SetReference(array.get());
    return true;
}

bool OzrObjectManager::AppendChild(OzrObject& parent, std::span<OzrData> arguments) {
    const auto refuse = [&](int error, MessageArguments texts = {}) {
        return RaiseError(error, texts), false;
    };
    OzrData value = arguments.empty() ? OzrData() : arguments[0];
    const bool isObject = context_.ResolveReference(value) && value.IsReference() && value.Node() &&
                          (value.Kind() == ReferenceKind::Object || value.Kind() == ReferenceKind::Method);
    if (!isObject) return refuse(OzrErrors::AppendsNoObject);
    OzrObject& child = *AsObject(value.Node());
    std::string name = child.Name();
    if (arguments.size() > 1) {
        OzrData text = arguments[1];
        if (!context_.ToString(text)) return false;
        if (!name.empty()) return refuse(OzrErrors::HasOtherName, {name});
        name = text.Text();
    }
    if (!CheckAppendAllowed(parent, child.Class(), child.ArrayIndex())) return false;
    if (child.IsCreated() || child.Parent() || parent.IsBelow(child)) return refuse(OzrErrors::IsInTree);
    if (child.Kind() == NodeKind::Element || child.Kind() == NodeKind::Template)
        return refuse(OzrErrors::IsPartOfArray);
    if (HasNamesake(parent, name)) return refuse(OzrErrors::NameIsTaken);
    if (!parent.CanAddChild(child, child.ArrayIndex())) return false;

    if (name != child.Name()) child.SetName(name);
    return AttachChild(parent, child, child.ArrayIndex());
}

// Functions of other modules may share the name.
bool OzrObjectManager::HasNamesake(const OzrObject& parent, const NameKey& name) const {
    if (name.text.empty()) return false;
    for (OzrNode* child = parent.FindChild(name); child; child = parent.FindNextNamesake(*child)) {
        const FunctionOrigin* origin = AsObject(child)->Origin();
        if (!child->IsDeleted() && (!origin || origin->module == context_.CurrentModule())) return true;
    }
    return false;
}

bool OzrObjectManager::CheckChildAllowed(OzrObject& parent, const OzrClassDescriptor& childClass,
                                         const OzrClassDescriptor* valueClass, int32_t arrayIndex) const {
    return ChildPlacement(parent, childClass, arrayIndex, false).Allows(valueClass);
}

bool OzrObjectManager::CheckAppendAllowed(OzrObject& parent, const OzrClassDescriptor& childClass,
                                          int32_t arrayIndex) const {
    return ChildPlacement(parent, childClass, arrayIndex, true).Allows(nullptr);
}

// A container's parts may be declared by the type of their value: "Number price;" in a row of a table.
bool OzrObjectManager::NormalizeChildClassName(const OzrClassDescriptor& parent, std::string& className,
                                               std::string& valueType) const {
    struct Rule {
        NameKey parent, declared;
        const char* made;
        bool keepsValueType;
    };
    static const Rule rules[] = {
        {"ListBox", "_ITEM_", "ListItem", false},        {"PulldownList", "_ITEM_", "PulldownItem", false},
        {"OptionButton", "_ITEM_", "OptionItem", false}, {"CheckBox", "_ITEM_", "CheckItem", false},
        {"Spread", "Record", "SpreadRow", false},        {"Graph", "Record", "GraphAxis", false},
        {"SpreadRow", "Number", "SpreadColumn", true},   {"SpreadRow", "String", "SpreadColumn", true},
        {"SpreadRow", "Date", "SpreadColumn", true},     {"GraphAxis", "Number", "GraphSeries", true},
    };
    const NameKey declared(className);
    for (const Rule& rule : rules)
        if (rule.parent.Names(parent.Name()) && rule.declared.Names(className)) {
            if (rule.keepsValueType) valueType = className;
            className = rule.made;
            return true;
        }
    if (declared.Names("_ITEM_")) {
        className = valueType;
        return true;
    }
    const char* item = parent.Row().itemClass;
    if (!item || *item == '+' || *item == '*' || !valueType.empty() || declared.Names(item)) return false;
    for (const char* plain : {"String", "Number", "Date", "Fixed"})
        if (declared.Names(plain)) {
            valueType = std::exchange(className, item);
            return true;
        }
    return false;
}
