// Layout and picture, the design edition, and copies.
#include "engine/flexview/items/ozr_flex_label.h"
#include "engine/flexview/items/ozr_flex_list_box.h"
#include "engine/flexview/items/ozr_flex_tree_header.h"
#include "engine/flexview/script/flex_classes.h"
#include "tests/flexview/grid_fixture.h"

#include <typeinfo>

namespace {

using plat::RECT;

class GridView : public GridTest {
protected:
    template <class Item = OzrFlexItem>
    Item& ItemAt(const std::string& path) {
        const OzrContext::Locked locked(device->Context());
        return dynamic_cast<Item&>(
            *device->Context().Objects().FindObjectByPath("root.main.grid.rec." + path));
    }
    template <class Item>
    NodeRef<Item> CopyOf(const std::string& path) {
        return NodeRef<Item>::Adopt(static_cast<Item*>(ItemAt<Item>(path).Clone()));
    }
};

TEST_F(GridView, SetsDivideTitleAndRowAmongTheirItems) {
    OpenGrid(R"(Height = 41;
        FlexColumnSet wide { Width = 200; FlexLabel a { Width = 120; } FlexLabel b { Width = 120; } }
        FlexRowSet high { Title = "null"; FlexLabel c; FlexLabel d { TitleRows = 2; } }
        FlexRowSet empty { Title = "null"; })",
             "TitleHeight = 60;");
    EXPECT_EQ(ItemAt("wide").TitleRect(), (RECT{0, 0, 200, 30}));
    EXPECT_EQ(ItemAt("wide.b").TitleRect(), (RECT{120, 30, 200, 60}));
    EXPECT_EQ(ItemAt("wide.b").DataRect(), (RECT{120, 0, 200, 41}));
    EXPECT_EQ(ItemAt("high.c").TitleRect(), (RECT{200, 0, 300, 20}));
    EXPECT_EQ(ItemAt("high.d").TitleRect(), (RECT{200, 20, 300, 60}));
    EXPECT_EQ(ItemAt("high.d").DataRect(), (RECT{200, 20, 300, 41}));
    EXPECT_EQ(ItemAt("empty").TitleRect().Height(), 0);
}

struct MessageLog : DebugHooks {
    void OnMessage(int, std::string_view text) override { messages += text; }
    void OnPrint(std::string_view) override {}
    void OnTrace(std::string_view) override {}
    void OnState(State, const SourcePosition&) override {}
    bool HasBreakpoints() const override { return false; }
    bool IsBreakpoint(std::string_view, int32_t) const override { return false; }
    void OnCompiled(const ScriptDebugInfo&) override {}
    void OnCreated(const OzrObject&, const SourcePosition&) override {}

    std::string messages;
};

TEST_F(GridView, ADebuggerHearsOnceOfWidthsThatDoNotFit) {
    OpenGrid("FlexColumnSet s { FlexLabel a; } FlexRowSet t { FlexLabel b; }");
    MessageLog log;
    device->Context().SetHooks(&log);
    Do("g.rec.s.a.Width = 101; g.rec.t.b.Width = 99;");
    Do("g.InsertRow(); g.rec.s.a.BgColor = 1;");
    device->Context().SetHooks(nullptr);
    EXPECT_EQ(log.messages,
              "root.main.grid.rec.s(FlexColumnSet) -> a(FlexLabel) The total of the width property is "
              "too larger than the width of FlexColumnSet.\n"
              "root.main.grid.rec.t(FlexRowSet) -> b(FlexLabel) The width property is different from "
              "the width of FlexRowSet.\n");
}

TEST_F(GridView, RowsCursorAndCellsHaveTheirColours) {
    OpenGrid("BgColor = $YELLOW; FlexLabel a; FlexLabel b;", "CursorColor = $BLUE; CursorLineOpacity = 60;");
    Do("g.InsertRow(4); g.GetRow(3).a.BgColor = $RED; g.GetRow(3).b.BgColor = 500;");
    EXPECT_EQ(ColorAt(50, RowY(0)), 0x0000FFu);
    EXPECT_EQ(ColorAt(150, RowY(0)), 0x9999FFu);
    EXPECT_EQ(ColorAt(50, RowY(1)), 0xFFFF00u);
    EXPECT_EQ(ColorAt(50, RowY(2)), 0xFFFFFFu);
    EXPECT_EQ(ColorAt(50, RowY(3)), 0xFF0000u);
    EXPECT_EQ(ColorAt(150, RowY(3)), 0xFFFF00u);
    EXPECT_EQ(ColorAt(50, RowY(4)), 0x666666u);
    Press(plat::VK_DOWN);
    Do("g.GetRow(3).a.BgColor = $GREEN; g.rec.StripedOpacity = 0;");
    EXPECT_EQ(ColorAt(50, RowY(0)), 0xFFFF00u);
    EXPECT_EQ(ColorAt(50, RowY(1)), 0x0000FFu);
    EXPECT_EQ(ColorAt(50, RowY(3)), 0x00FF00u);
}

TEST_F(GridView, PicturesFollowTheirImageList) {
    QImage strip(32, 16, QImage::Format_RGB32);
    strip.fill(Qt::red);
    strip.save(QString::fromStdString(folder.Name() + "/red.png"));
    OpenGrid("FlexLabel a; FlexLabel b;", "ImageList icons;");
    Do("g.InsertRow(2); g.rec.b.SetImage(g.icons);");
    EXPECT_EQ(Do("g.icons.LoadImage(\"file://" + folder.Name() + "/red.png\"); g.GetRow(0).b.Icon = 2;"), "");
    EXPECT_EQ(ColorAt(110, RowY(1)), 0xFF0000u);
    EXPECT_EQ(ColorAt(110, RowY(0)), 0xFFFFFFu);
    Do("g.rec.b.ResetImage();");
    EXPECT_EQ(ColorAt(110, RowY(1)), 0xFFFFFFu);
    EXPECT_EQ(InTurn({Do("g.rec.a.SetImage(g.icons); g.rec.a.Delete();"), Do("g.icons.RemoveImage();")}), "");
}

TEST_F(GridView, TheDesignEditionShowsTitlesAndCopiesEveryClass) {
    OpenGrid(
        R"(FlexTreeHeader t { Numbered = 1; GroupCount = 3; Foldable = 0; BgStyle = $FILL; TitleBgColor = $RED; }
        FlexIndentLabel i { Title = "tree"; Width = 70; Indent = 0; Foldable = 0; Border = 1; BorderStyle = $DOT; }
        FlexListBox l { ListData = "a"; })",
        "", Edition::Design);
    EXPECT_EQ(ColorAt(10, 10), 0xFF0000u);
    OzrContext& context = device->Context();
    const OzrContext::Locked locked(context);
    const auto tree = CopyOf<OzrFlexTHeader>("t");
    EXPECT_TRUE(tree->IsFixed() && tree->IsNumbered() && !tree->IsFoldable());
    EXPECT_EQ(tree->BackgroundStyle(), OzrFlexTHeader::Style::Fill);
    EXPECT_EQ(tree->Column().groupCount, 3);
    const auto label = CopyOf<OzrFlexILabel>("i");
    EXPECT_TRUE(label->Title() == u"tree" && label->Width() == 70 && label->Border() == 10);
    EXPECT_FALSE(label->Column().indents || label->IsFoldable() || label->IsFixed());
    EXPECT_EQ(CopyOf<OzrFlexListBox>("l")->ListData(), "");
    for (const OzrClassEntry* row : FlexClasses()) {
        if (!row->factory) continue;
        const auto made =
            NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName(row->name, "n"));
        const auto copy = NodeRef<>::Adopt(made->Clone());
        const OzrNode &first = *made, &second = *copy;
        EXPECT_EQ(typeid(first), typeid(second)) << row->name;
    }
}

TEST_F(GridView, EachGridOfAnArrayHasItsOwnRows) {
    OpenSource("Form main { FlexView grids[2] { FlexRecord rec { FlexLabel a { Value = \"x\"; } } } }");
    Run("main.grids[1].InsertRow(3);");
    EXPECT_EQ(Ask("main.grids[0].RowCount, main.grids[1].RowCount, main.grids[1].GetRow(2).a"), "0 3 x");
}

} // namespace
