#include "designer/script/run/ozr_executor.h"
#include "platform/ui/window/testinput.h"
#include "tests/script/edit_trial.h"
#include "tests/script/fresh_run_trial.h"

#include <QApplication>
#include <QPushButton>
#include <QTimer>
#include <gtest/gtest.h>

namespace {

const std::string form =
    "Form F {\n\tLabel a {\n\t\tX = 1;\n\t}\n\tLabel b, c, Label1;\n\tif (1) Label dim;\n}\n";

struct Running : OpenScript<> {
    explicit Running(std::string first = form) : OpenScript(std::move(first)) {
        EXPECT_TRUE(script.FollowEditor()) << output.text;
    }
};

struct NextBox {
    NextBox() {
        plat::OnNextModal([this](QWidget* box) { shown++, box->close(); });
    }
    int shown = 0;
};

size_t CountLines(const std::string& text) {
    return std::ranges::count(text, '\n');
}

} // namespace

TEST(EditedScript, AChangeIsOneStep) {
    Running open;
    EXPECT_EQ(open.Selection(), "F");
    open.Select({{"F", "a"}, {"F", "c"}, {"F", "dim"}});
    EXPECT_EQ(open.Selection(), "a c");

    ASSERT_TRUE(open.script.SetSelectionProperty("X", {" 7 "}));
    EXPECT_EQ(open.text,
              "Form F {\n\tLabel a {\n\t\tX = 7;\n\t}\n\tLabel b;\n\n\tLabel c {\n\t\tX = 7;\n\t}\n\n"
              "\tLabel Label1;\n\tif (1) Label dim;\n}\n");
    EXPECT_EQ(open.ValueOf({"F", "c"}, "X"), "7");
    EXPECT_EQ(open.undo.size(), 1u);
    EXPECT_EQ(open.questions, 1);

    ASSERT_TRUE(open.script.SetSelectionProperty("X", {}));
    EXPECT_EQ(open.ValueOf({"F", "c"}, "X"), "0");
    EXPECT_EQ(open.Selection(), "a c");
}

TEST(EditedScript, ShowsWhatTheTextNowSays) {
    Running open("Form F {\n\tLabel a { X = 20; }\n\tLabel b { X = ^.a.X + 60; }\n"
                 "\tFunction Place(n) { return n * 2; }\n\tLabel c { X = ^.Place(3); }\n\tc.Y = 9;\n}\n");
    ASSERT_TRUE(open.Set({"F", "a"}, "X", "150"));
    EXPECT_EQ(open.ValueOf({"F", "b"}, "X"), "210");

    const std::string before = open.text;
    EXPECT_FALSE(open.Set({"F", "b"}, "X", "^.Place(40)")); // the function comes later
    EXPECT_EQ(open.output.Take(), "F.b.X = ^.Place(40): OZR 116 Function not found\n");
    EXPECT_EQ(open.text + open.ValueOf({"F", "b"}, "X"), before + "210");
    ASSERT_TRUE(open.Set({"F", "a"}, "X", "^.b.X + 10"));
    EXPECT_EQ(open.ValueOf({"F", "a"}, "X"), "10");
    EXPECT_EQ(open.output.Take(), "");

    ASSERT_TRUE(open.Set({"F", "c"}, "Y", "4"));
    EXPECT_EQ(open.output.Take(), "F.c.Y = 4: The script sets it again later, so it stays 9.\n");
}

TEST(EditedScript, AFailedEditLeavesAllAsItWas) {
    const std::pair<const char*, const char*> wrong[] = {
        {"X", "5; } Number n {"}, {"X", "5 /*"},  {"X", "missing()"},    {"Nothing", "1"},
        {"(Name)", "1x"},         {"(Name)", ""}, {"ValueType", "Form"},
    };
    Running open;
    open.Select({{"F", "a"}});
    for (const auto& [name, value] : wrong) {
        const PropertyChange changes[] = {{{"F", "a"}, name, {value}}, {{"F", "b"}, "Y", {"9"}}};
        EXPECT_FALSE(open.script.SetProperties(changes)) << value;
        const std::string told = open.output.Take();
        const std::string typed = *value ? " = " + std::string(value) : "";
        EXPECT_TRUE(told.starts_with("F.a." + std::string(name) + typed + ": OZR ") && CountLines(told) == 1)
            << told;
        EXPECT_EQ(open.text + open.Selection() + open.ValueOf({"F", "b"}, "Y"), form + "a0");
    }
    const PropertyChange secondFails[] = {{{"F", "a"}, "Value", {"\"日本語\""}},
                                          {{"F", "b"}, "Y", {"missing()"}}};
    EXPECT_FALSE(open.script.SetProperties(secondFails));
    EXPECT_TRUE(open.output.Take().starts_with("F.b.Y = missing(): "));
    EXPECT_EQ(open.markedLine, 0);

    open.isReadOnly = true;
    EXPECT_FALSE(open.Set({"F", "a"}, "X", "5"));
    open.isReadOnly = open.allowsEdits = false;
    EXPECT_FALSE(open.Set({"F", "a"}, "X", "5"));
    EXPECT_EQ(open.text + open.ValueOf({"F", "a"}, "X"), form + "1");

    open.allowsEdits = true;
    NextBox box;
    EXPECT_FALSE(open.Set({"F", "dim"}, "X", "5"));
    EXPECT_EQ(box.shown, 1);
}

TEST(EditedScript, TellsOfAValueThatIsAnUnknownName) {
    Running open;
    open.text.insert(0, "var held = 1;\n");
    for (const char* known : {"F", "Width", "held", "\"gone\"", "$TRUE"}) {
        EXPECT_TRUE(open.Set({"F", "a"}, "Value", known));
        EXPECT_EQ(open.output.Take(), "") << known;
    }
    EXPECT_TRUE(open.Set({"F", "a"}, "Value", "gone"));
    EXPECT_TRUE(open.output.Take().starts_with("F.a.Value = gone: gone "));
    EXPECT_TRUE(open.Set({"F", "a"}, "BgColor", "$CCFF"));
    EXPECT_EQ(open.output.Take(), "F.a.BgColor = $CCFF: There is no constant $CCFF.\n");
}

TEST(EditedScript, FollowsWhatWasTyped) {
    Running open;
    open.Select({{"F", "a"}});
    open.Object({"F"}).DesignPart()->isExpanded = true;
    open.text.insert(0, "/* 日本語 */\n");
    ASSERT_TRUE(open.script.SetSelectionProperty("(Name)", {"名前"}));
    EXPECT_TRUE(open.text.starts_with("/* 日本語 */\nForm F {\n\tLabel 名前 {"));
    EXPECT_EQ(open.Selection(), "名前");
    EXPECT_TRUE(open.script.ShowObjectSource({}, "x"));
    EXPECT_EQ(open.markedLine, 4);

    const std::string good = open.text;
    open.text = "/* 日本語の注釈がとても長い場合 */\nForm F {\n\tX = missing();\n\n}";
    EXPECT_FALSE(open.script.SetSelectionProperty("X", {"2"}));
    EXPECT_EQ(open.markedLine, 3);
    EXPECT_EQ(CountLines(open.output.Take()), 1u);
    EXPECT_EQ(open.Selection(), "名前"); // the last good objects
    EXPECT_FALSE(open.script.FollowEditor(false));
    EXPECT_EQ(open.script.GetRootObject(), nullptr);

    open.text = good;
    ASSERT_TRUE(open.script.FollowEditor());
    EXPECT_EQ(open.Selection(), "名前");
    EXPECT_TRUE(open.Object({"F"}).DesignPart()->isExpanded);
}

TEST(EditedScript, AddsAndDeletes) {
    Running open("Form F {\n\tButton btn01;\n}");
    open.settings.naming.SetObjectNaming("BUTTON", "btn");
    open.settings.naming.digits = 2;
    const OzrClassDescriptor& button = *open.model->FindClass("Button");
    ASSERT_TRUE(open.script.InsertNewObject(button, {"F"}, {1, 2, 10, 21}, 2));
    EXPECT_EQ(open.Selection(), "btn02");
    EXPECT_EQ(open.ValueOf({"F", "btn03"}, "Height"), "20");
    ASSERT_TRUE(open.script.AddEventFunction(*button.FindEvent("Touch")));
    EXPECT_TRUE(open.Object({"F", "btn02", "OnTouch"}).DesignPart()->IsEditable());
    ASSERT_TRUE(open.script.SetSelectionComment("café"));
    EXPECT_EQ(open.script.Definitions()->GetObjectComment({"F", "btn02"}), "café");
    ASSERT_TRUE(open.script.ResetSelectionProperties());
    EXPECT_EQ(open.ValueOf({"F", "btn02"}, "Height"), open.ValueOf({"F", "btn01"}, "Height"));
    ASSERT_TRUE(open.script.DeleteSelectedObjects());
    EXPECT_EQ(open.script.FindObject({"F", "btn02"}), nullptr);
    EXPECT_EQ(open.Selection(), "F");
    EXPECT_EQ(open.undo.size(), 5u);

    NextBox badComment;
    EXPECT_FALSE(open.script.SetSelectionComment("a */ b"));
    open.settings.naming.SetObjectNaming("Button", "a; Label b");
    EXPECT_FALSE(open.script.InsertNewObject(button, {"F"}));
    open.settings.naming.SetObjectNaming("Button", std::string(29, 'a'));
    NextBox longName;
    EXPECT_FALSE(open.script.InsertNewObject(button, {"F"}));
    EXPECT_EQ(badComment.shown + longName.shown, 2);
    EXPECT_EQ(open.undo.size(), 5u);
}

TEST(EditedScript, CopiesAndPastes) {
    Running open;
    open.Select({{"F", "a"}, {"F", "c"}, {"F", "Label1"}});
    ASSERT_TRUE(open.script.CopySelectedObjects());
    std::vector<COzrClipInfo> records = ObjectsOnClipboard();
    EXPECT_FALSE(open.script.CanPaste(records));
    open.Select({{"F", "b"}});
    EXPECT_FALSE(open.script.CanPaste(records));
    open.Select({{"F"}});
    EXPECT_TRUE(open.script.CanPaste(records));

    for (const char* third : {"Label z { X = missing(); }", "Label z; } Form G {", "Label z; Label y;"}) {
        std::vector<COzrClipInfo> damaged = records;
        damaged[2] = {.name = "z", .className = "Label", .definition = third};
        EXPECT_FALSE(open.script.Paste(damaged)) << third;
        EXPECT_EQ(open.text, form);
        EXPECT_EQ(open.script.FindObject({"F", "a1"}), nullptr);
    }
    records.push_back(records[2]);
    ASSERT_TRUE(open.script.Paste(records, 10, 20)) << open.output.text;
    EXPECT_EQ(open.ValueOf({"F", "a1"}, "X") + ' ' + open.ValueOf({"F", "c1"}, "Y"), "11 20");
    EXPECT_TRUE(open.script.HasObjectDefinition(open.Object({"F", "Label3"})));
    EXPECT_EQ(open.undo.size(), 1u);
}

// By its place in the text as it stands, which is not that of the refused one.
TEST(EditedScript, NamesTheLineThatStandsInTheWay) {
    Running open("Form F {\n\tLabel a {\n\t\tX = 1;\n\t}\n\tLabel b;\n\ta.Y = 2;\n}\n");
    const std::string text = open.text, place = "http://preview/app/main.ozr";
    open.Select({{"F", "b"}, {"F", "a"}});
    EXPECT_FALSE(open.script.DeleteSelectedObjects());
    EXPECT_EQ(open.output.Take(), place + "(6): OZR 108 Non-existing object updated: a.Y = 2;\n");
    EXPECT_FALSE(open.Set({"F", "a"}, "(Name)", "total"));
    EXPECT_EQ(open.output.Take(), place + "(6): OZR 108 Non-existing object updated: a.Y = 2;\n");
    EXPECT_FALSE(open.Set({"F", "a"}, "(Name)", "b"));
    EXPECT_TRUE(open.output.Take().starts_with(place + "(5): OZR 350 "));
    EXPECT_EQ(open.text, text);
}

TEST(EditedScript, PastesBehindWhatTheCopyReads) {
    const std::string read =
        "Form F {\n\tFunction Place(n) { return n * 2; }\n\tLabel a { Width = ^.Place(40); }\n}\n";
    Running open(read);
    open.Select({{"F", "a"}});
    const auto records = open.script.GetSelectionRecords();
    open.Select({{"F"}});
    ASSERT_TRUE(open.script.Paste(records)) << open.output.text;
    EXPECT_TRUE(open.text.ends_with(
        "\tLabel a { Width = ^.Place(40); }\n\tLabel a1 { Width = ^.Place(40); X = 0; Y = 0; }\n}\n"))
        << open.text;
    EXPECT_EQ(open.ValueOf({"F", "a1"}, "Width") + open.output.Take(), "80");
    EXPECT_EQ(open.undo.size(), 1u);

    Running other("Form F;");
    other.Select({{"F"}});
    EXPECT_FALSE(other.script.Paste(records));
    EXPECT_EQ(other.output.Take(), "F.a: OZR 116 Function not found\n");
    EXPECT_EQ(other.text, "Form F;");
}

TEST(EditedScript, SelectsTheFirstElementOfAnArray) {
    Running open("Form F { Form rows[2] { Label cell; } }");
    open.Select({{"F", "rows", "cell"}});
    EXPECT_EQ(open.script.Selection().First()->Parent(), open.Object({"F", "rows"}).FirstElement());
    ASSERT_TRUE(open.script.SetSelectionProperty("X", {"4"}));
    EXPECT_EQ(open.text, "Form F { Form rows[2] { Label cell {\r\n\t\t\tX = 4;\r\n\t\t} } }");
    open.script.Selection().Remove(*open.script.Selection().First());
    EXPECT_EQ(open.Selection(), "F");
}

TEST(EditedScript, TellsWhereElseAnErrorLies) {
    OpenScript open("import \"lib.ozr\"; Form F;");
    open.files->byPath["/app/lib.ozr"] = "missing();";
    EXPECT_FALSE(open.script.FollowEditor());
    EXPECT_TRUE(open.output.text.starts_with("http://preview/app/main.ozr(1): DES 6 ")) << open.output.text;
    EXPECT_EQ(open.markedLine, 0);

    open.settings.resolver = nullptr;
    EXPECT_FALSE(open.script.FollowEditor());

    open.text = "String few[1]; few.GetCSV(\"a.csv\");";
    EXPECT_FALSE(open.script.FollowEditor());
    EXPECT_NE(open.output.Take().find("'GetCSV'"), std::string::npos);

    open.text = "Form F { Label a[20]; }";
    open.settings.objectWarning = 10;
    EXPECT_TRUE(open.script.FollowEditor());
    EXPECT_TRUE(open.output.text.starts_with("http://preview/app/main.ozr[0]: DES 100 ")) << open.output.text;
}

TEST(EditedScript, ANoticeDuringAnEditIsNoFailure) {
    Running open;
    auto notice = std::make_unique<ShellError>();
    notice->code = 0xFFFF;
    notice->message = "ignored";
    open.script.Context()->PostShellMessage(std::move(notice));
    EXPECT_TRUE(open.Set({"F", "a"}, "X", "1 + 1"));
    EXPECT_EQ(open.output.Take(), "F.a.X = 1 + 1: ignored\n");
}

TEST(EditedScript, ALoopIsCancelledAndLeavesNoThread) {
    OpenScript open("Form F; while (1) {}");
    QTimer presser;
    QObject::connect(&presser, &QTimer::timeout, [] {
        for (QWidget* window : QApplication::topLevelWidgets())
            if (auto* cancel = window->isVisible() ? window->findChild<QPushButton*>() : nullptr)
                cancel->click();
    });
    presser.start(20);
    EXPECT_FALSE(open.script.FollowEditor());
    EXPECT_EQ(open.output.Take(), "main.ozr: The run was cancelled.\n");
    EXPECT_FALSE(open.script.Context()->IsVmRunning());
    open.text = "Form F;";
    EXPECT_TRUE(open.script.FollowEditor());
    EXPECT_FALSE(open.script.Context()->IsVmRunning());
}

TEST(EditedScript, ShowsWhatAFreshRunGives) {
    const char* wanted = std::getenv("FRESH_RUNS");
    const unsigned trials = wanted ? static_cast<unsigned>(std::atoi(wanted)) : 40;
    for (unsigned seed = 0; seed < trials; seed++)
        ASSERT_EQ(FreshRunTrial(Choices::AtRandom(seed)).Run(20), "") << seed;
    EXPECT_GT(FreshRunTrial::taken, FreshRunTrial::refused);
}

TEST(EditedScript, OnlyTheEditedPlaceChanges) {
    for (unsigned seed = 0; seed < 100; seed++) ASSERT_EQ(TryEdits(Choices::AtRandom(seed)), "") << seed;
}

TEST(EditedPackage, ShowsItsDefinitions) {
    OpenScript<EditedPackage> open(
        "Package util {\n\tclass Pair extends Record {\n\t\tString key = \"k\";\n\t}\n"
        "\tFunction f() { }\n}");
    ASSERT_TRUE(open.script.FollowEditor()) << open.output.text;
    EXPECT_EQ(open.Selection(), "util");
    EXPECT_EQ(open.Object({"util"}).DesignPart()->GetContextMenuId(), ObjectMenu::Package);
    EXPECT_EQ(open.Object({"util", "Pair"}).DesignPart()->GetContextMenuId(), ObjectMenu::Class);
    EXPECT_TRUE(open.Object({"util", "Pair", "key"}).DesignPart()->IsEditable());
    EXPECT_TRUE(open.Object({"util", "f"}).Class().IsFunction());

    ASSERT_TRUE(open.script.AddClass({"util"}, "Pair", "Triple")) << open.output.text;
    EXPECT_EQ(open.Selection(), "Triple");
    EXPECT_FALSE(open.script.AddClass({"util"}, "Record", "Pair"));

    open.output.Take();
    open.text = "Package util {\n\tclass C extends Record {\n\t\tUnknown u;\n\t}\n}";
    open.script.FollowEditor();
    EXPECT_NE(open.output.text.find("OZR 305"), std::string::npos) << open.output.text;
    EXPECT_EQ(open.markedLine, 3);
    EXPECT_EQ(open.script.GetMainObject(), nullptr);
}

TEST(Executor, DescribesValuesAndReportsToTheOutput) {
    OpenScript open("");
    COzrExecutor executor(open.settings, open.output);
    EXPECT_FALSE(executor.RunScript("Unknown u;"));
    EXPECT_TRUE(open.output.text.starts_with("OZR 304 ")) << open.output.text;
    open.output.Take();
    EXPECT_FALSE(executor.RunScript("Unknown u;", "http://preview/app/new.ozr"));
    EXPECT_TRUE(open.output.text.starts_with("http://preview/app/new.ozr[")) << open.output.text;
    const std::string xml = executor.DescribeScript("Form F { X = 2 * 3; Y = f(); }", "main.ozr");
    EXPECT_NE(xml.find(R"(value="2 * 3" calctype="integer" calcvalue="6">)"), xml.npos) << xml;
    EXPECT_NE(xml.find(R"x(value="f()">)x"), xml.npos) << xml;
}
