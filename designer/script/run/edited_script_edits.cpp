// From a change of objects to the text, and back to the objects.
#include "designer/base/files/encodings.h"
#include "designer/base/output.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/script/run/edited_script_parts.h"
#include "designer/script/text/script_source.h"
#include "engine/text/ignore_case.h"
#include "platform/base/text/codepage.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

constexpr char statementsEnding[] = ".edit"; // their errors lie in no file

enum Message { NoFreeName = 303, BadComment = 305, NoDefinition = 306 };

QString SubjectOf(const NamePath& object, std::string_view member = {}) {
    const QString path = FromUtf8(GetObjectPath(object)).mid(3);
    return member.empty() ? path : path + '.' + FromUtf8(member);
}

// With the value, since a refused one is nowhere else to be read.
QString SubjectOf(const PropertyChange& change) {
    const QString value = FromUtf8(change.value.text).simplified();
    return SubjectOf(change.object, change.name) + (value.isEmpty() ? "" : " = " + value);
}

// No object has the variables of a script.
bool DeclaresVariable(std::string_view script, std::string_view name) {
    const QRegularExpression pattern(
        "\\bvar\\b[^;{}]*\\b" + QRegularExpression::escape(FromUtf8(name)) + "\\b",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return FromUtf8(script).contains(pattern);
}

std::string Trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    return std::string(text.substr(0, text.find_last_not_of(blanks) + 1));
}

bool IsRename(const PropertyChange& change) {
    return EqualsIgnoreCase(change.name, DeclaredProperty::Name);
}

bool IsBelow(const NamePath& path, const NamePath& other) {
    return path.size() > other.size() && std::equal(other.begin(), other.end(), path.begin());
}

NamePath PathOfChild(NamePath container, std::string_view name) {
    container.push_back(plat::NarrowFromUtf8(name));
    return container;
}

int32_t IntegerOf(OzrObject& object, int property) {
    OzrData value;
    return object.Class().FindPropertyByIndex(property) && object.GetProperty(property, value)
               ? value.ToInteger()
               : 0;
}

// A tab page is placed by its frame, and an item by its list.
bool HasOwnPlace(const OzrClassDescriptor& objectClass) {
    const OzrPropertyEntry* x = objectClass.FindPropertyByIndex(PropertyId::X);
    return x && (x->flags & PropertyFlag::Writable) && !objectClass.IsDerivedFrom("TabForm");
}

} // namespace

void EditedScript::Edit::Add(const NamePath& object, const std::string& members, const QString& itsSubject) {
    const std::string statement = GetObjectPath(object) + " {\n" + members + "\n}\n";
    const size_t begin = subjects.empty() ? 0 : subjects.rbegin()->first;
    subjects[begin + plat::NarrowFromUtf8(statement).size()] = itsSubject;
    statements += statement;
}

QString EditedScript::Edit::SubjectOf(const SourcePosition& error) const {
    const auto found = subjects.lower_bound(static_cast<size_t>(error.offset));
    return error.url.ends_with(statementsEnding) && found != subjects.end() ? found->second : subject;
}

// An edit starts from the editor's present text.
bool EditedScript::BeginEdit() {
    return FollowEditor() && host_.AllowsEdit();
}

bool EditedScript::IsDefined(const NamePath& object) {
    if (engine_->definitions.HasDefinition(object)) return true;
    CErrorMessage::ShowMessage(NoDefinition);
    return false;
}

bool EditedScript::Abandon() {
    engine_->definitions.TakeEdits();
    engine_->definitions.Parse(*appliedText_);
    return false;
}

bool EditedScript::Commit(const Edit& edit) {
    OzrDocManager& definitions = engine_->definitions;
    if (definitions.Text() == *appliedText_) return definitions.TakeEdits(), true;
    if (Complain(edit.subject, CheckScript(definitions.Text(), engine_->classes))) return Abandon();
    const TextEdits edits = definitions.TakeEdits();
    const std::string old = *appliedText_;
    const CObjectHolder before(GetRootObject());
    const bool replaces = edit.runsWholeText || (!edit.statements.empty() && !CanRunStatements());
    if (replaces) Notify(&IScriptListener::OnObjectsGoing);
    if (RunEdit(edit, replaces, before) && editor_ && editor_->ApplyEdits(edits)) {
        Notify(replaces ? &IScriptListener::OnObjectsReplaced : &IScriptListener::OnObjectsChanged);
        return true;
    }
    // Nobody knows how far a statement came before it failed.
    if (!replaces) Notify(&IScriptListener::OnObjectsGoing);
    const QScopedValueRollback quiet(errors_, Errors::Untold);
    Replace(old, before);
    Notify(&IScriptListener::OnObjectsReplaced);
    return false;
}

bool EditedScript::RunEdit(const Edit& edit, bool replaces, CObjectHolder kept) {
    const QScopedValueRollback telling(errors_, Errors::OfEdit);
    const QScopedValueRollback running(runningEdit_, &edit);
    const std::string text = engine_->definitions.Text(); // the run may end the engine
    if (replaces) {
        for (const auto& [object, name] : edit.renamed) kept.RenamePath(object, name);
        if (!Replace(text, std::move(kept))) return false;
    } else if (!edit.statements.empty()) {
        if (!ExecuteSource(edit.statements, host_.GetScriptUrl() + statementsEnding)) return false;
        WarnOfManyObjects();
    }
    appliedText_ = text;
    if (edit.selects) {
        ClearSelection();
        CObjectHolder chosen;
        chosen.AddSelectedObject(*edit.selects);
        Restore(std::move(chosen));
    }
    return true;
}

bool EditedScript::CheckChange(const PropertyChange& change) {
    const OzrClassManager& classes = engine_->classes;
    const std::string& text = change.value.text;
    const bool isName =
        IsRename(change) || (EqualsIgnoreCase(change.name, DeclaredProperty::ValueType) && !text.empty());
    std::optional<CompileError> error = IsRename(change) ? std::nullopt : CheckName(change.name, classes);
    if (!error && (isName || !text.empty()))
        error = isName ? CheckName(text, classes) : CheckExpression(text, classes);
    return IsDefined(change.object) && !Complain(SubjectOf(change), error);
}

// A text without its quotes is a name. One that nothing here has reads as an empty value.
bool EditedScript::IsUnknownName(const PropertyChange& change) {
    const bool isConstant = change.value.text.starts_with('$');
    if (isConstant || IsRename(change) || DeclaredProperty::Is(change.name) ||
        CheckName(change.value.text, engine_->classes))
        return false;
    OzrObject* object = FindObject(change.object);
    if (!object) return false;
    return !engine_->context.HasName(*object, plat::NarrowFromUtf8(change.value.text)) &&
           !DeclaresVariable(engine_->definitions.Text(), change.value.text);
}

bool EditedScript::SetProperties(std::span<const PropertyChange> wanted, bool force) {
    if (wanted.empty() || !BeginEdit()) return false;
    std::vector<PropertyChange> changes(wanted.begin(), wanted.end());
    // The others need the old names, and inner objects those of the outer ones.
    std::ranges::stable_sort(
        changes, {}, [](const PropertyChange& each) { return IsRename(each) ? ~each.object.size() : 0; });
    Edit edit{.subject = SubjectOf(wanted[0]), .runsWholeText = force};
    for (PropertyChange& change : changes) {
        PropertyValue& value = change.value;
        value.text = Trimmed(value.text);
        if (!CheckChange(change)) return false;
        if (IsRename(change)) edit.renamed.emplace_back(change.object, plat::NarrowFromUtf8(value.text));
        edit.runsWholeText |= value.text.empty() || DeclaredProperty::Is(change.name);
        edit.Add(change.object, change.name + (value.isBound ? " &= " : " = ") + value.text + ';',
                 SubjectOf(change));
    }
    if (!engine_->definitions.SetProperties(changes)) return Refuse(edit);
    if (!Commit(edit)) return false;
    const auto unknown =
        std::ranges::find_if(changes, [this](const auto& each) { return IsUnknownName(each); });
    if (unknown != changes.end())
        host_.GetOutput().Line(Tr("script.unknownName", SubjectOf(*unknown), FromUtf8(unknown->value.text)),
                               OutputStyle::Failure);
    return true;
}

// For what the definition can never have, such as the members of a function.
bool EditedScript::Refuse(const Edit& edit) {
    Complain(edit.subject, Tr("script.cannotEdit"));
    return Abandon();
}

bool EditedScript::SetSelectionProperty(std::string_view name, const PropertyValue& value, bool force) {
    if (!FollowEditor()) return false;
    std::vector<PropertyChange> changes;
    for (NamePath& object : GetSelectedPaths())
        changes.push_back({std::move(object), std::string(name), value});
    return SetProperties(changes, force);
}

bool EditedScript::ResetSelectionProperties() {
    if (!BeginEdit()) return false;
    const std::vector<NamePath> objects = GetSelectedPaths();
    for (const NamePath& object : objects) engine_->definitions.RemoveAllProperties(object);
    return !objects.empty() && Commit({.subject = SubjectOf(objects[0]), .runsWholeText = true});
}

bool EditedScript::SetComment(std::span<const NamePath> objects, std::string_view comment) {
    constexpr std::string_view endsOfText("\0\x1a", 2);
    if (comment.find("/*") != comment.npos || comment.find("*/") != comment.npos ||
        comment.find_first_of(endsOfText) != comment.npos)
        return CErrorMessage::ShowMessage(BadComment), false;
    if (objects.empty() || !BeginEdit()) return false;
    for (const NamePath& object : objects)
        if (!IsDefined(object) || !engine_->definitions.SetObjectComment(object, comment)) return Abandon();
    return Commit({.subject = SubjectOf(objects[0])});
}

bool EditedScript::SetSelectionComment(std::string_view comment) {
    return FollowEditor() && SetComment(GetSelectedPaths(), comment);
}

bool EditedScript::AddEventFunction(const OzrEventEntry& event) {
    const std::string handler = plat::Utf8FromNarrow(event.handler); // a plug-in's row goes with a whole run
    const OzrObject* selected = BeginEdit() ? GetFirstSelectedObject() : nullptr;
    if (!selected) return false;
    const NamePath object = GetNamePath(*selected);
    Edit edit{.subject = SubjectOf(object, handler)};
    const auto function = engine_->definitions.GenerateEventFunction(object, handler);
    if (!function) return Refuse(edit);
    edit.Add(object, *function, edit.subject);
    return Commit(edit);
}

bool EditedScript::AddClass(const NamePath& package, std::string_view baseClass, std::string_view name) {
    if (!BeginEdit() || !IsDefined(package)) return false;
    const Edit edit{
        .subject = SubjectOf(package, name), .runsWholeText = true, .selects = PathOfChild(package, name)};
    for (const std::string_view word : {name, baseClass})
        if (Complain(edit.subject, CheckName(word, engine_->classes))) return false;
    return engine_->definitions.GenerateClassSource(package, baseClass, name) ? Commit(edit) : Refuse(edit);
}

std::string EditedScript::PrefixFor(const std::string& className, const NamingRules& rules) const {
    std::string prefix = rules.GetObjectNaming(className);
    if (prefix.empty()) prefix = Classes()->Naming().GetObjectNaming(className);
    return prefix.empty() ? className : prefix;
}

bool EditedScript::InsertNewObject(const OzrClassDescriptor& objectClass, const NamePath& container,
                                   ObjectRect rect, int count, bool withDefaultItem) {
    if (count < 1 || !BeginEdit() || !IsDefined(container)) return false;
    IOzrObject* owner = IOzrObject::Of(FindObject(container));
    if (!owner) return false;
    const NamingRules rules = host_.GetScriptSettings().naming;
    const std::string prefix = PrefixFor(plat::Utf8FromNarrow(objectClass.Name()), rules);
    const std::vector<std::string> names = owner->MakeNewChildNames(prefix, rules, count);
    if (names.empty()) return CErrorMessage::ShowMessage(NoFreeName), false;
    if (!HasOwnPlace(objectClass)) rect = {};

    Edit edit{.subject = SubjectOf(container, names[0]),
              .runsWholeText = IsColumnHeader(objectClass), // a statement would add it behind the columns
              .selects = PathOfChild(container, names[0])};
    std::vector<std::string> written = names;
    if (withDefaultItem && objectClass.item) written.push_back(PrefixFor(objectClass.item->Name(), rules));
    for (const std::string& name : written)
        if (Complain(edit.subject, CheckName(name, engine_->classes))) return false;
    for (const std::string& name : names) {
        const NewObject added{objectClass, name, rect, withDefaultItem ? &rules : nullptr};
        const auto definition = engine_->definitions.AddChildObject(container, added);
        if (!definition) return Refuse(edit);
        edit.Add(container, *definition, SubjectOf(container, name));
    }
    return Commit(edit);
}

bool EditedScript::DeleteSelectedObjects() {
    if (!BeginEdit()) return false;
    const std::vector<NamePath> objects = GetSelectedPaths();
    for (const NamePath& object : objects) engine_->definitions.RemoveObjectDefinition(object);
    return !objects.empty() && Commit({.subject = SubjectOf(objects[0]), .runsWholeText = true});
}

bool EditedScript::ShowObjectSource(NamePath object, std::string_view property, std::string_view handler) {
    if (!FollowEditor()) return false;
    if (const OzrObject* selected = object.empty() ? GetFirstSelectedObject() : nullptr)
        object = GetNamePath(*selected);
    if (object.empty() || !IsDefined(object)) return false;
    editor_->MarkPlace(*engine_->definitions.FindMemberOffset(object, property, handler));
    return true;
}

// What lies in a selected object comes along in that one's definition.
std::vector<COzrClipInfo> EditedScript::GetSelectionRecords() {
    if (editor_ && !FollowEditor()) return {};
    std::vector<COzrClipInfo> records;
    NamePath outer;
    for (const NamePath& path : GetSelectedPaths()) {
        OzrObject* object = FindObject(path);
        const auto definition = engine_->definitions.GetDefinitionText(path);
        if (!object || !definition || (!outer.empty() && IsBelow(path, outer))) continue;
        outer = path;
        COzrClipInfo record{.name = std::string(engine_->definitions.FindDefinition(path)->name),
                            .arraySize = object->ArrayIndex(),
                            .className = plat::Utf8FromNarrow(object->Class().Name()),
                            .display = object->Class().IsDisplay(),
                            .definition = *definition};
        if (record.display) {
            record.x = IntegerOf(*object, PropertyId::X);
            record.y = IntegerOf(*object, PropertyId::Y);
            record.width = IntegerOf(*object, PropertyId::Width);
            record.height = IntegerOf(*object, PropertyId::Height);
        }
        records.push_back(std::move(record));
    }
    return records;
}

bool EditedScript::CopySelectedObjects() {
    const std::vector<COzrClipInfo> records = GetSelectionRecords();
    if (!records.empty()) PutOnClipboard(records);
    return !records.empty();
}

bool EditedScript::CanPaste(std::span<const COzrClipInfo> records) {
    const std::vector<OzrObject*> selected = GetSelectedObjects();
    return selected.size() == 1 && !records.empty() &&
           std::ranges::all_of(records, [&](const COzrClipInfo& each) {
               return CanContain(*selected[0], plat::NarrowFromUtf8(each.className), each.arraySize);
           });
}

bool EditedScript::Paste(std::span<const COzrClipInfo> records, int dx, int dy) {
    if (records.empty() || !BeginEdit()) return false;
    const std::vector<OzrObject*> selected = GetSelectedObjects();
    if (selected.size() != 1 || selected[0]->Class().IsFunction()) return false;
    OzrObject& container = DeclaredObject(*selected[0]);
    Edit edit{.subject = SubjectOf(GetNamePath(container))};
    std::vector<std::string> names;
    for (const COzrClipInfo& record : records)
        if (!AddPasted(record, container, {dx, dy}, edit, names)) return Abandon();
    return Commit(edit);
}

// Anybody may have written the record, so only its definition is believed, and only as one whole declaration.
bool EditedScript::AddPasted(const COzrClipInfo& record, OzrObject& container, plat::POINT offset, Edit& edit,
                             std::vector<std::string>& names) {
    OzrDocManager pasted(engine_->classes, record.definition);
    const Definition* first = pasted.FindFirstDefinition();
    if (Complain(edit.subject, CheckScript(record.definition, engine_->classes))) return false;
    if (!first || first->whole.Length() != record.definition.size() || !plat::IsValidUtf8(record.definition))
        return Refuse(edit);

    std::string name(first->name);
    const auto isSame = [&](const std::string& other) {
        return NameKey(first->key).Names(plat::NarrowFromUtf8(other));
    };
    if (container.FindChild(first->key) || std::ranges::any_of(names, isSame)) {
        const std::string prefix = name.substr(0, name.find_last_not_of("0123456789") + 1);
        const auto free =
            container.DesignPart()->MakeNewChildNames(prefix, host_.GetScriptSettings().naming, 1, names);
        if (free.empty()) return CErrorMessage::ShowMessage(NoFreeName), false;
        name = free[0];
    }
    const OzrClassDescriptor* objectClass = pasted.ClassOf(*first);
    const bool hasPlace = record.display && objectClass && HasOwnPlace(*objectClass);
    names.push_back(name);
    pasted.SetDefinitionName(name);

    OzrDocManager& definitions = engine_->definitions;
    const NamePath owner = GetNamePath(container), path = PathOfChild(owner, name);
    if (!definitions.AddObjectDefinition(owner, pasted.Text())) return Refuse(edit);
    const bool isAppended =
        definitions.IsAppendDefinition(path); // a body takes its data out of the definition
    if (hasPlace) {
        definitions.SetProperty(path, "X", {std::to_string(int64_t(record.x) + offset.x)});
        definitions.SetProperty(path, "Y", {std::to_string(int64_t(record.y) + offset.y)});
    }
    edit.runsWholeText |= isAppended;
    edit.Add(owner, definitions.GetDefinitionText(path).value_or(""), SubjectOf(path));
    return true;
}
