#include "designer/script/classes/class_facts.h"

#include "designer/base/texts/texts.h"
#include "designer/script/classes/ozr_class_manager_d.h"
#include "designer/script/objects/design_classes.h"
#include "engine/flexview/script/flex_package.h"

#include <algorithm>

namespace {

constexpr const char* globals = "_sys_GLOBAL";

QString TypeName(OzrDataType type) {
    switch (type) {
    case OzrDataType::Boolean: return "Boolean";
    case OzrDataType::Integer: return "Integer";
    case OzrDataType::Number: return "Number";
    case OzrDataType::Date: return "Date";
    case OzrDataType::String: return "String";
    case OzrDataType::Fixed: return "Fixed";
    case OzrDataType::Reference: return "Object";
    default: return {};
    }
}

// The rows spell the plain types in several ways.
QString ResultOf(const OzrMethodEntry& method) {
    QString type = method.returnType;
    if (!method.hasResult || type == "void") return {};
    if (type == "Reference") return "Object";
    if (!type.startsWith("xml") && !type.startsWith("http")) type[0] = type[0].toUpper();
    return type;
}

QString HeadOf(const OzrMethodEntry& method) {
    QStringList needed = QString(method.arguments).split(", ", Qt::SkipEmptyParts);
    const bool isEndless = method.maxArguments < 0;
    if (isEndless && !needed.endsWith("...")) needed << "...";
    if (needed.isEmpty() && method.maxArguments > 0) needed << "...";
    QStringList optional;
    if (!needed.endsWith("...")) optional = needed.mid(method.minArguments);
    needed.resize(needed.size() - optional.size());
    QString arguments = needed.join(", ");
    if (!optional.isEmpty()) arguments += (needed.isEmpty() ? "[" : " [, ") + optional.join(", ") + ']';
    return QString("%1(%2)").arg(method.name, arguments);
}

// The first constant is the first value. Of a truth value the other one goes without saying, like numbers,
// which are mere proposals. Colours and keys are many.
QString ChoicesOf(const OzrPropertyEntry& property) {
    constexpr int longest = 16, shownOfLong = 3;
    QStringList choices;
    for (const OzrConstantEntry& each : property.constants)
        if (each.name && (choices.isEmpty() || *each.name == '$')) choices << each.name;
    choices.removeDuplicates();
    if (property.type == OzrDataType::Boolean) choices.resize(std::min<qsizetype>(choices.size(), 1));
    if (choices.size() > longest) choices = choices.mid(0, shownOfLong) << "...";
    return choices.join(", ");
}

// Named values, truth values and the width of a machine word need no range.
bool HasUsefulRange(const OzrPropertyEntry& property) {
    return property.range && property.type != OzrDataType::Boolean && property.constants.size() < 2 &&
           property.range->low > std::numeric_limits<int16_t>::min();
}

QString TypeOf(const OzrPropertyEntry& property) {
    QString type = TypeName(property.type);
    if (HasUsefulRange(property)) type += ' ' + Tr("script.range", property.range->low, property.range->high);
    const QString choices = ChoicesOf(property);
    if (!choices.isEmpty()) type += (type.isEmpty() ? "" : ": ") + choices;
    const char* limit = property.flags & PropertyFlag::Writable      ? nullptr
                        : property.flags & PropertyFlag::Initialised ? "script.declaredOnly"
                                                                     : "script.readOnly";
    if (limit) type += (type.isEmpty() ? "" : "; ") + Tr(limit);
    return type.trimmed();
}

class FactsReader {
public:
    std::map<QString, ClassFacts> Read() {
        for (const auto& each : all_->Classes()) AddClass(*each);
        for (const auto& each : all_->Classes()) AddToBases(*each);
        for (const auto& each : all_->Classes()) AddConstants(*each);
        for (const auto& package : all_->Packages()) AddGlobals(package->row->constants);
        for (auto& [name, facts] : facts_)
            if (facts.isLater)
                for (auto& member : facts.members) member.second.isLater = false; // the class says it
        return std::move(facts_);
    }

private:
    void AddClass(const OzrClassDescriptor& each) {
        const OzrClassDescriptor* known = browser_->FindClass(each.Key());
        ClassFacts& facts = facts_[each.Name().c_str()];
        facts.isLater = !known;
        if (each.base) facts.base = each.base->Name().c_str();
        const auto add = [&](const QString& kind, auto table, auto describe) {
            for (const auto* row : (each.Members().*table).Rows()) {
                MemberFacts member = describe(*row);
                member.isLater = !known || !(known->Members().*table).Find(row->name);
                facts.members.emplace(kind + row->name + OverloadMark(*row), std::move(member));
            }
        };
        const auto method = [](const OzrMethodEntry& row) { return MemberFacts{HeadOf(row), ResultOf(row)}; };
        const auto staticMethod = [&](const OzrMethodEntry& row) { // is called on the class
            return MemberFacts{QString("%1.%2").arg(each.Name().c_str(), HeadOf(row)), ResultOf(row)};
        };
        add("property ", &OzrClassMembers::properties,
            [](const OzrPropertyEntry& row) { return MemberFacts{row.name, TypeOf(row)}; });
        add("method ", &OzrClassMembers::methods, method);
        add("method ", &OzrClassMembers::staticMethods, staticMethod);
        add("event ", &OzrClassMembers::events,
            [](const OzrEventEntry& row) { return MemberFacts{.head = row.name}; });
    }

    // A base without objects of its own describes what the classes below it have. It is there when one of
    // them has it.
    void AddToBases(const OzrClassDescriptor& each) {
        const std::map<QString, MemberFacts>& members = facts_[each.Name().c_str()].members;
        for (const OzrClassDescriptor* base = each.base; base; base = base->base) {
            const bool hasObjects = base->IsCreatableByNew() || (base->IsDisplay() && base->factory);
            for (const auto& [name, member] : members) {
                const auto [same, isNew] = facts_[base->Name().c_str()].members.emplace(name, member);
                if (!isNew && !member.isLater && !hasObjects) same->second.isLater = false;
            }
        }
    }

    void AddConstants(const OzrClassDescriptor& each) {
        const OzrClassDescriptor* known = browser_->FindClass(each.Key());
        for (const OzrConstantEntry* row : each.Members().constants.Rows())
            facts_[each.Name().c_str()].members.try_emplace(
                QString("constant ") + row->name,
                MemberFacts{.head = row->name, .isLater = !known || !known->FindConstant(row->name)});
        for (const OzrPropertyEntry* row : each.Members().properties.Rows()) AddGlobals(row->constants);
    }

    void AddGlobals(std::span<const OzrConstantEntry> rows) {
        for (const OzrConstantEntry& row : rows)
            if (row.name && all_->FindConstant(row.name))
                facts_[globals].members.try_emplace(
                    QString("constant ") + row.name,
                    MemberFacts{.head = row.name, .isLater = !browser_->FindConstant(row.name)});
    }

    static QString OverloadMark(const OzrMethodEntry& row) { return row.isOverload ? " overload" : ""; }
    template <class Row>
    static QString OverloadMark(const Row&) {
        return {};
    }

    const std::shared_ptr<const OzrClassCatalog> all_ =
        OzrClassCatalog::Get(Edition::Design, 0, DesignPackages(), DesignFactories());
    const std::shared_ptr<const OzrClassCatalog> browser_ =
        OzrClassCatalog::Get(Edition::Run, RuntimeTarget().apiWord, VisiblePackages());
    std::map<QString, ClassFacts> facts_;
};

} // namespace

std::map<QString, ClassFacts> ReadClassFacts() {
    return FactsReader().Read();
}
