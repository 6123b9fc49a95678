// A script's text with the ranges of what it defines. Classes and members are looked up when they are asked
// for, so the text may be parsed before its imports have run.
#pragma once

#include "designer/script/text/definition.h"

#include <deque>
#include <span>
#include <unordered_map>

class OzrClassDescriptor;
class OzrClassManager;
struct NameKey;
struct OzrPropertyEntry;

// Where a dotted path leads.
struct PathTarget {
    const Definition* definition = nullptr;
    const OzrClassDescriptor* objectClass = nullptr;
    bool isArray = false;
};

class OzrScriptDocument {
public:
    // The class manager outlives it.
    explicit OzrScriptDocument(const OzrClassManager& classes, std::string text = {});
    OzrScriptDocument(const OzrScriptDocument&) = delete;
    OzrScriptDocument& operator=(const OzrScriptDocument&) = delete;

    // UTF-8. It never fails; what follows a zero byte or Ctrl-Z stays, and defines nothing.
    void Parse(std::string text);

    const std::string& Text() const { return text_; }
    std::string_view TextOf(TextRange range) const {
        return std::string_view(text_).substr(range.begin, range.Length());
    }
    const Definition& Root() const { return definitions_.front(); }
    const OzrClassManager& Classes() const { return classes_; }

    // All of these give null when there is none.
    const Definition* FindDefinition(const NamePath& path) const; // "^" goes up
    const Definition* FindFirstDefinition() const;                // object, function or package
    // The innermost object, class or package.
    const Definition* FindDefinitionAt(size_t offset, bool includesFunctions = false) const;
    // One of the same three kinds.
    static const Definition* FindChildDefinition(const Definition& parent, const NameKey& name);
    static const Definition* FindAssignment(const Definition& object, const NameKey& name); // the last one
    const OzrClassDescriptor* ClassOf(const Definition& object) const;

    static NamePath GetNamePath(const Definition& definition);

    enum class MemberKind { Unknown, Property, EventFunction };
    MemberKind Classify(const Definition& assignment) const;

    // For completion: "//", "^", names and calls such as "GetRow()", in code page 932.
    bool ResolveObjectPath(std::span<const std::string> tokens, PathTarget& target) const;

private:
    const Definition* FindNamed(const Definition& parent, const NameKey& name) const;
    bool ResolveParent(PathTarget& target) const;
    bool ResolveCall(std::string_view token, PathTarget& target) const;
    const OzrClassDescriptor* ClassOfMembers(const Definition& definition) const;

    const OzrClassManager& classes_;
    std::string text_;
    std::deque<Definition> definitions_;
    // The named children of those that have many, by the hashes of their names; made when first asked for.
    mutable std::unordered_map<const Definition*, std::vector<const Definition*>> byHash_;
};
