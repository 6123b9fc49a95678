// Finding objects, and selecting them.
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

std::vector<OzrObject*> EditedScript::GetSelectedObjects() {
    std::vector<OzrObject*> selected;
    if (OzrObject* root = GetRootObject())
        for (OzrObjectWalker walker(root); OzrObject* object = walker.MoveNext();)
            if (const IOzrObject* part = object->DesignPart(); part && part->IsSelected())
                selected.push_back(object);
    return selected;
}

OzrObject* EditedScript::GetFirstSelectedObject() {
    const std::vector<OzrObject*> selected = GetSelectedObjects();
    return selected.empty() ? nullptr : selected.front();
}

// Two elements of one array have one.
std::vector<NamePath> EditedScript::GetSelectedPaths() {
    std::vector<NamePath> paths;
    std::set<const OzrObject*> listed;
    for (OzrObject* object : GetSelectedObjects())
        if (listed.insert(&DeclaredObject(*object)).second) paths.push_back(GetNamePath(*object));
    return paths;
}

void EditedScript::ClearSelection() {
    for (OzrObject* object : GetSelectedObjects()) object->DesignPart()->Deselect();
}

void EditedScript::KeepSomethingSelected() {
    OzrObject* main = GetFirstSelectedObject() ? nullptr : GetMainObject();
    if (IOzrObject* part = main ? IOzrObject::Of(host_.ChooseFirstSelection(*main)) : nullptr) part->Select();
}

void EditedScript::SelectionChanged() {
    if (!GetRootObject()) return;
    engine_->context.SyncViews(); // a selected page comes to the front
    Notify(&IScriptListener::OnSelectionChanged);
}

bool EditedScript::SelectObject(OzrObject& object) {
    IOzrObject* part = object.DesignPart();
    if (!part || !part->IsEditable()) return false;
    part->Select();
    SelectionChanged();
    return true;
}

void EditedScript::DeselectObject(OzrObject& object) {
    if (IOzrObject* part = object.DesignPart()) part->Deselect();
    KeepSomethingSelected();
    SelectionChanged();
}

void EditedScript::DeselectAll() {
    SetSelection({});
}

void EditedScript::SetSelection(std::span<OzrObject* const> objects) {
    ClearSelection();
    for (OzrObject* object : objects)
        if (IOzrObject* part = IOzrObject::Of(object)) part->Select();
    SelectionChanged();
}
