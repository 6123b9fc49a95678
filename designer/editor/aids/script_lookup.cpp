#include "designer/editor/aids/script_lookup.h"

#include "engine/core/object/ozr_object.h"
#include "platform/base/text/codepage.h"

ScriptLookup::ScriptLookup(ClassModel classes, const OzrObject* root, std::string text, size_t caret)
    : classes_(std::move(classes)), root_(root), document_(*classes_, std::move(text)) {
    // At the end of an unfinished text, the caret is still in the body that is open there.
    scope_ = document_.FindDefinitionAt(caret > 0 && caret >= document_.Text().size() ? caret - 1 : caret);
}

std::optional<LookupTarget> ScriptLookup::Resolve(const std::vector<std::string>& written) const {
    NamePath names;
    for (const std::string& name : written) names.push_back(plat::NarrowFromUtf8(name));
    const std::optional<LookupTarget> target = ResolveInScopes(names);
    // Behind an unfinished line, the name of a class can read as a declaration of no known class.
    if (names.empty() || (target && target->objectClass)) return target;
    if (const OzrClassDescriptor* named = classes_->FindClass(names.front()))
        return LookupTarget{{.objectClass = named}, nullptr, true};
    return target ? target : ResolveIn(nullptr, names);
}

std::optional<LookupTarget> ScriptLookup::ResolveInScopes(const NamePath& names) const {
    if (!names.empty()) {
        const NameKey first(names.front());
        const auto rest = std::span(names).subspan(1);
        if (first.text == "//") return ResolveIn(nullptr, rest);
        if (first.Names("this") || (scope_ && first.Names(scope_->key))) return ResolveIn(scope_, rest);
    }
    for (const Definition* scope = scope_; scope && scope->parent; scope = scope->parent)
        if (auto target = ResolveIn(scope, names)) return target;
    return scope_ ? std::nullopt : ResolveIn(nullptr, names);
}

// Without a scope, from the root.
std::optional<LookupTarget> ScriptLookup::ResolveIn(const Definition* scope,
                                                    std::span<const std::string> names) const {
    NamePath path = scope ? OzrScriptDocument::GetNamePath(*scope) : NamePath();
    path.insert(path.end(), names.begin(), names.end());
    const OzrObject* object = FindObject(path);
    path.insert(path.begin(), "//");
    LookupTarget target;
    if (!document_.ResolveObjectPath(path, target)) {
        if (!object) return {};
        target = {};
    }
    target.object = object;
    if (object && !target.objectClass) target.objectClass = &object->Class();
    return target;
}

const OzrObject* ScriptLookup::FindObject(std::span<const std::string> names) const {
    const OzrNode* node = root_;
    for (const std::string& name : names)
        if (node) node = name == "^" ? node->Parent() : node->FindChild(name);
    return static_cast<const OzrObject*>(node);
}

std::vector<const OzrObject*> ChildrenOf(const OzrObject* object) {
    std::vector<const OzrObject*> children;
    for (const OzrNode* child = object ? object->FirstChild() : nullptr; child; child = child->NextSibling())
        children.push_back(static_cast<const OzrObject*>(child));
    return children;
}
