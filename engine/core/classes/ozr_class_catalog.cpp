#include "engine/core/classes/ozr_class_catalog.h"

#include "engine/core/classes/api_availability.h"

#include <map>
#include <mutex>

std::shared_ptr<const OzrClassCatalog> OzrClassCatalog::Get(Edition edition, uint16_t apiWord,
                                                            std::span<const OzrPackageEntry* const> packages,
                                                            std::span<const Override> overrides) {
    using Key = std::tuple<Edition, uint16_t, std::vector<const void*>, const void*, size_t>;
    static std::mutex lock;
    static std::map<Key, std::shared_ptr<const OzrClassCatalog>> built;
    const std::lock_guard guard(lock);
    auto& catalog =
        built[{edition, apiWord, {packages.begin(), packages.end()}, overrides.data(), overrides.size()}];
    if (!catalog) catalog = std::make_shared<OzrClassCatalog>(edition, apiWord, packages, overrides);
    return catalog;
}

OzrClassCatalog::OzrClassCatalog(Edition edition, uint16_t apiWord,
                                 std::span<const OzrPackageEntry* const> packages,
                                 std::span<const Override> overrides)
    : edition_(edition), apiWord_(apiWord) {
    for (const OzrPackageEntry* package : packages)
        for (const OzrClassEntry* row : package->classes) {
            rows_.push_back(row);
            classNames_.Add(HashName(row->name));
        }
    for (const OzrPackageEntry* package : packages) AddPackage(*package);
    for (const Override& override : overrides)
        for (const auto& each : classes_)
            if (each->Name() == override.className) each->factory = override.factory;
    for (const auto& each : classes_) Resolve(*each);
    for (const auto& each : classes_) {
        for (const OzrClassDescriptor* base = each->base; base; base = base->base) each->depth++;
        each->indexOperator = FindIndexOperator(*each);
    }
}

void OzrClassCatalog::AddPackage(const OzrPackageEntry& row) {
    const auto& package = packages_.emplace_back(std::make_unique<OzrPackageDescriptor>(row, edition_));
    for (const OzrClassEntry* each : row.classes) AddClass(*each, *package);
    for (const OzrConstantEntry& constant : row.constants) AddConstant(constant, constant.api);
    for (const OzrLiteralTypeEntry& type : row.literalTypes)
        if (type.api.Holds(apiWord_)) literalTypes_.push_back(&type);
    for (const OzrOperatorEntry& each : row.operators)
        if (each.api.Holds(apiWord_)) operators_.push_back(&each);
}

void OzrClassCatalog::AddClass(const OzrClassEntry& row, const OzrPackageDescriptor& package) {
    const auto& added =
        classes_.emplace_back(std::make_unique<OzrClassDescriptor>(LineOf(row), edition_, apiWord_));
    added->package = &package;
    added->api = AvailabilityOf(edition_, ApiEntry::Class, {}, row.name, package.api);
    added->registrationIndex = static_cast<int>(classes_.size());
    for (const OzrPropertyEntry& property : row.properties) AddValues(row, property);
    for (const OzrEventEntry& event : row.events)
        AddConstant(eventCodes_.emplace_back(OzrConstantEntry{.name = event.name, .integer = event.code}),
                    {});
}

std::vector<const OzrClassEntry*> OzrClassCatalog::LineOf(const OzrClassEntry& row) const {
    std::vector<const OzrClassEntry*> line{&row};
    while (const char* baseClass = line.back()->baseClass) {
        const NameKey name(baseClass);
        const int base = classNames_.Find(name.hash, [&](int at) { return name.Names(rows_[at]->name); });
        if (base < 0) break;
        line.push_back(rows_[base]);
    }
    return line;
}

// The values that a property may have are constants of the language.
void OzrClassCatalog::AddValues(const OzrClassEntry& row, const OzrPropertyEntry& property) {
    const std::string owner = std::string(row.name) + '.' + property.name;
    for (const OzrConstantEntry& value : property.constants)
        if (value.name && !FindConstant(value.name)) // most lists come again and again
            AddConstant(value, AvailabilityOf(edition_, ApiEntry::Value, owner, value.name, {}));
}

// The first constant of a name stays, whether it exists for the target or not. Names that begin with a digit
// only serve as default values.
void OzrClassCatalog::AddConstant(const OzrConstantEntry& row, ApiRange declared) {
    const std::string_view text = row.name;
    if (text.empty() || text[0] == '"' || (text[0] >= '0' && text[0] <= '9')) return;
    const NameKey name(text);
    if (constantNames_.Find(name.hash, [&](int at) { return name.Names(constants_[at].row->name); }) >= 0)
        return;
    constantNames_.Add(name.hash);
    const ApiRange api = AvailabilityOf(edition_, ApiEntry::Global, {}, text, declared);
    constants_.push_back({&row, name.hash, api.Holds(apiWord_)});
}

void OzrClassCatalog::Resolve(OzrClassDescriptor& each) const {
    const OzrClassEntry& row = each.Row();
    if (row.baseClass) each.base = FindAnyClass(row.baseClass);
    if (!row.itemClass) return;
    std::string_view itemClass = row.itemClass;
    if (itemClass.starts_with('+') || itemClass.starts_with('*')) itemClass.remove_prefix(1);
    each.item = FindClass(itemClass);
}

const OzrOperatorEntry* OzrClassCatalog::FindIndexOperator(const OzrClassDescriptor& each) const {
    for (const OzrClassDescriptor* owner = &each; owner; owner = owner->base)
        for (const OzrOperatorEntry* row : operators_)
            if (row->opcode == OperatorCode::Index && std::string_view(row->operand) == "[]" &&
                owner->Key().Names(row->className))
                return row;
    return nullptr;
}

const OzrClassDescriptor* OzrClassCatalog::FindClass(const NameKey& name) const {
    const int found = classNames_.Find(name.hash, [&](int at) {
        return classes_[at]->api.Holds(apiWord_) && name.Names(classes_[at]->Name(), name.hash);
    });
    return found < 0 ? nullptr : classes_[found].get();
}

const OzrClassDescriptor* OzrClassCatalog::FindAnyClass(const NameKey& name) const {
    if (const OzrClassDescriptor* known = FindClass(name)) return known;
    const int found =
        classNames_.Find(name.hash, [&](int at) { return name.Names(classes_[at]->Name(), name.hash); });
    return found < 0 ? nullptr : classes_[found].get();
}

const OzrConstantEntry* OzrClassCatalog::FindConstant(const NameKey& name) const {
    const int found = constantNames_.Find(
        name.hash, [&](int at) { return name.Names(constants_[at].row->name, constants_[at].hash); });
    return found < 0 || !constants_[found].exists ? nullptr : constants_[found].row;
}
