// What the model says of classes and members.
#include "designer/script/classes/ozr_class_manager_p.h"

#include "designer/base/texts/icons.h"
#include "engine/text/ignore_case.h"
#include "platform/base/text/codepage.h"

#include <set>
#include <unordered_set>

namespace {

using Member = PackageDescriptions::Member;

constexpr const char* commonProperties[] = {"Name", "Class", "ClassName", "length", "index"};
constexpr const char* commonMethods[] = {"insert", "truncate"};

// A class without a picture of its own has that of its base.
std::string IconNameOf(const OzrClassDescriptor& described) {
    for (const OzrClassDescriptor* each = &described; each; each = each->base) {
        if (each->origin == ClassOrigin::Plugin) return "class-plugin";
        const std::string own = "class-" + LowerCase(each->Name());
        if (each->origin == ClassOrigin::BuiltIn && HasIcon(own)) return own;
    }
    return "class-object";
}

void AddWord(std::string& list, std::string_view narrow) {
    if (!list.empty()) list += ' ';
    list += plat::Utf8FromNarrow(LowerCase(std::string(narrow)));
}

template <class Row>
void AddWords(std::string& list, const MemberTable<Row>& table) {
    for (const Row* row : table.Rows()) AddWord(list, row->name);
}

bool HasNode(const OzrClassDescriptor& each) {
    return !each.IsFunction() && !(each.origin == ClassOrigin::BuiltIn && each.Name().starts_with('_'));
}

} // namespace

ClassModel OzrClassManagerP::BuiltIn(RuntimeTarget target, const OzrLangContextD& language) {
    auto model = std::make_shared<OzrClassManagerP>(target, language);
    model->BuildKeywordLists();
    return model;
}

OzrClassManagerP::OzrClassManagerP(RuntimeTarget target, const OzrLangContextD& language)
    : OzrClassManagerD(target), language_(language) {}

const PackageDescriptions* OzrClassManagerP::DescriptionsOf(const OzrPackageDescriptor& package) const {
    if (package.IsBuiltIn()) return &language_.DescriptionsOf(package.name);
    const auto found = descriptions_.find(package.name);
    return found == descriptions_.end() ? nullptr : &found->second;
}

std::string OzrClassManagerP::DescriptionOf(const OzrPackageDescriptor& package) const {
    const PackageDescriptions* texts = DescriptionsOf(package);
    const std::string text = texts ? texts->OfPackage() : "";
    return plat::Utf8FromNarrow(text.empty() ? package.name : text);
}

ClassInfo OzrClassManagerP::InfoOf(const OzrClassDescriptor& described) const {
    if (const auto added = infos_.find(described.Name()); added != infos_.end()) return added->second;
    const OzrClassDescriptor& native = described.NativeClass();
    ClassInfo info;
    info.iconName = IconNameOf(described);
    info.isShown = described.factory && !described.Name().starts_with('_');
    if (&native != &described)
        info.description = described.Name() + " extends " + described.base->Name();
    else if (described.package)
        info.description = DescriptionsOf(*described.package)->OfClass(described.Name());
    info.description = plat::Utf8FromNarrow(info.description);
    return info;
}

std::string OzrClassManagerP::Describe(const OzrClassDescriptor& owner, Member kind, std::string_view name,
                                       bool isOverload) const {
    for (const OzrClassDescriptor* each = &owner; each; each = each->base) {
        const PackageDescriptions* texts = each->package ? DescriptionsOf(*each->package) : nullptr;
        const std::string text = texts ? texts->OfMember(each->Name(), kind, name, isOverload) : "";
        if (!text.empty()) return plat::Utf8FromNarrow(text);
    }
    return {};
}

std::string OzrClassManagerP::DescriptionOf(const OzrClassDescriptor& owner,
                                            const OzrPropertyEntry& property) const {
    return Describe(owner, Member::Property, property.name);
}

std::string OzrClassManagerP::DescriptionOf(const OzrClassDescriptor& owner,
                                            const OzrMethodEntry& method) const {
    return Describe(owner, Member::Method, method.name, method.isOverload);
}

std::string OzrClassManagerP::DescriptionOf(const OzrClassDescriptor& owner,
                                            const OzrEventEntry& event) const {
    return Describe(owner, Member::Event, event.name);
}

const OzrClassDescriptor& OzrClassManagerP::DescribedAt(const OzrClassDescriptor& owner,
                                                        std::string_view member) const {
    for (const OzrClassDescriptor* each = &owner; each; each = each->base) {
        const PackageDescriptions* texts = each->package ? DescriptionsOf(*each->package) : nullptr;
        for (const Member kind : {Member::Property, Member::Event})
            if (texts && !texts->OfMember(each->Name(), kind, member).empty()) return *each;
    }
    return owner;
}

std::string OzrClassManagerP::DescriptionOfCommon(std::string_view member) const {
    const PackageDescriptions& texts = language_.DescriptionsOf("System");
    for (const char* name : commonProperties)
        if (EqualsIgnoreCase(name, member))
            return plat::Utf8FromNarrow(texts.OfMember("builtin", Member::Property, name));
    for (const char* name : commonMethods)
        if (EqualsIgnoreCase(name, member))
            return plat::Utf8FromNarrow(texts.OfMember("builtin", Member::Method, name));
    return {};
}

void OzrClassManagerP::AddTips(const OzrClassDescriptor& owner, const NameKey& word,
                               std::vector<std::string>& tips) const {
    if (const OzrPropertyEntry* property = owner.FindProperty(word))
        tips.push_back(DescriptionOf(owner, *property));
    for (const auto* table : {&owner.Members().methods, &owner.Members().staticMethods})
        if (table->Find(word))
            for (const OzrMethodEntry* method : table->Rows()) // a name may have two forms
                if (word.Names(method->name)) tips.push_back(DescriptionOf(owner, *method));
}

std::string OzrClassManagerP::GetWordTip(std::string_view word) const {
    const std::string narrow = plat::NarrowFromUtf8(word);
    const NameKey key(narrow);
    const OzrClassDescriptor* named = FindClass(key);
    std::vector<std::string> tips;
    ForEachClass([&](const OzrClassDescriptor& each) {
        if (&each == named) tips.push_back(InfoOf(each).description);
        AddTips(each, key, tips);
    });
    if (const OzrConstantEntry* constant = Catalog().FindConstant(key))
        tips.push_back(plat::Utf8FromNarrow(std::string(constant->name) + '=' + GetConstant(key).GetText()));
    tips.push_back(DescriptionOfCommon(word));

    std::string text;
    std::set<std::string_view> listed;
    for (const std::string& tip : tips)
        if (!tip.empty() && listed.insert(tip).second)
            text += (text.empty() ? "" : "\n") + std::to_string(listed.size()) + ": " + tip;
    return text;
}

void OzrClassManagerP::BuildKeywordLists() {
    keywords_ = {};
    ForEachClass([this](const OzrClassDescriptor& each) {
        AddWord(keywords_.classes, each.Name());
        AddWords(keywords_.properties, each.Members().properties);
        AddWords(keywords_.events, each.Members().events);
        AddWords(keywords_.methods, each.Members().methods);
        AddWords(keywords_.methods, each.Members().staticMethods);
    });
    if (FindClass("UString")) AddWord(keywords_.classes, "UString");
    for (const OzrConstantEntry* constant : GlobalConstants()) AddWord(keywords_.constants, constant->name);
    BuildClassTree();
}

// The catalogue says which of the candidates stands for its name, and whether it exists for the target.
std::vector<const OzrConstantEntry*> OzrClassManagerP::GlobalConstants() const {
    std::vector<const OzrConstantEntry*> constants;
    std::unordered_set<const OzrConstantEntry*> listed;
    const auto add = [&](const auto& rows) {
        for (const auto& row : rows)
            if (const OzrConstantEntry* found = row.name ? Catalog().FindConstant(row.name) : nullptr)
                if (listed.insert(found).second) constants.push_back(found);
    };
    for (const auto& package : Catalog().Packages()) add(package->row->constants);
    for (const auto& each : Catalog().Classes())
        for (const OzrPropertyEntry& property : each->Row().properties) add(property.constants);
    for (const auto& each : Catalog().Classes()) add(each->Row().events);
    return constants;
}

void OzrClassManagerP::BuildClassTree() {
    std::multimap<const OzrClassDescriptor*, const OzrClassDescriptor*> below;
    ForEachClass([&](const OzrClassDescriptor& each) {
        const OzrClassDescriptor* above = each.base;
        while (above && !(HasNode(*above) && above->api.Holds(ApiWord()))) above = above->base;
        if (HasNode(each)) below.emplace(above, &each);
    });
    tree_.clear();
    const std::function<void(const OzrClassDescriptor*, int)> addBelow = [&](auto* above, int level) {
        for (auto [each, end] = below.equal_range(above); each != end; ++each) {
            const OzrClassDescriptor& added = *each->second;
            ClassInfo info = InfoOf(added);
            tree_.push_back({level, plat::Utf8FromNarrow(added.Name()), std::move(info.description),
                             std::move(info.iconName), &added});
            addBelow(&added, level + 1);
        }
    };
    addBelow(nullptr, 1);
}

std::vector<CLSDATA> OzrClassManagerP::CollectClassData(const OzrClassDescriptor& top) const {
    const auto first = std::ranges::find(tree_, FindClass(top.Key()), &CLSDATA::descriptor);
    if (first == tree_.end()) return {};
    const auto last =
        std::find_if(first + 1, tree_.end(), [&](const CLSDATA& row) { return row.level <= first->level; });
    std::vector<CLSDATA> rows(first, last);
    for (CLSDATA& row : rows) row.level -= first->level - 1;
    return rows;
}
