#include "engine/core/classes/ozr_class_descriptor.h"

#include "engine/core/classes/api_availability.h"
#include "engine/core/classes/property_ids.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

void PositionIndex::Grow() {
    std::vector<Cell> old(std::max<size_t>(8, cells_.size() * 2));
    old.swap(cells_);
    std::vector<uint32_t> keys(count_);
    for (const Cell& cell : old)
        if (cell.position >= 0) keys[cell.position] = cell.key;
    for (size_t position = 0; position < count_; position++)
        Put(keys[position], static_cast<int32_t>(position));
}

// Only whoever writes a class can mend that, and one of the two would quietly be the other.
void RefuseSharedNumber(int number, const char* name, const char* other) {
    throw std::logic_error(std::string(name) + " and " + other + " have the same number, " +
                           std::to_string(number));
}

OzrData InitialValue(OzrDataType type) {
    OzrData value;
    switch (type) {
    case OzrDataType::Null: value.SetNull(); break;
    case OzrDataType::Boolean: value.SetBoolean(true); break;
    case OzrDataType::Integer: value.SetInteger(0); break;
    case OzrDataType::Number: value.SetDouble(0); break;
    case OzrDataType::Date: value.SetDateSerial(0); break;
    case OzrDataType::String: value.SetString({}); break;
    case OzrDataType::Fixed: value.SetFixed(0); break;
    case OzrDataType::Reference: value.SetReference(nullptr); break;
    default: break;
    }
    return value;
}

namespace {

OzrData DefaultValue(const OzrPropertyEntry& property, OzrDataType valueType) {
    // The class says what its own value is when the property does not; else it is a text.
    if (property.id == 0 && property.type == OzrDataType::Undefined)
        return InitialValue(valueType == OzrDataType::Undefined ? OzrDataType::String : valueType);
    if (property.constants.empty()) return InitialValue(property.type);

    const OzrConstantEntry& first = property.constants.front();
    OzrData value;
    switch (first.type) {
    case OzrDataType::Boolean:
    case OzrDataType::Integer: value.SetInteger(first.integer); break;
    case OzrDataType::Number: value.SetDouble(first.number); break;
    case OzrDataType::Date: value.SetDateSerial(first.number); break;
    case OzrDataType::Fixed: value.SetFixed(std::llround(first.number * 10000)); break;
    case OzrDataType::String: value.SetString(first.text ? first.text : ""); break;
    default:
        if (property.type == OzrDataType::Reference) value.SetReference(nullptr);
    }
    return value;
}

class MemberFilter {
public:
    MemberFilter(const char* className, Edition edition, uint16_t apiWord)
        : className_(className), edition_(edition), apiWord_(apiWord) {}

    template <class Row>
    void Add(MemberTable<Row>& table, std::span<const Row> rows, ApiEntry kind) const {
        for (const Row& row : rows)
            if (Exists(kind, row.name, row.api)) table.Add(row);
    }

    // Names that the class has itself are not inherited.
    template <class Row>
    void AddInherited(MemberTable<Row>& table, std::span<const Row> rows, ApiEntry kind) const {
        std::vector<const Row*> inherited; // found before any is added: names may come twice
        for (const Row& row : rows)
            if (!table.Find(row.name) && Exists(kind, row.name, row.api)) inherited.push_back(&row);
        for (const Row* row : inherited) table.Add(*row);
    }

private:
    bool Exists(ApiEntry kind, const char* name, ApiRange declared) const {
        if (apiWord_ == 0) return !declared.IsOldForm();
        return AvailabilityOf(edition_, kind, className_, name, declared).Holds(apiWord_);
    }

    const char* className_;
    Edition edition_;
    uint16_t apiWord_;
};

} // namespace

OzrClassMembers::OzrClassMembers(ClassLine line, Edition edition, uint16_t apiWord) {
    const OzrClassEntry& row = *line.front();
    const MemberFilter filter(row.name, edition, apiWord);
    filter.Add(properties, row.properties, ApiEntry::Property);
    filter.Add(methods, row.methods, ApiEntry::Method);
    filter.Add(events, row.events, ApiEntry::Event);
    filter.Add(constants, row.constants, ApiEntry::Constant);
    filter.Add(staticMethods, row.staticMethods, ApiEntry::Method);
    for (size_t i = 1; i < line.size() && line[i - 1]->inheritsMethods; i++)
        filter.AddInherited(methods, line[i]->methods, ApiEntry::Method);
    for (size_t i = 1; i < line.size() && line[i - 1]->inheritsProperties; i++)
        filter.AddInherited(properties, line[i]->properties, ApiEntry::Property);
    for (const OzrPropertyEntry* property : properties.Rows())
        defaults.push_back({property, DefaultValue(*property, row.valueType)});
}

namespace {

OzrDataType PlainTypeOf(const OzrClassEntry& row, const std::vector<OzrPropertyDefault>& defaults) {
    if (!row.flags.plainValue || defaults.empty()) return OzrDataType::Undefined;
    const OzrPropertyEntry& first = *defaults.front().entry;
    const bool wantsEvents =
        std::any_of(defaults.begin(), defaults.end(), [](const OzrPropertyDefault& each) {
            return each.entry->id == PropertyId::UseChange && each.initial.ToBoolean();
        });
    const bool isPlain = first.id == PropertyId::Value && !first.range &&
                         first.flags == OzrPropertyEntry().flags && !wantsEvents;
    const bool isKnown = first.type == OzrDataType::Number || first.type == OzrDataType::String;
    return isPlain && isKnown ? first.type : OzrDataType::Undefined;
}

} // namespace

OzrClassDescriptor::OzrClassDescriptor(ClassLine line, Edition edition, uint16_t apiWord)
    : factory(line.front()->factory),
      name_(line.front()->name),
      nameHash_(HashName(name_)),
      row_(*line.front()),
      members_(std::make_shared<OzrClassMembers>(line, edition, apiWord)),
      plainType_(PlainTypeOf(row_, members_->defaults)) {}

OzrClassDescriptor::OzrClassDescriptor(std::string_view name, const OzrClassDescriptor& baseClass)
    : base(&baseClass),
      item(baseClass.item),
      factory(baseClass.factory),
      indexOperator(baseClass.indexOperator),
      depth(baseClass.depth + 1),
      origin(ClassOrigin::Script),
      name_(name),
      nameHash_(HashName(name)),
      row_(baseClass.row_),
      members_(baseClass.members_),
      plainType_(baseClass.plainType_) {
    row_.name = name_.c_str();
    row_.baseClass = baseClass.name_.c_str();
}

bool OzrClassDescriptor::IsCreatableByNew() const {
    if (origin == ClassOrigin::Script) return true;
    static const NameKey notByNew[] = {"Object", "NetObject", "Math"};
    for (const NameKey& name : notByNew)
        if (name.Names(name_, nameHash_)) return false;
    return Kind() == ClassKind::Object && factory && !name_.starts_with('_');
}

const OzrConstantEntry* OzrClassDescriptor::FindConstant(const NameKey& name) const {
    for (const OzrClassDescriptor* each = this; each; each = each->base)
        if (const OzrConstantEntry* constant = each->members_->constants.Find(name)) return constant;
    return nullptr;
}

bool OzrClassDescriptor::IsDerivedFrom(const OzrClassDescriptor& wanted) const {
    const OzrClassDescriptor* each = this;
    while (each && each != &wanted) each = each->base;
    return each != nullptr;
}

bool OzrClassDescriptor::IsDerivedFrom(const NameKey& className) const {
    const OzrClassDescriptor* each = this;
    while (each && !className.Names(each->name_, each->nameHash_)) each = each->base;
    return each != nullptr;
}

const OzrClassDescriptor& OzrClassDescriptor::NativeClass() const {
    const OzrClassDescriptor* each = this;
    while (each->origin != ClassOrigin::BuiltIn && each->base) each = each->base;
    return *each;
}

OzrPackageDescriptor::OzrPackageDescriptor(const OzrPackageEntry& package, Edition edition)
    : name(package.name),
      row(&package),
      messageName(package.messageName ? package.messageName : ""),
      messageFile(package.messageFile ? package.messageFile : ""),
      api(AvailabilityOf(edition, ApiEntry::Package, {}, package.name, package.api)) {}
