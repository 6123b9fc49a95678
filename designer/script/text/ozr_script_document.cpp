#include "designer/script/text/ozr_script_document.h"

#include "designer/script/text/script_parser.h"
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/text/ignore_case.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

using Kind = Definition::Kind;

bool HasName(const Definition& definition, const NameKey& name) {
    return name.Names(definition.key, definition.keyHash);
}

template <class Accepts>
const Definition* FindChild(const Definition& parent, Accepts accepts) {
    const auto found = std::ranges::find_if(parent.children, [&](auto* child) { return accepts(*child); });
    return found == parent.children.end() ? nullptr : *found;
}

} // namespace

OzrScriptDocument::OzrScriptDocument(const OzrClassManager& classes, std::string text) : classes_(classes) {
    Parse(std::move(text));
}

void OzrScriptDocument::Parse(std::string text) {
    text_ = std::move(text);
    byHash_.clear();
    definitions_ = ParseDefinitions(text_, classes_);
}

const Definition* OzrScriptDocument::FindDefinition(const NamePath& path) const {
    const Definition* reached = path.empty() ? nullptr : &Root();
    for (auto step = path.begin(); reached && step != path.end(); ++step) {
        reached = *step == "^" ? reached->parent : FindNamed(*reached, *step);
    }
    return reached;
}

// The first one in the text.
const Definition* OzrScriptDocument::FindNamed(const Definition& parent, const NameKey& name) const {
    constexpr size_t few = 32;
    const auto isWanted = [&](const Definition& each) { return each.IsNamed() && HasName(each, name); };
    if (parent.children.size() <= few) return FindChild(parent, isWanted);
    const auto [place, isNew] = byHash_.try_emplace(&parent);
    std::vector<const Definition*>& sorted = place->second;
    if (isNew) {
        std::ranges::copy_if(parent.children, std::back_inserter(sorted), &Definition::IsNamed);
        std::ranges::stable_sort(sorted, {}, &Definition::keyHash);
    }
    const auto alike = std::ranges::equal_range(sorted, name.hash, {}, &Definition::keyHash);
    const auto found = std::ranges::find_if(alike, [&](const Definition* each) { return isWanted(*each); });
    return found == alike.end() ? nullptr : *found;
}

const Definition* OzrScriptDocument::FindFirstDefinition() const {
    return FindChild(Root(),
                     [](const Definition& each) { return each.IsNamed() && each.kind != Kind::Class; });
}

const Definition* OzrScriptDocument::FindDefinitionAt(size_t offset, bool includesFunctions) const {
    const auto holdsOffset = [&](const Definition& each) {
        return each.IsNamed() && (includesFunctions || each.kind != Kind::Function) &&
               offset >= each.whole.begin && offset < each.whole.end;
    };
    const Definition* innermost = nullptr;
    for (const Definition* each = &Root(); (each = FindChild(*each, holdsOffset));) innermost = each;
    return innermost;
}

const Definition* OzrScriptDocument::FindChildDefinition(const Definition& parent, const NameKey& name) {
    return FindChild(parent, [&](const Definition& each) {
        return each.IsNamed() && each.kind != Kind::Function && HasName(each, name);
    });
}

const Definition* OzrScriptDocument::FindAssignment(const Definition& object, const NameKey& name) {
    const auto found = std::find_if(object.children.rbegin(), object.children.rend(), [&](auto* each) {
        return each->kind == Kind::Assignment && HasName(*each, name);
    });
    return found == object.children.rend() ? nullptr : *found;
}

const OzrClassDescriptor* OzrScriptDocument::ClassOf(const Definition& object) const {
    if (object.kind == Kind::Function) return classes_.FindClass("Function");
    if (object.kind != Kind::Object) return nullptr;
    const OzrClassDescriptor* declared = classes_.FindClass(plat::NarrowFromUtf8(object.className));
    if (declared || !EqualsIgnoreCase(object.className, "_ITEM_")) return declared;
    const OzrClassDescriptor* container = ClassOf(*object.parent);
    return container ? container->item : nullptr;
}

NamePath OzrScriptDocument::GetNamePath(const Definition& definition) {
    NamePath path;
    for (const Definition* each = &definition; each->parent; each = each->parent) path.push_back(each->key);
    std::ranges::reverse(path);
    return path;
}

OzrScriptDocument::MemberKind OzrScriptDocument::Classify(const Definition& assignment) const {
    const OzrClassDescriptor* owner = ClassOf(*assignment.parent);
    if (!owner) return MemberKind::Unknown;
    const NameKey name(assignment.key, assignment.keyHash);
    if (owner->FindProperty(name)) return MemberKind::Property;
    for (const char* common : {"Name", "Class", "DataType", "Index", "Length"})
        if (name.Names(common)) return MemberKind::EventFunction;
    for (const OzrEventEntry* event : owner->Members().events.Rows())
        if (event->handler && name.Names(event->handler)) return MemberKind::EventFunction;
    return MemberKind::Unknown;
}

// The class whose members can be named inside the definition.
const OzrClassDescriptor* OzrScriptDocument::ClassOfMembers(const Definition& definition) const {
    if (definition.kind == Kind::Object || definition.kind == Kind::Package) return ClassOf(definition);
    const OzrClassDescriptor* base = definition.kind == Kind::Class
                                         ? classes_.FindClass(plat::NarrowFromUtf8(definition.className))
                                         : nullptr;
    return base ? &base->NativeClass() : classes_.FindClass("root");
}

bool OzrScriptDocument::ResolveObjectPath(std::span<const std::string> tokens, PathTarget& target) const {
    target = {};
    for (const std::string& token : tokens) {
        const Definition* const from = target.definition;
        if (token == "//") {
            target = {&Root(), ClassOfMembers(Root())};
        } else if (from && token == "^") {
            if (!ResolveParent(target)) return false;
        } else if (const Definition* child = from ? FindChildDefinition(*from, token) : nullptr) {
            target = {child, ClassOfMembers(*child), child->brackets.has_value()};
        } else if (!ResolveCall(token, target)) {
            return false;
        }
    }
    return true;
}

bool OzrScriptDocument::ResolveParent(PathTarget& target) const {
    const Definition& from = *target.definition;
    if (from.kind != Kind::Object || from.parent->kind == Kind::Package) return false;
    target = {from.parent, ClassOfMembers(*from.parent)};
    return true;
}

bool OzrScriptDocument::ResolveCall(std::string_view token, PathTarget& target) const {
    const size_t open = token.find('(');
    if (!token.ends_with(')') || open == 0 || open == token.npos) return false;
    const NameKey name(token.substr(0, open));
    const OzrMethodEntry* method = target.objectClass ? target.objectClass->FindMethod(name) : nullptr;
    if (const OzrClassDescriptor* global = method ? nullptr : classes_.FindClass("_sys_GLOBAL"))
        method = global->FindMethod(name);
    if (!method) return false;
    const std::string_view type = method->returnType;
    const size_t bracket = type.find('[', 1);
    const OzrClassDescriptor* returned = classes_.FindClass(type.substr(0, bracket));
    if (returned) target = {nullptr, returned, bracket != type.npos};
    return returned != nullptr;
}
