#include "engine/core/classes/ozr_class_manager.h"

#include "engine/core/classes/targets_with.h"

namespace {

// The number by which scripts ask for features, of each product line.
int ApiVersionOf(uint16_t word) {
    struct Step {
        uint16_t from;
        int version;
    };
    static constexpr Step steps[] = {{0xFFFF, 0},  {0x8220, 6},  {0x8210, 5},  {0x8000, 0},
                                     {0x4124, 19}, {0x4122, 16}, {0x4120, 15}, {0x4111, 14},
                                     {0x4110, 12}, {0x4100, 10}, {1, 0},       {0, 19}};
    if (word >= 0x8300 && word != 0xFFFF) return word - 0x82F9;
    for (const Step& step : steps)
        if (word >= step.from) return step.version;
    return 0;
}

bool HasPhone(uint16_t word, bool mobile) {
    return TargetsWith::phones.Holds(word) || (mobile && TargetsWith::phonesByChoice.Holds(word));
}

} // namespace

OzrClassManager::OzrClassManager(std::shared_ptr<const OzrClassCatalog> catalog)
    : catalog_(std::move(catalog)) {}

OzrClassManager::~OzrClassManager() {
    OzrClassManager::UnloadPackages();
}

bool OzrClassManager::AllowsByteUnits() const {
    return !TargetsWith::characters.Holds(ApiWord());
}

bool OzrClassManager::HasCharacterMode() const {
    return TargetsWith::characters.Holds(ApiWord()) ||
           (!mobile && TargetsWith::charactersButOnPhones.Holds(ApiWord()));
}

bool OzrClassManager::HasClassKeywords() const {
    return TargetsWith::classKeywords.Holds(ApiWord());
}

const OzrPackageDescriptor* OzrClassManager::FindPackage(std::string_view name) const {
    const NameKey key(name);
    const auto matches = [&](const auto& each) {
        return each->api.Holds(ApiWord()) && key.Names(each->name);
    };
    for (const auto& each : catalog_->Packages())
        if (matches(each)) return each.get();
    const std::lock_guard guard(packagesLock_);
    for (const auto& each : packages_)
        if (matches(each)) return each.get();
    return nullptr;
}

const OzrClassDescriptor* OzrClassManager::FindClass(const NameKey& name) const {
    if (const OzrClassDescriptor* builtIn = catalog_->FindClass(name)) return builtIn;
    const AddedClass* each = buckets_[name.hash % buckets_.size()].load(std::memory_order_acquire);
    for (; each; each = each->nextInBucket) {
        const OzrClassDescriptor& found = *each->descriptor;
        if (name.Names(found.Name(), found.Key().hash) && found.api.Holds(ApiWord())) return &found;
    }
    return TargetsWith::ustring.Holds(ApiWord()) && name.Names("UString") ? catalog_->FindClass("String")
                                                                          : nullptr;
}

const OzrClassDescriptor* OzrClassManager::FindClassToMake(const NameKey& name) const {
    const OzrClassDescriptor* known = FindClass(name);
    return known ? known : catalog_->FindAnyClass(name);
}

OzrData OzrClassManager::GetConstant(const NameKey& name, bool hasDebugger) const {
    if (name.text.starts_with('$')) { // these depend on more than the tables
        if (name.Names("$DEBUGTIME")) return OzrData::OfInteger(hasDebugger);
        if (name.Names("$DESIGNTIME")) return OzrData::OfInteger(GetEdition() == Edition::Design);
        if (name.Names("$APIVERSION")) return OzrData::OfInteger(ApiVersionOf(ApiWord()));
        if (name.Names("$MOBILE")) return OzrData::OfInteger(HasPhone(ApiWord(), mobile));
    }
    const OzrConstantEntry* row = catalog_->FindConstant(name);
    return row ? MakeConstantValue(*row) : OzrData();
}

OzrData OzrClassManager::MakeConstantValue(const OzrConstantEntry& row) {
    OzrData value;
    if (row.type == OzrDataType::Integer)
        value.SetInteger(row.integer);
    else if (row.type == OzrDataType::Number)
        value.SetDouble(row.number);
    else
        value.SetString(row.text ? row.text : "");
    return value;
}

const OzrLiteralTypeEntry* OzrClassManager::FindLiteralType(std::string_view tag) const {
    const NameKey key(tag);
    for (const OzrLiteralTypeEntry* each : catalog_->LiteralTypes())
        if (key.Names(each->tag)) return each;
    return nullptr;
}

const OzrOperatorEntry* OzrClassManager::FindOperator(int opcode, std::string_view className,
                                                      std::string_view operand) const {
    const NameKey operandKey(operand);
    const auto find = [&](const NameKey& owner) -> const OzrOperatorEntry* {
        for (const OzrOperatorEntry* each : catalog_->Operators())
            if (each->opcode == opcode && owner.Names(each->className) && operandKey.Names(each->operand))
                return each;
        return nullptr;
    };
    if (className == "[]") return find(className);
    for (const OzrClassDescriptor* each = FindClass(className); each; each = each->base)
        if (const OzrOperatorEntry* found = find(each->Key())) return found;
    return nullptr;
}

void OzrClassManager::ForEachOperator(int opcode,
                                      const std::function<bool(const OzrOperatorEntry&)>& visit) const {
    for (const OzrOperatorEntry* each : catalog_->Operators())
        if (each->opcode == opcode && visit(*each)) return;
}

std::vector<const OzrClassDescriptor*> OzrClassManager::AllClasses() const {
    std::vector<const OzrClassDescriptor*> classes, added;
    for (const auto& each : catalog_->Classes()) classes.push_back(each.get());
    for (const AddedClass* each = lastAdded_.load(std::memory_order_acquire); each; each = each->previous)
        added.push_back(each->descriptor.get());
    classes.insert(classes.end(), added.rbegin(), added.rend());
    return classes;
}

void OzrClassManager::ForEachClass(const std::function<void(const OzrClassDescriptor&)>& visit) const {
    for (const OzrClassDescriptor* each : AllClasses())
        if (each->api.Holds(ApiWord())) visit(*each);
}

void OzrClassManager::ForEachPackage(const std::function<void(const OzrPackageDescriptor&)>& visit) const {
    for (const auto& each : catalog_->Packages()) visit(*each);
    const std::lock_guard guard(packagesLock_);
    for (const auto& each : packages_) visit(*each);
}

OzrPackageDescriptor& OzrClassManager::RegisterPackage(std::unique_ptr<OzrPackageDescriptor> package) {
    const std::lock_guard guard(packagesLock_);
    return *packages_.emplace_back(std::move(package));
}

OzrClassDescriptor& OzrClassManager::RegisterClass(const OzrPackageDescriptor& package,
                                                   std::unique_ptr<OzrClassDescriptor> added) {
    const char* baseClass = added->Row().baseClass;
    if (const OzrClassDescriptor* base = added->base || !baseClass ? nullptr : FindClass(baseClass)) {
        added->base = base; // a plug-in's classes name theirs
        added->depth = base->depth + 1;
        added->indexOperator = base->indexOperator;
    }
    const std::lock_guard guard(packagesLock_);
    AddedClass* last = lastAdded_.load(std::memory_order_relaxed);
    added->package = &package;
    added->api = package.api;
    added->registrationIndex =
        1 + (last ? last->descriptor->registrationIndex : static_cast<int>(catalog_->Classes().size()));
    auto& bucket = buckets_[added->Key().hash % buckets_.size()];
    auto* entry = new AddedClass{std::move(added), bucket.load(std::memory_order_relaxed), last};
    bucket.store(entry, std::memory_order_release);
    lastAdded_.store(entry, std::memory_order_release);
    shape_.store(NewShape(), std::memory_order_relaxed);
    return *entry->descriptor;
}

// Derived classes go before their bases, classes before the libraries that made them.
void OzrClassManager::UnloadPackages() {
    const std::lock_guard guard(packagesLock_);
    shape_.store(NewShape(), std::memory_order_relaxed);
    for (auto& bucket : buckets_) bucket.store(nullptr, std::memory_order_relaxed);
    AddedClass* each = lastAdded_.exchange(nullptr, std::memory_order_relaxed);
    while (each) delete std::exchange(each, each->previous);
    packages_.clear();
}

void OzrClassManager::DumpClassMap(std::FILE* file) const {
    std::fputs("-- class map --\n", file);
    for (const OzrClassDescriptor* each : AllClasses()) {
        std::fprintf(file, "%3.3d:\t%s", each->registrationIndex, each->Name().c_str());
        for (const OzrClassDescriptor* base = each->base; base; base = base->base)
            std::fprintf(file, "\t->%s", base->Name().c_str());
        std::fputc('\n', file);
    }
    std::fputc('\n', file);
}
