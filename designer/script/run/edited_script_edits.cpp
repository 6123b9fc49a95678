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

namespace {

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

std::string WithoutQuotes(const std::string& literal) {
    const bool isQuoted = literal.size() > 1 && literal.front() == '"' && literal.back() == '"';
    return isQuoted ? literal.substr(1, literal.size() - 2) : literal;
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

std::string TextOfProperty(OzrObject* object, const std::string& name) {
    OzrData value;
    const OzrPropertyEntry* row = object ? object->Class().FindProperty(name) : nullptr;
    return row && object->GetProperty(row->id, value) ? plat::Utf8FromNarrow(value.GetText()) : "";
}

// A tab page is placed by its frame, and an item by its list.
bool HasOwnPlace(const OzrClassDescriptor& objectClass) {
    const OzrPropertyEntry* x = objectClass.FindPropertyByIndex(PropertyId::X);
    return x && (x->flags & PropertyFlag::Writable) && !objectClass.IsDerivedFrom("TabForm");
}

} // namespace

bool EditedScript::IsDefined(const NamePath& object) {
    if (engine_->definitions.HasDefinition(object)) return true;
    CErrorMessage::ShowMessage(NoDefinition);
    return false;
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
    if (IsRename(change) || DeclaredProperty::Is(change.name) ||
        CheckName(change.value.text, engine_->classes))
        return false;
    OzrObject* object = FindObject(change.object);
    if (!object) return false;
    const std::string name = plat::NarrowFromUtf8(change.value.text);
    return engine_->classes.GetConstant(name).IsUndefined() && !engine_->context.HasName(*object, name) &&
           !DeclaresVariable(engine_->definitions.Text(), change.value.text);
}

QString EditedScript::AdviceOn(const PropertyChange& unknown) {
    const QString subject = SubjectOf(unknown), name = FromUtf8(unknown.value.text);
    if (name.startsWith('$')) return Tr("script.unknownConstant", subject, name);
    const OzrPropertyEntry* row =
        FindObject(unknown.object)->Class().FindProperty(plat::NarrowFromUtf8(unknown.name));
    const bool mayBeText = !row || row->type == OzrDataType::String || row->type == OzrDataType::Undefined;
    if (mayBeText) return Tr("script.unknownName", subject, name);
    const QString constant = '$' + name.toUpper();
    const bool isConstant = !engine_->classes.GetConstant(ToNarrow(constant)).IsUndefined();
    return isConstant ? Tr("script.meantConstant", subject, name, constant)
                      : Tr("script.unknownValue", subject, name);
}

// A script may set again what a definition has set, and does so in each run.
void EditedScript::TellWhatIsSetAgain(std::span<const PropertyChange> changes,
                                      std::span<const std::string> before) {
    for (size_t i = 0; i < changes.size(); i++) {
        const PropertyChange& change = changes[i];
        const std::string now = TextOfProperty(FindObject(change.object), change.name);
        if (now != before[i] || !engine_->definitions.IsPlainLiteral(change.value.text) ||
            now == WithoutQuotes(change.value.text) || engine_->definitions.IsOnlyDeclared(change.name))
            continue;
        return host_.GetOutput().Line(Tr("script.setAgain", SubjectOf(change), FromUtf8(now)));
    }
}

bool EditedScript::SetProperties(std::span<const PropertyChange> wanted) {
    if (wanted.empty()) return false;
    Edit edit(*this);
    if (!edit) return false;
    edit.subject = SubjectOf(wanted[0]);
    std::vector<PropertyChange> changes(wanted.begin(), wanted.end());
    // The others need the old names, and inner objects those of the outer ones.
    std::ranges::stable_sort(
        changes, {}, [](const PropertyChange& each) { return IsRename(each) ? ~each.object.size() : 0; });
    std::vector<std::string> before;
    for (PropertyChange& change : changes) {
        change.value.text = Trimmed(change.value.text);
        if (!CheckChange(change)) return false;
        if (IsRename(change))
            edit.renamed.emplace_back(change.object, plat::NarrowFromUtf8(change.value.text));
        edit.AddPart(change.object, change.name, SubjectOf(change));
        before.push_back(TextOfProperty(FindObject(change.object), change.name));
    }
    if (!edit.Definitions().SetProperties(changes)) return edit.Refuse();
    if (!edit.Commit()) return false;
    const auto unknown =
        std::ranges::find_if(changes, [this](const auto& each) { return IsUnknownName(each); });
    if (unknown != changes.end()) host_.GetOutput().Line(AdviceOn(*unknown), OutputStyle::Failure);
    TellWhatIsSetAgain(changes, before);
    return true;
}

bool EditedScript::SetSelectionProperty(std::string_view name, const PropertyValue& value) {
    if (!FollowEditor()) return false;
    std::vector<PropertyChange> changes;
    for (NamePath& object : selection_.Paths())
        changes.push_back({std::move(object), std::string(name), value});
    return SetProperties(changes);
}

bool EditedScript::ResetSelectionProperties() {
    Edit edit(*this);
    const std::vector<NamePath> objects = selection_.Paths();
    if (!edit || objects.empty()) return false;
    edit.subject = SubjectOf(objects[0]);
    for (const NamePath& object : objects) edit.Definitions().RemoveAllProperties(object);
    return edit.Commit();
}

bool EditedScript::SetComment(std::span<const NamePath> objects, std::string_view comment) {
    constexpr std::string_view endsOfText("\0\x1a", 2);
    if (comment.find("/*") != comment.npos || comment.find("*/") != comment.npos ||
        comment.find_first_of(endsOfText) != comment.npos)
        return CErrorMessage::ShowMessage(BadComment), false;
    if (objects.empty()) return false;
    Edit edit(*this);
    if (!edit) return false;
    edit.subject = SubjectOf(objects[0]);
    edit.changesObjects = false;
    for (const NamePath& object : objects)
        if (!IsDefined(object) || !edit.Definitions().SetObjectComment(object, comment)) return false;
    return edit.Commit();
}

bool EditedScript::SetSelectionComment(std::string_view comment) {
    return FollowEditor() && SetComment(selection_.Paths(), comment);
}

bool EditedScript::AddEventFunction(const OzrEventEntry& event) {
    const std::string handler = plat::Utf8FromNarrow(event.handler); // a plug-in's row goes with a whole run
    Edit edit(*this);
    const OzrObject* selected = edit ? selection_.First() : nullptr;
    if (!selected) return false;
    const NamePath object = GetNamePath(*selected);
    edit.subject = SubjectOf(object, handler);
    return edit.Definitions().GenerateEventFunction(object, handler) ? edit.Commit() : edit.Refuse();
}

bool EditedScript::AddClass(const NamePath& package, std::string_view baseClass, std::string_view name) {
    Edit edit(*this);
    if (!edit || !IsDefined(package)) return false;
    edit.subject = SubjectOf(package, name);
    edit.selects = PathOfChild(package, name);
    for (const std::string_view word : {name, baseClass})
        if (Complain(edit.subject, CheckName(word, engine_->classes))) return false;
    return edit.Definitions().GenerateClassSource(package, baseClass, name) ? edit.Commit() : edit.Refuse();
}

std::string EditedScript::PrefixFor(const std::string& className, const NamingRules& rules) const {
    std::string prefix = rules.GetObjectNaming(className);
    if (prefix.empty()) prefix = Classes()->Naming().GetObjectNaming(className);
    return prefix.empty() ? className : prefix;
}

bool EditedScript::InsertNewObject(const OzrClassDescriptor& objectClass, const NamePath& container,
                                   ObjectRect rect, int count, bool withDefaultItem) {
    if (count < 1) return false;
    Edit edit(*this);
    IOzrObject* owner = edit && IsDefined(container) ? IOzrObject::Of(FindObject(container)) : nullptr;
    if (!owner) return false;
    const NamingRules rules = host_.GetScriptSettings().naming;
    const std::string prefix = PrefixFor(plat::Utf8FromNarrow(objectClass.Name()), rules);
    const std::vector<std::string> names = owner->MakeNewChildNames(prefix, rules, count);
    if (names.empty()) return CErrorMessage::ShowMessage(NoFreeName), false;
    if (!HasOwnPlace(objectClass)) rect = {};

    edit.subject = SubjectOf(container, names[0]);
    edit.selects = PathOfChild(container, names[0]);
    std::vector<std::string> written = names;
    if (withDefaultItem && objectClass.item) written.push_back(PrefixFor(objectClass.item->Name(), rules));
    for (const std::string& name : written)
        if (Complain(edit.subject, CheckName(name, engine_->classes))) return false;
    for (const std::string& name : names) {
        const NewObject added{objectClass, name, rect, withDefaultItem ? &rules : nullptr};
        if (!edit.Definitions().AddChildObject(container, added)) return edit.Refuse();
    }
    return edit.Commit();
}

bool EditedScript::DeleteSelectedObjects() {
    Edit edit(*this);
    const std::vector<NamePath> objects = selection_.Paths();
    if (!edit || objects.empty()) return false;
    edit.subject = SubjectOf(objects[0]);
    for (const NamePath& object : objects) edit.Definitions().RemoveObjectDefinition(object);
    return edit.Commit();
}

bool EditedScript::ShowObjectSource(NamePath object, std::string_view property, std::string_view handler) {
    if (!FollowEditor()) return false;
    if (const OzrObject* selected = object.empty() ? selection_.First() : nullptr)
        object = GetNamePath(*selected);
    if (object.empty() || !IsDefined(object)) return false;
    editor_->JumpTo(*engine_->definitions.FindMemberOffset(object, property, handler));
    return true;
}

// What lies in a selected object comes along in that one's definition.
std::vector<COzrClipInfo> EditedScript::GetSelectionRecords() {
    if (editor_ && !FollowEditor()) return {};
    std::vector<COzrClipInfo> records;
    NamePath outer;
    for (const NamePath& path : selection_.Paths()) {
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
    const std::vector<OzrObject*> selected = selection_.Objects();
    return selected.size() == 1 && !records.empty() &&
           std::ranges::all_of(records, [&](const COzrClipInfo& each) {
               return CanContain(*selected[0], plat::NarrowFromUtf8(each.className), each.arraySize);
           });
}

// What it reads may come later in the script: then it follows all else in its container.
bool EditedScript::Paste(std::span<const COzrClipInfo> records, int dx, int dy) {
    if (records.empty()) return false;
    Edit edit(*this);
    if (!edit) return false;
    const std::vector<OzrObject*> selected = selection_.Objects();
    if (selected.size() != 1 || selected[0]->Class().IsFunction()) return false;
    const NamePath container = GetNamePath(DeclaredObject(*selected[0]));
    const auto paste = [&](bool atEnd) {
        edit.subject = SubjectOf(container);
        std::vector<std::string> names;
        return std::ranges::all_of(records, [&](const COzrClipInfo& each) {
            return AddPasted(each, container, {dx, dy}, atEnd, edit, names);
        });
    };
    if (!paste(false)) return false;
    const Edit::Result among = edit.Try(Errors::Untold);
    if (among != Edit::Result::DoesNotRun) return among == Edit::Result::Done;
    return paste(true) && edit.Commit();
}

// Anybody may have written the record, so only its definition is believed, and only as one whole declaration.
bool EditedScript::AddPasted(const COzrClipInfo& record, const NamePath& owner, plat::POINT offset,
                             bool atEnd, Edit& edit, std::vector<std::string>& names) {
    OzrObject* container = FindObject(owner);
    OzrDocManager pasted(engine_->classes, record.definition);
    const Definition* first = pasted.FindFirstDefinition();
    if (!container || Complain(edit.subject, CheckScript(record.definition, engine_->classes))) return false;
    if (!first || first->whole.Length() != record.definition.size() || !plat::IsValidUtf8(record.definition))
        return edit.Refuse();

    std::string name(first->name);
    const auto isSame = [&](const std::string& other) {
        return NameKey(first->key).Names(plat::NarrowFromUtf8(other));
    };
    if (container->FindChild(first->key) || std::ranges::any_of(names, isSame)) {
        const std::string prefix = name.substr(0, name.find_last_not_of("0123456789") + 1);
        const auto free =
            container->DesignPart()->MakeNewChildNames(prefix, host_.GetScriptSettings().naming, 1, names);
        if (free.empty()) return CErrorMessage::ShowMessage(NoFreeName), false;
        name = free[0];
    }
    const OzrClassDescriptor* objectClass = pasted.ClassOf(*first);
    const bool hasPlace = record.display && objectClass && HasOwnPlace(*objectClass);
    names.push_back(name);
    pasted.SetDefinitionName(name);

    OzrDocManager& definitions = edit.Definitions();
    const NamePath path = PathOfChild(owner, name);
    if (!definitions.AddObjectDefinition(owner, pasted.Text(), atEnd)) return edit.Refuse();
    if (hasPlace) {
        definitions.SetProperty(path, "X", {std::to_string(int64_t(record.x) + offset.x)});
        definitions.SetProperty(path, "Y", {std::to_string(int64_t(record.y) + offset.y)});
    }
    edit.AddPart(path, {}, SubjectOf(path));
    return true;
}
