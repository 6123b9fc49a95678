#include "designer/script/run/class_model_builder.h"
#include "engine/vm/machine/script_class.h"
#include "platform/base/files/files.h"
#include "tests/script/libraries.h"
#include "tests/script/script_fixture.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

bool HasWord(const std::string& list, const std::string& word) {
    return (' ' + list + ' ').find(' ' + word + ' ') != std::string::npos;
}

} // namespace

TEST(ClassModel, FollowsItsTarget) {
    const ClassModel early = OzrClassManagerP::BuiltIn({0x452}), late = OzrClassManagerP::BuiltIn({0x4124});
    for (const char* word : {"speechsynthesizer", "ustring", "ftpsession"}) {
        EXPECT_FALSE(HasWord(early->GetKeywords().classes, word)) << word;
        EXPECT_TRUE(HasWord(late->GetKeywords().classes, word)) << word;
    }
    EXPECT_TRUE(HasWord(early->GetKeywords().classes, "jsondocument"));
    EXPECT_TRUE(HasWord(early->GetKeywords().constants, "$true") &&
                HasWord(early->GetKeywords().constants, "touch"));
    EXPECT_TRUE(HasWord(early->GetKeywords().methods, "charat") &&
                HasWord(early->GetKeywords().events, "touch"));
    EXPECT_EQ(late->FindClass("Package"), nullptr);

    EXPECT_EQ(OzrClassManagerP::BuiltIn({0x4122})->GetWordTip("$apiversion"), "1: $APIVERSION=16");
    EXPECT_EQ(late->GetWordTip("$MOBILE"), "1: $MOBILE=0");
    EXPECT_EQ(OzrClassManagerP::BuiltIn({0x4124, true})->GetWordTip("$MOBILE"), "1: $MOBILE=1");
    EXPECT_EQ(late->GetWordTip("unknown"), "");
}

// Scripts have long derived classes from all others.
TEST(ClassModel, OnlyAbstractAndSingleClassesCannotBeExtended) {
    std::set<std::string> refused;
    for (const CLSDATA& row : SharedClassModel()->CollectAllClassData())
        if (!IsExtensible(*row.descriptor)) refused.insert(row.name);
    EXPECT_EQ(refused, (std::set<std::string>{"ContainerObject", "DisplayObject", "EditObject", "FlexCell",
                                              "FlexData", "FlexItem", "FocusObject", "Math", "NetObject",
                                              "root", "xmlCharacterData", "xmlNode"}));
}

TEST(ClassModel, KeepsLegacyMembersForOldTargets) {
    const auto tipOf = [](uint16_t target) {
        const ClassModel model = OzrClassManagerP::BuiltIn({target});
        const OzrClassDescriptor& table = *model->FindClass("CSVDocument");
        return model->DescriptionOf(table, *table.FindMethod("truncate"));
    };
    EXPECT_TRUE(tipOf(0x200).starts_with("truncate()\nDeletes all rows"));
    EXPECT_TRUE(tipOf(0x300).starts_with("truncate(rows)\n"));

    const std::pair<uint16_t, std::string> lists[] = {
        {0x30F, "0 $SIP_USER3 "}, {0x310, "$STD $SIP_OPEN "}, {0, "$STD $SIP_OPEN "}};
    for (const auto& [target, firstAndLast] : lists)
        for (const char* field : {"TextBox", "FlexTextBox"}) {
            const OzrClassManagerD classes({target});
            std::string found;
            for (const OzrPropertyEntry* row : classes.FindClass(field)->Members().properties.Rows())
                if (row->name == std::string_view("IMEMode"))
                    found +=
                        row->constants.front().name + (' ' + std::string(row->constants.back().name)) + ' ';
            EXPECT_EQ(found, firstAndLast) << field << ' ' << target;
        }
}

TEST(ClassModel, InheritsTextsAndOrdersClasses) {
    const ClassModel english = OzrClassManagerP::BuiltIn({}, OzrLangContextD::Of(LanguageId::English));
    const ClassModel japanese = OzrClassManagerP::BuiltIn({}, OzrLangContextD::Of(LanguageId::Japanese));
    const OzrClassDescriptor& label = *english->FindClass("Label");
    const OzrMethodEntry& inherited = *label.FindMethod("DeleteChild");
    EXPECT_TRUE(english->DescriptionOf(label, inherited).starts_with("DeleteChild()\n"));
    EXPECT_EQ(english->GetWordTip("deletechild"), "1: " + english->DescriptionOf(label, inherited));
    EXPECT_NE(japanese->DescriptionOf(label, inherited), english->DescriptionOf(label, inherited));
    EXPECT_TRUE(plat::IsValidUtf8(japanese->GetWordTip("index")));

    const std::vector<CLSDATA> rows = english->CollectClassData(*english->FindClass("ContainerObject"));
    const auto form = std::ranges::find(rows, "Form", &CLSDATA::name);
    ASSERT_NE(form, rows.end());
    EXPECT_EQ(std::pair(rows[0].level, form->level), std::pair(1, 2));
    for (const CLSDATA& row : english->CollectAllClassData())
        EXPECT_TRUE(row.name[0] != '_' && row.name != "Function");
}

TEST(ClassModel, TakesTheClassesOfArchives) {
    OpenScript open("Money price;");
    open.files->byPath["/app/libs/new.oza"] = LibraryArchive();
    open.settings.imports = {"libs/new.oza"};
    const BuiltClassModel built = BuildClassModel(open.settings, open.output);
    EXPECT_EQ(open.output.Take(),
              "Loading the archive (libs/new.oza)...done\nRead the archive's information file (en.xml).\n");
    ASSERT_EQ(built.loaded.size(), 1u);
    EXPECT_EQ(built.loaded[0].company, "Acme");

    const OzrClassManagerP& model = *built.model;
    const ClassInfo money = model.InfoOf(*model.FindClass("Money")),
                    plain = model.InfoOf(*model.FindClass("Plain"));
    EXPECT_EQ(model.GetWordTip("money"), "1: An amount");
    EXPECT_EQ(money.helpUrl, "http://preview/app/libs/new.oza/doc/money.html");
    EXPECT_EQ(model.InfoOf(*model.FindClass("Coin")).helpUrl, "http://preview/help/coin.html");
    EXPECT_TRUE(money.isShown && !money.createsChildren && !plain.isShown);
    EXPECT_EQ(plain.description + '|' + plain.helpUrl, "Plain extends Record|");
    EXPECT_TRUE(HasWord(model.GetKeywords().classes, "money"));

    open.model = built.model;
    open.text = "Record r {\n}";
    ASSERT_TRUE(open.script.InsertNewObject(*model.FindClass("Money"), {"r"})) << open.output.text;
    EXPECT_EQ(open.text, "Record r {\n\tMoney yen1;\n}");
    EXPECT_FALSE(open.Object({"r", "yen1", "unit"}).DesignPart()->IsEditable());

    open.settings.imports = {"libs/new.oza", "missing.oza", "never.oza"};
    const BuiltClassModel failed = BuildClassModel(open.settings, open.output);
    EXPECT_EQ(failed.loaded.size(), 1u);
    EXPECT_EQ(failed.model->FindClass("Money"), nullptr);
    EXPECT_TRUE(open.output.text.ends_with("Loading has stopped.\n")) << open.output.text;
    EXPECT_EQ(open.output.text.find("never"), std::string::npos);
    EXPECT_TRUE(model.FindClass("Money")); // whoever holds the old one keeps it
}

TEST(ClassModel, TakesTheClassesOfPlugins) {
    const plat::TempFolder folder;
    setenv("YOX_SETTINGS_FOLDER", folder.Name().c_str(), 1);
    InstallBankPlugin(folder.Name());

    // The library has never heard of the account, and must not be asked for it.
    OpenScript open("Account one { Owner = \"Ann\"; } one.Deposit(5); new Account(\"Bob\");"
                    "Number limit { Value = Account.LIMIT + Account.Count(); }");
    open.settings.imports = {"plugin:Bank"};
    const ClassModel model = BuildClassModel(open.settings, open.output).model;
    EXPECT_EQ(model->GetWordTip("account") + ' ' + model->GetWordTip("owner"),
              "1: Holds money 1: Whose it is");
    ASSERT_TRUE(open.script.FollowEditor()) << open.output.text;
    EXPECT_EQ(open.ValueOf({"one"}, "Owner") + open.ValueOf({"limit"}, "Value"), "Ann1000");
    EXPECT_TRUE(IOzrObject::Of(NodeRef<>::Adopt(open.Object({"one"}).Clone()).get()));
    unsetenv("YOX_SETTINGS_FOLDER");
}

TEST(ClassModel, IsRebuiltWhileOthersUseTheOldOne) {
    OpenScript open("");
    open.files->byPath["/app/lib.oza"] = LibraryArchive();
    open.settings.imports = {"lib.oza"};
    const auto use = [](const ClassModel& model) {
        const OzrScriptDocument document(*model, "Money m { Value = 1; }");
        const OzrClassDescriptor& money = *document.ClassOf(*document.FindFirstDefinition());
        EXPECT_EQ(model->GetWordTip("money"), "1: An amount");
        EXPECT_NE(model->DescriptionOf(money, *money.FindProperty("Value")), "");
        EXPECT_EQ(model->CollectClassData(*money.base).back().name, "Money");
    };
    std::vector<std::weak_ptr<const OzrClassManagerP>> built;
    {
        std::vector<std::jthread> users;
        for (int round = 0; round < 20; round++) {
            const ClassModel model = BuildClassModel(open.settings, open.output).model;
            built.push_back(model);
            for (int user = 0; user < 2; user++) users.emplace_back(use, model);
        }
    }
    EXPECT_TRUE(std::ranges::all_of(built, [](const auto& model) { return model.expired(); }));
}
