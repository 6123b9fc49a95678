// Properties: statements of a body, the initial value, and the parts of the declaration.
#include "designer/script/text/ozr_doc_manager.h"
#include "designer/script/text/script_layout.h"
#include "designer/script/text/script_scanner.h"
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/classes/property_ids.h"
#include "engine/text/ignore_case.h"

#include <algorithm>
#include <ranges>
#include <set>

namespace {

using Kind = Definition::Kind;

std::string OperatorOf(const PropertyValue& value) {
    return value.isBound ? "&=" : "=";
}

std::string AssignmentOf(std::string_view name, const PropertyValue& value) {
    return std::string(name) + ' ' + OperatorOf(value) + ' ' + value.text + ';';
}

size_t CountAssignments(const Definition& owner, const NameKey& name) {
    size_t count = owner.kind == Kind::Assignment && name.Names(owner.key, owner.keyHash);
    for (const Definition* child : owner.children) count += CountAssignments(*child, name);
    return count;
}

// Wherever it stands: a text may be a path that is looked up.
size_t CountWords(std::string_view text, std::string_view word) {
    const auto isPart = [&](size_t at) {
        const auto c = static_cast<unsigned char>(at < text.size() ? text[at] : ' ');
        return std::isalnum(c) || c == '_' || c == '$' || c >= 0x80;
    };
    const auto isInitial = [lower = std::tolower(word[0])](char c) { return std::tolower(c) == lower; };
    size_t count = 0;
    for (auto at = text.begin(); (at = std::find_if(at, text.end(), isInitial)) != text.end(); ++at) {
        const auto begin = static_cast<size_t>(at - text.begin());
        count += !isPart(begin - 1) && !isPart(begin + word.size()) &&
                 EqualsIgnoreCase(text.substr(begin, word.size()), word);
    }
    return count;
}

TextRange At(size_t offset) {
    return {offset, offset};
}

// An expression that gives something else a value as well.
bool Assigns(std::string_view expression, const OzrClassManager& classes) {
    if (expression.find_first_of("=+-") == expression.npos) return false;
    constexpr int operators[] = {Tok::Assign,        Tok::Bind,       Tok::PlusAssign,
                                 Tok::MinusAssign,   Tok::StarAssign, Tok::SlashAssign,
                                 Tok::PercentAssign, Tok::PlusPlus,   Tok::MinusMinus};
    ScriptScanner scanner(expression, classes);
    while (scanner.Code() != Tok::End && !std::ranges::count(operators, scanner.Code())) scanner.Advance();
    return scanner.Code() != Tok::End;
}

TextEdits ChangeLength(const Definition& object, const std::string& length) {
    if (!object.brackets) return {{At(object.nameAt.end), length.empty() ? "" : '[' + length + ']'}};
    if (!length.empty()) return {{object.lengthAt, length}};
    const TextRange brackets = *object.brackets;
    if (object.lengthAt.Length() + 2 >= brackets.Length()) return {{brackets, {}}};
    return {{{brackets.begin, brackets.begin + 1}, {}},
            {object.lengthAt, {}},
            {{brackets.end - 1, brackets.end}, {}}};
}

TextEdits ChangeValueType(const Definition& object, const std::string& type) {
    if (object.dataClass.empty()) return {{At(object.classAt.end), type.empty() ? "" : ':' + type}};
    if (!type.empty()) return {{object.dataClassAt, type}};
    return {{object.colonAt, {}}, {object.dataClassAt, {}}};
}

} // namespace

bool DeclaredProperty::Is(std::string_view name) {
    return EqualsIgnoreCase(name, Name) || EqualsIgnoreCase(name, ValueType) ||
           EqualsIgnoreCase(name, Length);
}

// Only such a value means the same in front of a body and inside it.
bool OzrDocManager::IsPlainLiteral(std::string_view expression) const {
    ScriptScanner scanner(expression, Classes());
    if (!scanner.Accept(Tok::Minus)) scanner.Accept(Tok::Plus);
    if (scanner.Code() < Tok::String || scanner.Code() > Tok::Null) return false;
    scanner.Advance();
    return scanner.Code() == Tok::End;
}

bool OzrDocManager::IsOnlyDeclared(std::string_view property) const {
    return CountWords(Text(), property) == CountAssignments(Root(), property);
}

std::string_view OzrDocManager::ValuePropertyOf(const Definition& object) const {
    const OzrClassDescriptor* objectClass = ClassOf(object);
    const OzrPropertyEntry* value =
        objectClass ? objectClass->FindPropertyByIndex(PropertyId::Value) : nullptr;
    return value ? value->name : "";
}

// "Y = " in "X = Y = 24;".
std::vector<OzrDocManager::ChainLink> OzrDocManager::LinksOf(const Definition& assignment) const {
    std::vector<ChainLink> links;
    const std::string_view value = TextOf(assignment.valueAt);
    if (value.find('=') == value.npos) return links;
    const size_t start = assignment.valueAt.begin;
    for (ScriptScanner scanner(value, Classes()); scanner.Code() == Tok::Identifier;) {
        ChainLink link{&assignment, std::string(scanner.Text()), {start + scanner.Range().begin, 0}};
        scanner.Advance();
        link.isBound = scanner.Code() == Tok::Bind;
        if (!link.isBound && scanner.Code() != Tok::Assign) break;
        scanner.Advance();
        link.target.end = start + scanner.Range().begin;
        links.push_back(std::move(link));
    }
    return links;
}

// None when the last statement that sets the property begins with its name.
std::optional<OzrDocManager::ChainLink> OzrDocManager::FindLink(const Definition& object,
                                                                std::string_view property) const {
    for (const Definition* each : object.children | std::views::reverse) {
        if (each->kind != Kind::Assignment) continue;
        if (EqualsIgnoreCase(each->name, property)) return {};
        for (const ChainLink& link : LinksOf(*each))
            if (EqualsIgnoreCase(link.property, property)) return link;
    }
    return {};
}

// What gives the property its value: the last statement, else the declaration; null for neither.
const Definition* OzrDocManager::HolderOf(const Definition& object, std::string_view property) const {
    if (const Definition* assignment = FindAssignment(object, property)) return assignment;
    return object.HasInitialValue() && EqualsIgnoreCase(property, ValuePropertyOf(object)) ? &object
                                                                                           : nullptr;
}

std::optional<PropertyValue> OzrDocManager::GetPropertyValue(const NamePath& object,
                                                             std::string_view name) const {
    const Definition* found = FindDefinition(object);
    if (!found) return {};
    if (EqualsIgnoreCase(name, DeclaredProperty::Name)) return PropertyValue{std::string(found->name)};
    if (EqualsIgnoreCase(name, DeclaredProperty::ValueType))
        return PropertyValue{std::string(found->dataClass)};
    if (EqualsIgnoreCase(name, DeclaredProperty::Length))
        return PropertyValue{std::string(TextOf(found->lengthAt))};
    if (const auto link = FindLink(*found, name))
        return PropertyValue{std::string(TextOf({link->target.end, link->statement->valueAt.end})),
                             link->isBound};
    const Definition* holder = HolderOf(*found, name);
    if (!holder) return PropertyValue();
    return PropertyValue{std::string(TextOf(holder->valueAt)), holder->assigns == Definition::Operator::Bind};
}

// None when it takes more than another operator and value.
std::optional<TextEdits> OzrDocManager::ChangeInPlace(const Definition& object, std::string_view name,
                                                      const PropertyValue& value) const {
    const Definition* holder =
        value.text.empty() || DeclaredProperty::Is(name) ? nullptr : HolderOf(object, name);
    if (!holder || (holder == &object && (value.isBound || !IsPlainLiteral(value.text)))) return {};
    if (Assigns(TextOf(holder->valueAt), Classes()) && !Assigns(value.text, Classes())) return {};
    if (FindLink(object, name)) return {};
    return TextEdits{{holder->operatorAt, OperatorOf(value)}, {holder->valueAt, value.text}};
}

// Takes a property out of a statement that sets others as well, which keep their values. Without a value the
// others are all that stays; none when there is no such statement.
std::optional<TextEdits> OzrDocManager::TakeOutOfChain(const Definition& object, std::string_view name,
                                                       const PropertyValue& value) const {
    if (const auto link = FindLink(object, name)) {
        TextEdits edits{{link->target, {}}};
        if (!value.text.empty())
            edits.push_back({At(link->statement->terminatorAt.end), ' ' + AssignmentOf(name, value)});
        return edits;
    }
    const Definition* assignment = FindAssignment(object, name);
    if (!assignment || !Assigns(TextOf(assignment->valueAt), Classes())) return {};
    if (value.text.empty()) return TextEdits{{{assignment->whole.begin, assignment->valueAt.begin}, {}}};
    return TextEdits{{assignment->operatorAt, OperatorOf(value)},
                     {At(assignment->valueAt.begin), value.text + "; "}};
}

bool OzrDocManager::SetProperty(const NamePath& object, std::string_view name, const PropertyValue& value) {
    if (DeclaredProperty::Is(name)) return SetDeclared(object, name, value.text);
    if (value.text.empty()) return RemoveProperty(object, name);
    const Definition* found = FindDefinition(object);
    if (!found || found->kind != Kind::Object || !found->isClosed) return false;
    if (auto edits = ChangeInPlace(*found, name, value)) return Commit(std::move(*edits)), true;
    if (auto edits = TakeOutOfChain(*found, name, value)) return Commit(std::move(*edits)), true;
    if (HolderOf(*found, name) && !Assigns(TextOf(found->valueAt), Classes()))
        RemoveInitialValue(*found);
    else
        MoveLiteralIntoBody(object);
    return AddAssignment(object, name, value);
}

// None when the new statement takes more than a line of its own in a body that is there.
std::optional<TextEdit> OzrDocManager::AddAsLine(const Definition& object, std::string_view name,
                                                 const PropertyValue& value) const {
    const bool isPlain =
        object.kind == Kind::Object && object.body && object.isClosed && !object.previousInList;
    if (!isPlain || value.text.empty() || DeclaredProperty::Is(name) || HolderOf(object, name) ||
        FindLink(object, name))
        return {};
    const ScriptLayout layout = Layout();
    const auto lineEnd =
        layout.EndOfLineBehind(OffsetBefore(object, FindInsertionPoint(object, RankOf(object, name))));
    if (!lineEnd) return {};
    return TextEdit{At(*lineEnd), layout.LineInside(object) + AssignmentOf(name, value)};
}

// A gesture may change hundreds of objects: the text is parsed once for all changes that leave each other
// alone.
bool OzrDocManager::SetProperties(std::span<const PropertyChange> changes) {
    TextEdits gathered;
    std::set<std::pair<const Definition*, uint32_t>> changed;
    const auto commitGathered = [&] {
        std::ranges::stable_sort(gathered, {}, [](const TextEdit& edit) { return edit.range.begin; });
        changed.clear();
        Commit(std::exchange(gathered, {}));
    };
    for (const auto& [object, name, value] : changes) {
        if (changed.contains({FindDefinition(object), HashName(name)})) commitGathered();
        const Definition* found = FindDefinition(object);
        if (!found) return commitGathered(), false;
        changed.emplace(found, HashName(name));
        if (auto edits = ChangeInPlace(*found, name, value)) {
            std::ranges::move(*edits, std::back_inserter(gathered));
        } else if (auto line = AddAsLine(*found, name, value)) {
            gathered.push_back(std::move(*line));
        } else {
            commitGathered();
            if (!SetProperty(object, name, value)) return false;
        }
    }
    commitGathered();
    return true;
}

bool OzrDocManager::SetDeclared(const NamePath& object, std::string_view name, const std::string& value) {
    const Definition* found = FindDefinition(object);
    if (!found) return false;
    if (EqualsIgnoreCase(name, DeclaredProperty::Name)) return Commit({{found->nameAt, value}}), true;
    if (found->kind != Kind::Object) return false;
    if (EqualsIgnoreCase(name, DeclaredProperty::Length)) return Commit(ChangeLength(*found, value)), true;
    if (found->dataClass == value) return true;
    found = DetachFromDeclarationList(object); // a list has one type
    if (found) Commit(ChangeValueType(*found, value));
    return found != nullptr;
}

bool OzrDocManager::SetDefinitionName(std::string_view name) {
    const Definition* first = FindFirstDefinition();
    if (first) Commit({{first->nameAt, std::string(name)}});
    return first != nullptr;
}

void OzrDocManager::RemoveInitialValue(const Definition& object) {
    const ScriptLayout layout = Layout();
    Commit({{layout.WithBlanksBefore(object.operatorAt), {}}, {layout.WithBlanksBefore(object.valueAt), {}}});
}

// Of an object that is about to get a body.
void OzrDocManager::MoveLiteralIntoBody(const NamePath& object) {
    const Definition& found = *FindDefinition(object);
    const std::string name(ValuePropertyOf(found));
    const PropertyValue value{std::string(TextOf(found.valueAt))};
    const bool isPlain = found.assigns == Definition::Operator::Assign && IsPlainLiteral(value.text);
    if (!isPlain || found.body || found.brackets || name.empty()) return;
    RemoveInitialValue(found);
    AddAssignment(object, name, value);
}

// The value of a list chooses among its items, so it follows them.
OzrDocManager::Rank OzrDocManager::RankOf(const Definition& object, std::string_view property) const {
    const OzrClassDescriptor* objectClass = EqualsIgnoreCase(property, "Value") ? ClassOf(object) : nullptr;
    return objectClass && IsListLike(*objectClass) ? Rank::Object : Rank::Property;
}

bool OzrDocManager::AddAssignment(const NamePath& object, std::string_view name, const PropertyValue& value) {
    const Definition* found = FindDefinition(object);
    return found &&
           InsertMember(object, RankOf(*found, name), [&](const auto&) { return AssignmentOf(name, value); });
}

bool OzrDocManager::RemoveProperty(const NamePath& object, std::string_view name) {
    if (DeclaredProperty::Is(name)) return SetDeclared(object, name, {});
    const Definition* found = FindDefinition(object);
    if (auto edits = found ? TakeOutOfChain(*found, name, {}) : std::nullopt)
        return Commit(std::move(*edits)), true;
    const Definition* holder = found ? HolderOf(*found, name) : nullptr;
    if (holder && holder == found && Assigns(TextOf(found->valueAt), Classes())) return false;
    if (holder && holder == found)
        RemoveInitialValue(*found);
    else if (holder)
        Commit({{holder->whole, {}}});
    return found != nullptr;
}

bool OzrDocManager::RemoveAllProperties(const NamePath& object) {
    const Definition* found = FindDefinition(object);
    if (!found) return false;
    TextEdits edits;
    for (const Definition* child : found->children) {
        if (child->kind != Kind::Assignment || Classify(*child) != MemberKind::Property) continue;
        TextRange removed{child->whole.begin, child->valueAt.begin};
        for (const ChainLink& link : LinksOf(*child))
            if (ClassOf(*found)->FindProperty(link.property) && removed.end == link.target.begin)
                removed.end = link.target.end;
        const bool setsOthers = Assigns(TextOf({removed.end, child->valueAt.end}), Classes());
        edits.push_back({setsOthers ? removed : child->whole, {}});
    }
    Commit(std::move(edits));
    return true;
}
