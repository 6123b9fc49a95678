// The definition files against the design catalogue, through the look-ups that the editor uses.
#include "designer/base/texts/texts.h"
#include "designer/script/classes/class_facts.h"
#include "designer/script/classes/ozr_class_manager_p.h"
#include "designer/script/classes/ozr_lang_context_d.h"
#include "designer/script/objects/design_classes.h"
#include "engine/core/classes/ozr_class_catalog.h"
#include "xml/dom/xml_element.h"

#include <gtest/gtest.h>
#include <set>

namespace {

// A row that takes arguments without naming them shows dots.
std::string PrototypeOf(const OzrMethodEntry& method) {
    const bool isUnnamed = !*method.arguments && method.maxArguments != 0;
    return std::string(method.name) + '(' + (isUnnamed ? "..." : method.arguments) + ")\n";
}

using Lines = std::multimap<std::string, std::string>;

template <class Visit>
void ForEachElement(const xmlNode* parent, std::string_view kind, Visit visit) {
    for (const xmlNode* each = parent ? parent->firstChild() : nullptr; each; each = each->nextSibling())
        if (each->IsElement() && each->NodeName() == kind) visit(static_cast<const xmlElement&>(*each));
}

const xmlNode* DescriptionOf(const OzrLangContextD& language, const OzrClassDescriptor& owner) {
    return language.DescriptionsOf(owner.package->name).FindClass(owner.Name());
}

// What scripts write is the same in every language: how an object is made, and the members of events.
Lines CodeOf(const OzrLangContextD& language, const OzrClassDescriptor& owner) {
    Lines lines;
    const xmlNode* described = DescriptionOf(language, owner);
    ForEachElement(described, "constructor", [&](const auto& each) { lines.emplace("new", each.GetText()); });
    ForEachElement(described, "event", [&](const xmlElement& event) {
        ForEachElement(&event, "members",
                       [&](const auto& each) { lines.emplace(event.GetAttribute("name"), each.GetText()); });
    });
    return lines;
}

class Definitions : public testing::TestWithParam<int> {
protected:
    // A missing Japanese file is replaced by the English one, so a text alone proves nothing.
    static bool IsHelpLine(std::string_view text) {
        const bool isAscii = std::ranges::all_of(text, [](unsigned char each) { return each < 0x80; });
        return !text.empty() && text.find('\n') == text.npos &&
               isAscii == (GetParam() == LanguageId::English);
    }

    static void CheckMethod(const OzrClassManagerP& model, const OzrClassDescriptor& owner,
                            const OzrMethodEntry& method) {
        const std::string text = model.DescriptionOf(owner, method), prototype = PrototypeOf(method);
        EXPECT_TRUE(text.starts_with(prototype) && IsHelpLine(text.substr(prototype.size())))
            << owner.Name() << '.' << prototype << "has: " << text;
    }

    void CheckClass(const OzrClassManagerP& model, const OzrClassDescriptor& each) const {
        const OzrClassMembers& members = each.Members();
        EXPECT_TRUE(IsHelpLine(model.DescriptionOf(*each.package)) &&
                    !language.DescriptionsOf(each.package->name).OfPackage().empty())
            << each.package->name;
        EXPECT_TRUE(IsHelpLine(model.InfoOf(each).description)) << each.Name();
        for (const OzrPropertyEntry* row : members.properties.Rows())
            EXPECT_TRUE(IsHelpLine(model.DescriptionOf(each, *row))) << each.Name() << '.' << row->name;
        for (const OzrEventEntry* row : members.events.Rows())
            EXPECT_TRUE(IsHelpLine(model.DescriptionOf(each, *row))) << each.Name() << '.' << row->handler;
        for (const auto* table : {&members.methods, &members.staticMethods})
            for (const OzrMethodEntry* row : table->Rows()) CheckMethod(model, each, *row);
        std::set<std::string> constants;
        ForEachElement(DescriptionOf(language, each), "constant",
                       [&](const xmlElement& constant) { constants.insert(constant.GetAttribute("name")); });
        for (const OzrConstantEntry* row : members.constants.Rows())
            EXPECT_TRUE(constants.contains(row->name)) << each.Name() << '.' << row->name;
    }

    const OzrLangContextD& language = OzrLangContextD::Of(GetParam());
};

// Without a target everything exists, but for the old forms of members, which the first version has.
TEST_P(Definitions, DescribeEveryPackageClassAndMember) {
    for (const uint16_t target : {0, 0x200}) {
        SCOPED_TRACE(target);
        const ClassModel model = OzrClassManagerP::BuiltIn({target}, language);
        ASSERT_FALSE(model->Catalog().Classes().empty());
        for (const auto& each : model->Catalog().Classes()) CheckClass(*model, *each);
        for (const auto* each : {&PackageObjectClass(), &ClassObjectClass()}) CheckClass(*model, *each);
    }
}

TEST(Definition, ShowsTheSameCodeInBothLanguages) {
    const auto &english = OzrLangContextD::Of(LanguageId::English),
               &japanese = OzrLangContextD::Of(LanguageId::Japanese);
    const ClassModel model = OzrClassManagerP::BuiltIn({0}, english);
    size_t count = 0;
    for (const auto& each : model->Catalog().Classes()) {
        const Lines code = CodeOf(english, *each);
        EXPECT_EQ(code, CodeOf(japanese, *each)) << each->Name();
        EXPECT_TRUE(!code.contains("new") || each->IsCreatableByNew()) << each->Name();
        count += code.size();
    }
    EXPECT_GT(count, 50U);
}

TEST(ClassFacts, TellWhatTheRowsKnow) {
    SetTextLanguage(LanguageId::English);
    const std::map<QString, ClassFacts> facts = ReadClassFacts();
    const struct {
        const char *owner, *member, *head, *type;
        bool isLater;
    } cases[] = {
        {"_sys_GLOBAL", "method Find", "Find(text, search, start [, byteUnits])", "Integer", false},
        {"_sys_GLOBAL", "method StrF", "StrF(format, value1, value2, ...)", "String", true},
        {"_sys_GLOBAL", "constant $YESNO", "$YESNO", "", false},
        {"Object", "method FindChild", "FindChild(name)", "Object", true},
        {"xmlNode", "property attributes", "attributes", "Object; read only", true},
        {"xmlNode", "property childNodes", "childNodes", "Object; read only", false},
        {"Label", "property HorizontalAlign", "HorizontalAlign", "Integer: $STD, $LEFT, $CENTER, $RIGHT",
         false},
        {"TextBox", "property MaxLength", "MaxLength", "Integer 0 to 3000; only when declared", false},
        {"ListBox", "property FgColor", "FgColor", "Integer: $STD, $BLACK, $WHITE, ...", true},
    };
    for (const auto& [owner, name, head, type, isLater] : cases) {
        const MemberFacts& member = facts.at(owner).members.at(name);
        EXPECT_EQ(member.head.toStdString(), head);
        EXPECT_EQ(member.type.toStdString(), type) << name;
        EXPECT_EQ(member.isLater, isLater) << name;
    }
    EXPECT_TRUE(facts.at("Fixed").isLater && !facts.at("Date").isLater);
    EXPECT_EQ(facts.at("ImageButton").base.toStdString(), "Button");
}

INSTANTIATE_TEST_SUITE_P(Languages, Definitions,
                         testing::Values(int{LanguageId::English}, int{LanguageId::Japanese}));

} // namespace
