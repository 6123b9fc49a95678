// One random change of a script's definitions, and the promises that it must keep. For tests and fuzzing.
#pragma once

#include "designer/script/text/ozr_doc_manager.h"
#include "designer/script/text/script_source.h"
#include "engine/core/classes/ozr_class_manager.h"

#include <algorithm>
#include <map>
#include <random>

// Those that their name paths reach.
inline void CollectObjects(const OzrScriptDocument& document, const Definition& owner,
                           std::vector<NamePath>& paths) {
    for (const Definition* child : owner.children) {
        NamePath path = OzrScriptDocument::GetNamePath(*child);
        if (!child->IsNamed() || document.FindDefinition(path) != child) continue;
        if (child->kind == Definition::Kind::Object) paths.push_back(std::move(path));
        CollectObjects(document, *child, paths);
    }
}

inline std::vector<NamePath> ObjectsOf(const OzrScriptDocument& document) {
    std::vector<NamePath> paths;
    CollectObjects(document, document.Root(), paths);
    return paths;
}

// What the text says of the objects besides one and those in it.
inline std::map<NamePath, std::string> OtherDeclarations(const OzrDocManager& document,
                                                         const NamePath& edited) {
    const auto isSame = [](const std::string& left, const std::string& right) {
        return NameKey(left).Names(right);
    };
    std::map<NamePath, std::string> said;
    for (const NamePath& path : ObjectsOf(document)) {
        if (path.size() >= edited.size() && std::equal(edited.begin(), edited.end(), path.begin(), isSame))
            continue;
        said[path] = document.FindDefinition(path)->className;
        for (const char* name : {"X", "Y", "Value", "Length", "ValueType"})
            said[path] += '|' + document.GetPropertyValue(path, name)->text;
    }
    return said;
}

// From the comments before the object's statement up to the next statement.
inline TextRange SurroundingsOf(const OzrScriptDocument& document, const NamePath& object) {
    const Definition *first = document.FindDefinition(object), *last = first;
    while (first->previousInList) first = first->previousInList;
    while (last->nextInList) last = last->nextInList;
    size_t end = last->whole.end;
    const std::string& text = document.Text();
    while ((end = std::min(text.find_first_not_of(" \t", end), text.size()), text.compare(end, 2, "/*") == 0))
        end = std::min(text.find("*/", end + 2), text.size() - 2) + 2;
    return {first->gapBegin, end};
}

// False when the change that it reports is not there.
inline bool EditAtRandom(OzrDocManager& document, const NamePath& object, std::mt19937& random) {
    const auto sets = [&](const char* name, const PropertyValue& value) {
        if (!document.SetProperty(object, name, value)) return true;
        const auto read = document.GetPropertyValue(object, name);
        return read && read->text == value.text && read->isBound == value.isBound;
    };
    const std::string number = std::to_string(random() % 90 + 1);
    switch (random() % 13) {
    case 0: return sets("X", {number});
    case 1: return sets("Y", {number + " + 1", true});
    case 2: return sets("Value", {number});
    case 3: return sets("Value", {"\"é\" + " + number});
    case 4: return sets("Length", {random() % 2 ? number : ""});
    case 5: return sets("ValueType", {random() % 2 ? "Number" : ""});
    case 6: {
        const char* const name = random() % 2 ? "X" : "Value"; // what sets others, too, may stay
        return document.RemoveProperty(object, name) || document.GetPropertyValue(object, name);
    }
    case 7:
        return document.SetObjectComment(object, "é" + number) &&
               document.GetObjectComment(object) == "é" + number;
    case 8: return document.GenerateEventFunction(object, "OnTouch" + number), true;
    case 9:
        return document.AddChildObject(object,
                                       {*document.Classes().FindClass("Label"), "n" + number, {1, 2, 3, 4}}),
               true;
    case 10: return document.RemoveAllProperties(object);
    case 11: return document.AddObjectDefinition(object, *document.GetDefinitionText(object)), true;
    default: return document.RemoveObjectDefinition(object);
    }
}

// The promise that was broken, or nothing. A text that does not compile has only to be survived.
inline std::string CheckRandomEdit(OzrDocManager& document, std::mt19937& random) {
    const std::vector<NamePath> objects = ObjectsOf(document);
    if (objects.empty()) return {};
    const NamePath& object = objects[random() % objects.size()];
    const std::string before = document.Text();
    const auto others = OtherDeclarations(document, object);
    const TextRange place = SurroundingsOf(document, object);

    const bool isThere = EditAtRandom(document, object, random);
    const std::string& after = document.Text();
    std::string replayed = before;
    ApplyEdits(replayed, document.TakeEdits());
    if (replayed != after) return "the editor gets another text";
    if (CheckScript(before, document.Classes())) return {};
    if (!isThere) return "the change is not there";
    if (CheckScript(after, document.Classes())) return "it does not compile";
    if (!after.starts_with(before.substr(0, place.begin)) || !after.ends_with(before.substr(place.end)))
        return "bytes elsewhere have changed";
    return OtherDeclarations(document, object) == others ? "" : "another declaration has changed";
}
