// Where new members go, and how they are written.
#include "designer/base/texts/texts.h"
#include "designer/script/classes/naming_rules.h"
#include "designer/script/text/ozr_doc_manager.h"
#include "designer/script/text/script_layout.h"
#include "designer/script/text/script_scanner.h"
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/classes/property_ids.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

using Kind = Definition::Kind;

std::string Comment(const std::string& text) {
    return "/* " + text + " */";
}

std::string Said(std::string_view textName) {
    return Tr(textName).toStdString();
}

std::string Block(const std::string& head, const std::vector<std::string>& members, const std::string& line) {
    std::string text = head + " {";
    for (const std::string& member : members) text += line + '\t' + member;
    return text + line + '}';
}

std::vector<std::string> PlaceStatements(const OzrClassDescriptor& objectClass, const ObjectRect& rect) {
    std::vector<std::string> statements;
    const auto add = [&](int id, int64_t value) {
        const OzrPropertyEntry* property = objectClass.FindPropertyByIndex(id);
        if (property && (property->flags & PropertyFlag::Writable))
            statements.push_back(std::string(property->name) + " = " + std::to_string(value) + ';');
    };
    if (rect == ObjectRect()) return statements;
    add(PropertyId::X, rect.left);
    add(PropertyId::Y, rect.top);
    if (rect.right != -1) add(PropertyId::Width, int64_t(rect.right) - rect.left + 1);
    if (rect.bottom != -1) add(PropertyId::Height, int64_t(rect.bottom) - rect.top + 1);
    return statements;
}

std::string CreateObjectDefinition(const NewObject& added, const std::string& line) {
    const OzrClassDescriptor& objectClass = added.objectClass;
    const std::string head = plat::Utf8FromNarrow(objectClass.Name()) + ' ' + added.name +
                             (IsDeclaredAsArray(objectClass) ? "[0]" : "");
    std::vector<std::string> members = PlaceStatements(objectClass, added.rect);
    if (const NamingRules* naming = added.itemNaming; naming && objectClass.item && IsListLike(objectClass)) {
        const OzrClassDescriptor& item = *objectClass.item;
        const std::string prefix = naming->GetObjectNaming(item.Name());
        const std::string name =
            naming->Numbered(prefix.empty() ? item.Name() : prefix, static_cast<uint64_t>(naming->start));
        members.push_back(CreateObjectDefinition({item, name, {}, naming}, line + '\t'));
    }
    return members.empty() ? head + ';' : Block(head, members, line);
}

// Behind "<<" a brace begins a literal block, so no body can follow.
bool Appends(std::string_view initializer, const OzrClassManager& classes) {
    ScriptScanner scanner(initializer, classes);
    while (scanner.Code() != Tok::End && scanner.Code() != Tok::Append) scanner.Advance();
    return scanner.Code() == Tok::Append;
}

// At the beginning of a statement, names such as "xml" and those of constants mean something else.
std::string ReferenceTo(const Definition& object, const OzrClassManager& classes) {
    const bool isTaken =
        classes.FindLiteralType('<' + object.key + '>') || !classes.GetConstant(object.key).IsUndefined();
    return (isTaken ? "this." : "") + std::string(object.name);
}

// Line ends inside strings and literal blocks are data, and stay.
std::string WithLineEnds(std::string_view text, const std::string& lineEnd, const OzrClassManager& classes) {
    std::string made;
    for (ScriptScanner scanner(text, classes); scanner.Code() != Tok::End; scanner.Advance()) {
        const TextRange token = scanner.Range();
        for (size_t at = scanner.LastEnd(); at < token.begin; at++) {
            if (text.substr(at).starts_with("\r\n")) at++;
            made += text[at] == '\r' || text[at] == '\n' ? lineEnd : std::string(1, text[at]);
        }
        made += text.substr(token.begin, token.Length());
    }
    return made;
}

} // namespace

bool IsColumnHeader(const OzrClassDescriptor& objectClass) {
    return objectClass.IsDerivedFrom("FlexHeader");
}

bool CanStandInArray(const OzrClassDescriptor& objectClass) {
    return !objectClass.Flags().notAsElement && objectClass.origin != ClassOrigin::Script;
}

// A list's lines are the elements of one array, which its script fills.
bool IsDeclaredAsArray(const OzrClassDescriptor& objectClass) {
    constexpr const char* items[] = {"ListItem", "PulldownItem", "OptionItem", "CheckItem"};
    return CanStandInArray(objectClass) &&
           (objectClass.Flags().arrayOnly ||
            std::ranges::any_of(items, [&](const char* item) { return objectClass.IsDerivedFrom(item); }));
}

bool IsListLike(const OzrClassDescriptor& objectClass) {
    constexpr const char* lists[] = {"ListBox",  "PulldownList", "OptionButton",
                                     "CheckBox", "TabFrame",     "FlexView"};
    return std::ranges::any_of(lists, [&](const char* list) { return objectClass.IsDerivedFrom(list); });
}

// The first statement stays where it is; the others follow it on lines of their own.
const Definition* OzrDocManager::DetachFromDeclarationList(const NamePath& object) {
    const Definition* found = FindDefinition(object);
    if (!found || found->listPlace == Definition::ListPlace::Alone) return found;
    const ScriptLayout layout = Layout();
    std::string head = (found->parent->parent ? layout.LineEnd() : "") + layout.LineOf(*found);
    head += found->className;
    if (!found->dataClass.empty()) head += ':' + std::string(found->dataClass);
    TextEdits edits;
    for (const Definition* ending : {found->previousInList, found}) {
        if (!ending || !ending->nextInList) continue;
        edits.push_back({ending->terminatorAt, ";"});
        edits.push_back({layout.BlanksBefore(ending->nextInList->nameAt.begin, " \t\r\n"), head + ' '});
    }
    Commit(std::move(edits));
    return FindDefinition(object);
}

// The definition as a statement of its own with a body; null for what can have no members.
const Definition* OzrDocManager::OpenBody(const NamePath& object) {
    const Definition* found = FindDefinition(object);
    if (!found || found->kind == Kind::Function || !found->isClosed) return nullptr;
    found = DetachFromDeclarationList(object);
    if (!found || found->body) return found;
    if (found->kind != Kind::Object) return nullptr;
    const ScriptLayout layout = Layout();
    const std::string line = layout.LineOf(*found);
    const TextRange end = found->terminatorAt;
    if (Appends(TextOf({found->headEnd, end.begin}), Classes())) {
        Commit(
            {{{found->headEnd, found->headEnd}, " {" + line + '}' + line + ReferenceTo(*found, Classes())}});
    } else {
        const size_t closing = layout.EndOfLineBehind(end.end).value_or(end.end);
        Commit(
            {{end, layout.BlanksBefore(end.begin).IsEmpty() ? " {" : "{"}, {{closing, closing}, line + '}'}});
    }
    found = FindDefinition(object);
    return found && found->body && found->isClosed ? found : nullptr;
}

// None for what may stand anywhere.
std::optional<OzrDocManager::Rank> OzrDocManager::RankOf(const Definition::Statement& statement) const {
    if (!statement.definition) return statement.hasBlock ? std::optional(Rank::Block) : std::nullopt;
    switch (statement.definition->kind) {
    case Kind::Object: {
        const OzrClassDescriptor* objectClass = ClassOf(*statement.definition);
        return objectClass && IsColumnHeader(*objectClass) ? Rank::ColumnHeader : Rank::Object;
    }
    case Kind::Function: return Rank::Function;
    case Kind::EventHandler: return Rank::EventHandler;
    case Kind::Package: return Rank::Package;
    case Kind::Class: return Rank::Class;
    case Kind::Assignment:
        if (Classify(*statement.definition) == MemberKind::EventFunction) return Rank::EventFunction;
        [[fallthrough]];
    default: return {};
    }
}

size_t OzrDocManager::FindInsertionPoint(const Definition& owner, Rank rank) const {
    const auto later =
        std::ranges::find_if(owner.statements, [&](const auto& each) { return RankOf(each) > rank; });
    return static_cast<size_t>(later - owner.statements.begin());
}

// Just behind the statement before, or behind the brace.
size_t OzrDocManager::OffsetBefore(const Definition& owner, size_t position) {
    return position == 0 ? owner.body->begin + 1 : owner.statements[position - 1].range.end;
}

std::optional<std::string> OzrDocManager::InsertMember(const NamePath& path, Rank rank,
                                                       const MemberWriter& write) {
    const Definition* owner = OpenBody(path);
    if (!owner) return {};
    const ScriptLayout layout = Layout();
    const std::string line = layout.LineInside(*owner), member = write(line);
    const auto& statements = owner->statements;
    const size_t position = FindInsertionPoint(*owner, rank);
    const size_t behind = OffsetBefore(*owner, position);
    if (const auto lineEnd = layout.EndOfLineBehind(behind))
        Commit({{{*lineEnd, *lineEnd}, line + member}});
    else if (!statements.empty() && layout.IsOneLine(*owner->body) &&
             member.find_first_of("\r\n") == member.npos)
        Commit({{{behind, behind}, ' ' + member}});
    else if (position < statements.size())
        Commit({{layout.BlanksBehind(behind), line + member + line}});
    else
        Commit({{layout.BlanksBefore(owner->body->end - 1), line + member + layout.LineOf(*owner)}});
    return member;
}

std::optional<std::string> OzrDocManager::AddChildObject(const NamePath& container, const NewObject& added) {
    return InsertMember(container, IsColumnHeader(added.objectClass) ? Rank::ColumnHeader : Rank::Object,
                        [&](const std::string& line) { return CreateObjectDefinition(added, line); });
}

bool OzrDocManager::AddObjectDefinition(const NamePath& container, std::string_view definitions, bool atEnd) {
    const std::string text = WithLineEnds(definitions, Layout().LineEnd(), Classes());
    const Rank rank = atEnd ? Rank::End : Rank::Object;
    return InsertMember(container, rank, [&](const std::string&) { return text; }).has_value();
}

std::optional<std::string> OzrDocManager::GenerateEventFunction(const NamePath& object,
                                                                std::string_view handlerName) {
    const std::string name(handlerName);
    const std::vector comments{Comment(name + ' ' + Said("script.eventHandler")),
                               Comment(Said("script.writeHandler"))};
    return InsertMember(object, Rank::Function, [&](const std::string& line) {
        return line + Block("Function " + name + "( e )", comments, line);
    });
}

bool OzrDocManager::GenerateClassSource(const NamePath& package, std::string_view baseClass,
                                        std::string_view name) {
    const std::string className(name);
    const auto write = [&](const std::string& line) {
        const std::string constructor =
            Block("Function " + className + "()", {Comment(className + ' ' + Said("script.constructor"))},
                  line + '\t');
        return line + Block("class " + className + " extends " + std::string(baseClass), {constructor}, line);
    };
    return InsertMember(package, Rank::Class, write).has_value();
}

bool OzrDocManager::RemoveObjectDefinition(const NamePath& object) {
    const Definition* found = DetachFromDeclarationList(object);
    if (found) Commit({{found->whole, {}}});
    return found != nullptr;
}
