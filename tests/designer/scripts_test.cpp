// Script nodes in the real window.
#include "designer/editor/documents/ozr_doc.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"
#include "designer/project/scripts/pj_ozr_file.h"
#include "designer/project/view/project_tree.h"
#include "tests/designer/fixture/designer_test.h"

namespace {

class ScriptNodeTest : public DesignerTest {
protected:
    ScriptNodeTest() { StartWithShop(); }

    CProject& Project() const { return *Get<ProjectRoom>().Root().Projects().at(0); }
    CPjFile& Add(const QString& name, std::string_view bytes) {
        Write("shop/" + name, bytes);
        return *Project().AddFile(Path("shop/" + name));
    }
    CPjOzrFile& AddAndSelect(const QString& name, std::string_view bytes) {
        auto& file = dynamic_cast<CPjOzrFile&>(Add(name, bytes));
        Get<ProjectRoom>().View().Tree().SelectNode(&file);
        return file;
    }
};

} // namespace

TEST_F(ScriptNodeTest, AnAddedScriptIsOfTheKindThatItDeclares) {
    EXPECT_EQ(Add("a.ozr", "if (1) Dialog Ask { Form F; }").GetNodeType(), NodeType::Dialog);
    EXPECT_EQ(Add("b.ozr", "Form Main { missing(); }").GetName(), "Main");
    EXPECT_EQ(Add("d.ozr", "Number n;").GetNodeType(), NodeType::OzrFile);
    Project().SetCompatibleVersion(0x4124, false); // the first target has no packages
    CPjOzrFile& package = AddAndSelect("c.ozr", "package c { class Pair extends Record { } }");
    EXPECT_EQ(package.GetNodeType(), NodeType::Package);
    EXPECT_TRUE(package.Script().FindObject({"c", "Pair"}));
}

TEST_F(ScriptNodeTest, ABrokenScriptIsMarkedUntilItIsMended) {
    const std::string head = "/* \x93\xFA\x96\x7B\x8C\xEA\x93\xFA\x96\x7B\x8C\xEA */\r\nNumber n;\r\n";
    CPjOzrFile& file = AddAndSelect("broken.ozr", head + "missing();\r\nNumber m;\r\n");
    EXPECT_EQ(file.ItemText(), "[X]broken.ozr");
    EXPECT_EQ(Get<ProjectRoom>().Scripts().ShownFile(), &file);

    ASSERT_TRUE(file.OpenDocument());
    EXPECT_TRUE(OutputText().contains("broken.ozr["));
    Press("End, Shift+Home, Delete, Ctrl+S"); // the caret stands in the line of the error
    EXPECT_EQ(Read("shop/broken.ozr"), head + "\r\nNumber m;\r\n");
    EXPECT_EQ(file.ItemText(), "broken.ozr");
    Press("Ctrl+End");
    Type("n = ba");
    Press("Ctrl+S"); // marks the error, and leaves the caret where one types on
    Type("r;");
    EXPECT_TRUE(file.GetDocument()->GetText().ends_with("n = bar;"));
}

TEST_F(ScriptNodeTest, AnEditIsOneStepOfUndoAndKeepsTheEncoding) {
    const std::string mark = "\xEF\xBB\xBF", first = "String a, b; /* é */\n";
    CPjOzrFile& file = AddAndSelect("edit.ozr", mark + first);
    ASSERT_TRUE(file.OpenDocument());
    const PropertyChange changes[] = {{{"a"}, "Value", {"\"x\""}}, {{"b"}, "(Name)", {"c"}}};
    ASSERT_TRUE(file.Script().SetProperties(changes));
    Press("Ctrl+Z");
    EXPECT_EQ(file.GetDocument()->GetText(), first);
    EXPECT_FALSE(file.GetDocument()->IsModified());
    Press("Ctrl+Y, Ctrl+S");
    EXPECT_EQ(Read("shop/edit.ozr"), mark + "String a {\n\tValue = \"x\";\n}\nString c; /* é */\n");
}

TEST_F(ScriptNodeTest, AScriptWithoutAMarkIsWrittenAsItsNewLineSays) {
    Project().SetCompatibleVersion(0x4124, false); // the first target does not know the line
    const std::string mark = "\xEF\xBB\xBF", utf8 = "#encoding \"UTF-8\"\n", euc = "#encoding \"EUC-JP\"\n";
    const std::string wide = "#encoding \"UTF-16\"\n/* 日本 */";
    const struct {
        std::string before, text, after;
    } cases[] = {{"", euc + "/* 日本 */", euc + "/* \xC6\xFC\xCB\xDC */"},
                 {"", utf8 + "/* 日本 */", utf8 + "/* 日本 */"},
                 {"", wide, ConvertUtf8ToEncoding(wide, encodingUtf16).bytes}, // told by nothing but a mark
                 {mark, euc + "/* 日本 */", mark + euc + "/* 日本 */"},
                 {utf8 + "/* 日本 */", "/* 日本 */", "/* \x93\xFA\x96\x7B */"}};
    int number = 0;
    for (const auto& each : cases) {
        const QString name = QString("line%1.ozr").arg(number++);
        CPjOzrFile& file = AddAndSelect(name, each.before);
        ASSERT_TRUE(file.OpenDocument());
        file.GetDocument()->SetText(each.text);
        EXPECT_EQ(file.GetContent(), each.after); // for a test run
        Press("Ctrl+S");
        EXPECT_EQ(Read("shop/" + name), each.after);
    }
    CPjOzrFile& file = AddAndSelect("lost.ozr", utf8 + "/* é */");
    ASSERT_TRUE(file.OpenDocument());
    file.GetDocument()->SetText("/* é */");
    ExpectBox("ShiftJIS", "Save as UTF-8");
    Press("Ctrl+S");
    EXPECT_EQ(Read("shop/lost.ozr"), mark + "/* é */");

    const std::string others = euc + "/* \xF5\xA1 */\n"; // a user's own character of another system
    CPjOzrFile& owned = AddAndSelect("owned.ozr", others);
    ASSERT_TRUE(owned.OpenDocument());
    owned.GetDocument()->SetText(owned.GetDocument()->GetText() + "/* 丂店 */");
    Press("Ctrl+S");
    EXPECT_EQ(Read("shop/owned.ozr"), others + "/* \x8F\xB0\xA1\xC5\xB9 */");

    const std::string latin = "#encoding \"ISO-8859-1\"\n";
    CPjOzrFile& misread = AddAndSelect("misread.ozr", "/* M\xFCller */");
    ASSERT_TRUE(misread.OpenDocument());
    misread.GetDocument()->SetText(latin + misread.GetDocument()->GetText());
    Press("Ctrl+S");
    EXPECT_EQ(Read("shop/misread.ozr"), latin + "/* M\xFCller */");
    EXPECT_EQ(misread.GetDocument()->GetText(), latin + "/* Müller */");
}

TEST_F(ScriptNodeTest, ObjectsFollowTheTargetAndForgetWhatWasNotSaved) {
    CPjOzrFile& file = AddAndSelect("late.ozr", "Fixed price;");
    EXPECT_EQ(file.GetRootObject(), nullptr);
    const ClassModel early = file.ClassModel();
    Project().SetCompatibleVersion(0x4124, false);
    ASSERT_TRUE(WaitFor([&] { return file.GetRootObject() != nullptr; }));
    EXPECT_TRUE(file.ClassModel()->FindClass("Fixed") && !early->FindClass("Fixed"));

    ASSERT_TRUE(file.OpenDocument());
    ASSERT_TRUE(file.Script().SetSelectionProperty("(Name)", {"cost"}));
    Documents().CloseWithoutAsking(*file.GetDocument());
    EXPECT_TRUE(WaitFor([&] { return file.Script().FindObject({"price"}) != nullptr; }));
}
