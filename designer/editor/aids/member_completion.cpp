#include "designer/editor/aids/member_completion.h"

#include "designer/editor/aids/expression.h"
#include "designer/editor/aids/script_lookup.h"
#include "designer/editor/styles/script_lexer.h"
#include "engine/core/classes/api_availability.h"
#include "engine/core/object/ozr_object.h"
#include "platform/base/text/codepage.h"

namespace {

// What every object has without a row of its class.
constexpr std::pair<std::string_view, ApiRange> commonProperties[] = {
    {"Class", {0x8FFF0200}}, {"ClassName", {0x300}}, {"IsArray", {0x81014100}}};

constexpr std::pair<std::string_view, Candidate::Kind> arrayMembers[] = {{"length", Candidate::Property},
                                                                         {"index", Candidate::Property},
                                                                         {"insert", Candidate::Method},
                                                                         {"truncate", Candidate::Method}};

bool IsWorthOffering(std::string_view value) {
    const bool isWebColor =
        value.size() == 7 && value[0] == '$' && value.find_first_not_of("$0369CF") == value.npos;
    return !isWebColor && value.find_first_not_of("0123456789") != value.npos;
}

// They arrange the elements of an array.
bool IsUselessLayout(const OzrClassDescriptor& owner, const OzrPropertyEntry& property) {
    constexpr std::string_view names[] = {"Layout", "LayoutMargin", "LayoutSpacing"};
    return owner.Flags().notAsElement && std::ranges::count(names, property.name) > 0;
}

class Collector {
public:
    Collector(const ScriptLookup& lookup, const SplitExpression& expression)
        : lookup_(lookup),
          version_(lookup.Classes().ApiWord()),
          prefix_(LowerAscii(expression.prefix)),
          isBareWord_(expression.objects.empty()) {
        const std::optional<LookupTarget> target = lookup.Resolve(expression.objects);
        if (isBareWord_) AddGlobals(target ? target->definition : nullptr);
        if (target && target->isClass) AddClassMembers(*target->objectClass);
        if (target && !target->isClass) AddObjectMembers(*target);
    }

    std::vector<Candidate> Result() const {
        std::vector<Candidate> candidates;
        for (const auto& entry : found_) candidates.push_back(entry.second);
        return candidates;
    }

private:
    // The first source of a name decides its kind.
    void Add(std::string_view name, Candidate::Kind kind) {
        std::string key = LowerAscii(name);
        if (!name.empty() && key.starts_with(prefix_))
            found_.try_emplace(std::move(key), std::string(name), kind);
    }
    void AddPublic(std::string_view narrow, Candidate::Kind kind) {
        if (!narrow.starts_with('_')) Add(plat::Utf8FromNarrow(narrow), kind);
    }
    void AddMethods(const MemberTable<OzrMethodEntry>& methods) {
        for (const OzrMethodEntry* method : methods.Rows()) AddPublic(method->name, Candidate::Method);
    }

    void AddGlobals(const Definition* scope) {
        for (const Definition* outer = scope ? scope->parent : nullptr; outer; outer = outer->parent)
            Add(outer->name, Candidate::Object);
        if (const OzrClassDescriptor* global = lookup_.GlobalFunctions())
            AddMethods(global->Members().methods);
        lookup_.Classes().ForEachClass(
            [this](const auto& each) { AddPublic(each.Name(), Candidate::Class); });
        if (scope) Add(scope->name, Candidate::Object);
        Add("this", Candidate::Object);
        Add("//", Candidate::Object);
        Add("$DESIGNTIME", Candidate::Constant);
        for (const OzrObject* child : ChildrenOf(lookup_.Root()))
            if (child->IsKindOfClassName("Record"))
                Add(plat::Utf8FromNarrow(child->Name()), Candidate::Object);
        if (prefix_.empty()) return;
        for (const std::string& keyword : StatementKeywords()) Add(keyword, Candidate::Keyword);
    }

    void AddClassMembers(const OzrClassDescriptor& named) {
        for (const OzrClassDescriptor* each = &named; each; each = each->base)
            for (const OzrConstantEntry* constant : each->Members().constants.Rows())
                Add(constant->name, Candidate::Constant);
        AddMethods(named.Members().staticMethods);
    }

    void AddObjectMembers(const LookupTarget& target) {
        if (target.definition) AddDefinitions(*target.definition);
        for (const OzrObject* child : ChildrenOf(target.object))
            Add(plat::Utf8FromNarrow(child->Name()), Candidate::Object);
        if (!target.objectClass) return;
        const OzrClassDescriptor& owner = *target.objectClass;
        for (const OzrPropertyEntry* property : owner.Members().properties.Rows())
            if (!IsUselessLayout(owner, *property)) AddProperty(owner, *property);
        Add("Name", Candidate::Property);
        for (const auto& [name, api] : commonProperties)
            if (api.Holds(version_)) Add(name, Candidate::Property);
        AddMethods(owner.Members().methods);
        for (const auto& [name, kind] : arrayMembers)
            if (target.isArray) Add(name, kind);
        if (isBareWord_) AddPackageConstants(owner.NativeClass());
    }

    void AddDefinitions(const Definition& parent) {
        for (const Definition* child : parent.children)
            if (child->kind == Definition::Kind::Object || child->kind == Definition::Kind::Function)
                Add(child->name, Candidate::Object);
    }

    void AddProperty(const OzrClassDescriptor& owner, const OzrPropertyEntry& property) {
        const std::string& className = owner.NativeClass().Name();
        const uint32_t firstVersion = PropertyWindowWord(className, property.name) >> 16;
        if (property.flags != 0 && (version_ == 0 || version_ >= firstVersion))
            AddPublic(property.name, Candidate::Property);
        if (!isBareWord_) return;
        const std::string path = className + '.' + property.name;
        for (const OzrConstantEntry& value : property.constants)
            if (IsWorthOffering(value.name) &&
                AvailabilityOf(Edition::Design, ApiEntry::Value, path, value.name, value.api).Holds(version_))
                Add(value.name, Candidate::Constant);
    }

    void AddPackageConstants(const OzrClassDescriptor& owner) {
        if (!owner.package || !owner.package->row) return;
        for (const OzrConstantEntry& constant : owner.package->row->constants)
            if (lookup_.Classes().Catalog().FindConstant(constant.name))
                Add(constant.name, Candidate::Constant);
    }

    const ScriptLookup& lookup_;
    uint16_t version_;
    std::string prefix_;
    bool isBareWord_;
    std::map<std::string, Candidate> found_;
};

} // namespace

std::vector<Candidate> CompleteMember(const ScriptLookup& lookup, const SplitExpression& expression) {
    return Collector(lookup, expression).Result();
}
