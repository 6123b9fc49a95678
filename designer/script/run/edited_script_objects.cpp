// Finding objects.
#include "designer/script/run/edited_script_parts.h"
#include "engine/core/object/object_walkers.h"

std::vector<OzrObject*> EditedScript::GetTreeChildren(OzrObject& parent) {
    std::vector<OzrObject*> children;
    for (OzrNode* child = parent.FirstChild(); child; child = child->NextSibling())
        if (IOzrObject::Of(child) && !child->IsDeleted()) children.push_back(AsObject(child));
    return children;
}

// Views sort their children, so only the text knows which came first.
std::vector<OzrObject*> EditedScript::GetTopObjects(OzrObject& root) {
    std::multimap<size_t, OzrObject*> byPlace;
    for (OzrNode* child = root.FirstChild(); child; child = child->NextSibling()) {
        const Definition* definition = engine_->definitions.FindDefinition({child->Name()});
        if (!child->IsDeleted() && !child->IsNamed("SYS"))
            byPlace.emplace(definition ? definition->whole.begin : std::string::npos, AsObject(child));
    }
    std::vector<OzrObject*> objects;
    for (const auto& [place, object] : byPlace) objects.push_back(object);
    return objects;
}

OzrObject* EditedScript::GetMainObject() {
    OzrObject* root = GetRootObject();
    return root ? host_.ChooseMainObject(GetTopObjects(*root)) : nullptr;
}

OzrObject* EditedScript::FindObjectByPath(std::span<const std::string> tokens) {
    if (tokens.empty() || tokens[0] != "//") return nullptr;
    OzrNode* reached = GetRootObject();
    for (auto token = tokens.begin() + 1; reached && token != tokens.end(); ++token)
        reached = *token == "^" ? reached->Parent() : reached->FindChild(*token);
    return AsObject(reached);
}

OzrObject* EditedScript::GetNextFocusObject(OzrObject& from, bool forward) {
    OzrObject* main = GetMainObject();
    if (!main) return nullptr;
    OzrObjectNextWalker walker(main);
    walker.SetCurrent(from.Kind() == NodeKind::Element ? AsObject(from.ArrayOwner()) : &from);
    return forward ? walker.NextObject() : walker.PreviousObject();
}

bool EditedScript::CanContain(OzrObject& container, std::string_view className, int32_t arraySize) {
    DesignContext& context = engine_->context;
    const OzrClassDescriptor* child = context.Classes().FindClass(className);
    const bool isAllowed =
        child && !container.Class().IsFunction() &&
        context.Objects().CheckChildAllowed(DeclaredObject(container), *child, nullptr, arraySize);
    context.Errors().Clear();
    return isAllowed;
}
