// The definition files against the design catalogue, through the look-ups that the editor uses.
#include "designer/script/classes/ozr_class_manager_p.h"
#include "designer/script/classes/ozr_lang_context_d.h"
#include "designer/script/objects/design_classes.h"
#include "engine/core/classes/ozr_class_catalog.h"

#include <gtest/gtest.h>

namespace {

// A row that takes arguments without naming them shows dots.
std::string PrototypeOf(const OzrMethodEntry& method) {
    const bool isUnnamed = !*method.arguments && method.maxArguments != 0;
    return std::string(method.name) + '(' + (isUnnamed ? "..." : method.arguments) + ")\n";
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

INSTANTIATE_TEST_SUITE_P(Languages, Definitions,
                         testing::Values(int{LanguageId::English}, int{LanguageId::Japanese}));

} // namespace
