// Reads and changes the definitions of a script by the name paths of their objects. A change replaces only
// what it must, and the replacements are kept for the editor. Nothing is checked here, and nothing is shown:
// what answers false or nothing has found no definition that it could work on, and has changed nothing.
#pragma once

#include "designer/script/text/ozr_script_document.h"

#include <functional>
#include <utility>

class NamingRules;
class ScriptLayout;

// Rows of the property window that stand for parts of the declaration.
namespace DeclaredProperty {
constexpr std::string_view Name = "(Name)", ValueType = "ValueType", Length = "Length";
bool Is(std::string_view name);
}

struct PropertyValue {
    std::string text; // an expression as the script has it; empty: the definition does not set it
    bool isBound = false;
};

struct PropertyChange {
    NamePath object;
    std::string name;
    PropertyValue value; // an empty one removes the property
};

struct EVENTINFO {
    std::string event; // "catch" or "through"
    std::string expression;
};

// Where a new object goes; right and bottom belong to it.
struct ObjectRect {
    int left = 0, top = 0, right = 0, bottom = 0; // all 0: nowhere; right or bottom -1: no width or height

    bool operator==(const ObjectRect&) const = default;
};

struct NewObject {
    const OzrClassDescriptor& objectClass;
    std::string name;
    ObjectRect rect{};
    const NamingRules* itemNaming = nullptr; // with it, a list gets its first item
};

class OzrDocManager : public OzrScriptDocument {
public:
    using OzrScriptDocument::OzrScriptDocument;

    bool HasDefinition(const NamePath& object) const { return FindDefinition(object) != nullptr; }
    // A statement of its own, also for a member of a list.
    std::optional<std::string> GetDefinitionText(const NamePath& object) const;
    std::optional<PropertyValue> GetPropertyValue(const NamePath& object, std::string_view name) const;
    bool IsAppendDefinition(const NamePath& object) const; // declared with "<<"
    std::vector<EVENTINFO> GetEventHandlers(const NamePath& object) const;
    std::optional<std::string> GetObjectComment(const NamePath& object) const;
    // Of the property's statement or the handler, else of the definition.
    std::optional<size_t> FindMemberOffset(const NamePath& object, std::string_view property = {},
                                           std::string_view handlerExpression = {}) const;

    bool SetProperty(const NamePath& object, std::string_view name, const PropertyValue& value);
    bool SetProperties(std::span<const PropertyChange> changes); // up to the first that fails
    bool RemoveProperty(const NamePath& object, std::string_view name);
    bool RemoveAllProperties(const NamePath& object);
    bool SetObjectComment(const NamePath& object, std::string_view comment); // an empty one goes
    bool RemoveObjectDefinition(const NamePath& object);

    // These give the text of the new member.
    std::optional<std::string> AddChildObject(const NamePath& container, const NewObject& added);
    std::optional<std::string> GenerateEventFunction(const NamePath& object, std::string_view handlerName);
    bool GenerateClassSource(const NamePath& package, std::string_view baseClass, std::string_view name);
    bool AddObjectDefinition(const NamePath& container, std::string_view definitions, bool atEnd = false);
    bool SetDefinitionName(std::string_view name); // of the first one

    // All changes since the last call.
    TextEdits TakeEdits() { return std::exchange(edits_, {}); }

    bool IsPlainLiteral(std::string_view expression) const;
    // The text has the name only where an object's body gives it a value: nothing reads it, or sets it later.
    bool IsOnlyDeclared(std::string_view property) const;

private:
    // The order of members in a body.
    enum class Rank {
        Property,
        ColumnHeader,
        Object,
        Function,
        EventFunction,
        EventHandler,
        Package,
        Class,
        Block,
        End
    };
    // Writes a member whose further lines begin with the line end and indentation that it is given.
    using MemberWriter = std::function<std::string(const std::string& line)>;

    ScriptLayout Layout() const;
    void Commit(TextEdits edits); // of the present text, in its order; all definitions are new afterwards

    // ozr_doc_manager_properties.cpp
    struct ChainLink {
        const Definition* statement;
        std::string property;
        TextRange target; // the name, with all up to its value
        bool isBound = false;
    };
    std::vector<ChainLink> LinksOf(const Definition& assignment) const;
    std::optional<ChainLink> FindLink(const Definition& object, std::string_view property) const;
    std::optional<TextEdits> TakeOutOfChain(const Definition& object, std::string_view name,
                                            const PropertyValue& value) const;
    const Definition* HolderOf(const Definition& object, std::string_view property) const;
    std::string_view ValuePropertyOf(const Definition& object) const;
    std::optional<TextEdits> ChangeInPlace(const Definition& object, std::string_view name,
                                           const PropertyValue& value) const;
    std::optional<TextEdit> AddAsLine(const Definition& object, std::string_view name,
                                      const PropertyValue& value) const;
    Rank RankOf(const Definition& object, std::string_view property) const;
    bool SetDeclared(const NamePath& object, std::string_view name, const std::string& value);
    void RemoveInitialValue(const Definition& object);
    void MoveLiteralIntoBody(const NamePath& object);
    bool AddAssignment(const NamePath& object, std::string_view name, const PropertyValue& value);

    // ozr_doc_manager_members.cpp
    const Definition* DetachFromDeclarationList(const NamePath& object);
    const Definition* OpenBody(const NamePath& object);
    std::optional<Rank> RankOf(const Definition::Statement& statement) const;
    size_t FindInsertionPoint(const Definition& owner, Rank rank) const; // a position among its statements
    static size_t OffsetBefore(const Definition& owner, size_t position);
    std::optional<std::string> InsertMember(const NamePath& owner, Rank rank, const MemberWriter& write);

    TextEdits edits_;
};

// ListBox and its like, whose value chooses among their items.
bool IsListLike(const OzrClassDescriptor& objectClass);
bool CanStandInArray(const OzrClassDescriptor& objectClass);
bool IsDeclaredAsArray(const OzrClassDescriptor& objectClass); // shows nothing until it has a length
bool IsColumnHeader(const OzrClassDescriptor& objectClass);    // stands in front of a record's columns
