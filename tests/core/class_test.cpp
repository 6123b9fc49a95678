#include "engine/core/classes/api_availability.h"
#include "tests/core/test_context.h"

#include <gtest/gtest.h>

namespace {

TEST(ClassManager, FindsClassesAndTheirMembersIgnoringCase) {
    TestContext context;
    const OzrClassManager& classes = context.Classes();
    const OzrClassDescriptor* number = classes.FindClass("NUMBER");
    ASSERT_TRUE(number);
    EXPECT_EQ(number->base, classes.FindClass("Object"));
    EXPECT_EQ(number->depth, 1);
    EXPECT_EQ(classes.FindClass("UString"), classes.FindClass("String"));
    EXPECT_EQ(classes.FindClass("Nothing"), nullptr);
    EXPECT_EQ(classes.FindClass("List")->item, classes.FindClass("Item"));

    EXPECT_EQ(number->FindProperty("format")->id, 50);
    EXPECT_EQ(number->FindPropertyByIndex(24)->name, std::string("UseChange"));
    EXPECT_EQ(number->FindMethod("findchild")->id, MethodId::FindChild); // inherited
    EXPECT_EQ(number->FindConstant("find_ancestor")->number, 1);
    // An own method hides the inherited one of its name; both forms of an overload stay.
    const OzrClassDescriptor* form = classes.FindClass("Form");
    EXPECT_EQ(form->FindMethod("Delete")->id, 500);
    EXPECT_EQ(form->Members().methods.Rows().size(), 3u + 8u);
    EXPECT_EQ(form->FindEventByCode(22), form->FindEvent("clicked"));

    EXPECT_TRUE(number->IsCreatableByNew());
    EXPECT_FALSE(classes.FindClass("Object")->IsCreatableByNew());
    EXPECT_FALSE(form->IsCreatableByNew());
}

TEST(ClassManager, KnowsTheConstantsOfTheLanguage) {
    const auto integer = [](uint16_t word, const char* name, Edition edition = Edition::Run) {
        return TestContext(edition, word).Classes().GetConstant(name).Integer();
    };
    EXPECT_EQ(integer(0, "$true"), 1);
    EXPECT_EQ(integer(0, "$ON"), 1);      // of a property
    EXPECT_EQ(integer(0, "clicked"), 22); // an event
    EXPECT_EQ(integer(0, "$DESIGNTIME"), 0);
    EXPECT_EQ(integer(0, "$DESIGNTIME", Edition::Design), 1);
    EXPECT_TRUE(TestContext().Classes().GetConstant("0").IsUndefined());

    const std::pair<uint16_t, int> versions[] = {{0, 19},      {0x0452, 0},  {0x4110, 12}, {0x4111, 14},
                                                 {0x4122, 16}, {0x4124, 19}, {0x8210, 5},  {0x82FF, 6},
                                                 {0x8301, 8},  {0x830C, 19}, {0xFFFF, 0}};
    for (const auto& [word, version] : versions) EXPECT_EQ(integer(word, "$APIVERSION"), version) << word;
}

TEST(ClassManager, RulesThatReadTheApiWord) {
    struct Case {
        uint16_t word;
        bool byteUnits, characters, charactersOfPhones, keywords;
    };
    const Case cases[] = {{0, false, true, true, true},       {0x0452, true, false, false, false},
                          {0x4100, true, true, false, true},  {0x80FF, true, true, false, false},
                          {0x8100, false, true, true, true},  {0x8301, false, true, true, true},
                          {0xFFFF, true, false, false, false}};
    for (const Case& each : cases) {
        TestContext context(Edition::Run, each.word);
        OzrClassManager& classes = context.Classes();
        EXPECT_EQ(classes.AllowsByteUnits(), each.byteUnits) << each.word;
        EXPECT_EQ(classes.HasCharacterMode(), each.characters) << each.word;
        EXPECT_EQ(classes.HasClassKeywords(), each.keywords) << each.word;
        classes.mobile = true;
        EXPECT_EQ(classes.HasCharacterMode(), each.charactersOfPhones) << each.word;
    }
}

TEST(ClassManager, TakesClassesOfScriptsAndLetsThemGo) {
    TestContext context;
    OzrClassManager& classes = context.Classes();
    const OzrClassDescriptor& record = *classes.FindClass("Record");
    auto package = std::make_unique<OzrPackageDescriptor>();
    package->name = "Shapes";
    const OzrPackageDescriptor& shapes = classes.RegisterPackage(std::move(package));
    const auto& square =
        classes.RegisterClass(shapes, std::make_unique<OzrClassDescriptor>("Square", record));
    const auto& cube = classes.RegisterClass(shapes, std::make_unique<OzrClassDescriptor>("Cube", square));
    EXPECT_EQ(classes.FindClass("cube"), &cube);
    EXPECT_TRUE(cube.IsDerivedFrom(record));
    EXPECT_TRUE(cube.IsDerivedFrom("SQUARE"));
    EXPECT_EQ(&cube.NativeClass(), &record);
    EXPECT_EQ(cube.depth, record.depth + 2);
    EXPECT_EQ(cube.FindProperty("value"), record.FindProperty("value"));
    EXPECT_EQ(context.Make("Cube")->Class().Name(), "Cube");
    context.Objects().CollectGarbage(0, true);
    classes.UnloadPackages();
    EXPECT_EQ(classes.FindClass("Cube"), nullptr);
    EXPECT_EQ(classes.FindPackage("Shapes"), nullptr);
    EXPECT_TRUE(classes.FindPackage("test"));
}

TEST(ApiRange, ProductLinesHaveTheirOwnHalves) {
    const ApiRange both{0x00010200, 0x00020400};
    EXPECT_TRUE(both.Holds(0x0300));
    EXPECT_FALSE(both.Holds(0x0400));
    EXPECT_FALSE(both.Holds(0x8100));
    EXPECT_FALSE(ApiRange{}.Holds(0x01FF));
    EXPECT_TRUE(ApiRange{}.Holds(0xFFFE));
    EXPECT_FALSE(ApiRange{}.Holds(0xFFFF));
}

TEST(ApiAvailability, TellsSinceWhenAMemberExists) {
    struct Case {
        ApiEntry kind;
        const char *owner, *name;
        std::vector<uint16_t> with, without;
    };
    const Case cases[] = {
        {ApiEntry::Class, "", "TabFrame", {0x300, 0x4100, 0x8100}, {0x2FF}},
        {ApiEntry::Class, "", "MaskEdit", {0x322, 0x4100, 0x8101, 0x81FF}, {0x300, 0x8200, 0x8300}},
        {ApiEntry::Class, "", "CanvasView", {0x4100, 0x8303}, {0x452, 0x8210, 0x8302}},
        {ApiEntry::Global, "", "$sip_hirakata", {0x310, 0x820F}, {0x300, 0x8210}},
        {ApiEntry::Property, "root", "AutoDial", {0x301, 0x4100}, {0x300, 0x8100, 0x830C}},
        {ApiEntry::Property, "Anything", "ToolTip", {0x200, 0x4124, 0x81FF}, {0x8200}},
        {ApiEntry::Property, "xmlNode", "ownerDocument", {0x4100, 0x8200}, {0x452, 0x8100}},
        {ApiEntry::Value, "Label.BorderStyle", "$DASH", {0x300}, {0x200}},
        {ApiEntry::Package, "", "speech", {0x4124, 0x830A}, {0x4122, 0x8309}},
        {ApiEntry::Method, "Runtime", "Unlisted", {0x200}, {0xFFFF}},
    };
    for (const Case& each : cases) {
        const ApiRange range = AvailabilityOf(Edition::Design, each.kind, each.owner, each.name, {});
        for (const uint16_t word : each.with) EXPECT_TRUE(range.Holds(word)) << each.name << std::hex << word;
        for (const uint16_t word : each.without)
            EXPECT_FALSE(range.Holds(word)) << each.name << std::hex << word;
    }
    // The device keeps its bookmarks.
    EXPECT_FALSE(AvailabilityOf(Edition::Design, ApiEntry::Method, "root", "SetBookMark", {}).Holds(0x452));
    EXPECT_TRUE(AvailabilityOf(Edition::Run, ApiEntry::Method, "root", "SetBookMark", {}).Holds(0x452));
    EXPECT_EQ(PropertyWindowWord("Button", "VerticalAlign"), 0x8FFF0000u);
}

TEST(ClassManager, ThousandsShareOneCatalogue) {
    const TestContext context;
    std::vector<std::unique_ptr<TestContext>> many;
    for (int i = 0; i < 1000; i++) many.push_back(std::make_unique<TestContext>());
    EXPECT_EQ(many.front()->Classes().FindClass("String"), many.back()->Classes().FindClass("String"));
}

} // namespace
