// Rows, cells, columns, sorting and CSV, as scripts see them.
#include "engine/flexview/script/flex_classes.h"
#include "engine/flexview/script/flex_operators.h"
#include "tests/flexview/grid_fixture.h"

namespace {

class GridScript : public GridTest {
protected:
    void OpenFruit() {
        OpenGrid("FlexHeader no; FlexLabel fruit; FlexTextBox:Number qty;");
        Load("a,pear,30\nb,apple,4\nc,fig,30\nd,date,12");
    }
    void ExpectAll(std::initializer_list<std::pair<const char*, const char*>> cases) {
        for (const auto& [statements, expected] : cases) EXPECT_EQ(Do(statements), expected) << statements;
    }
};

TEST_F(GridScript, CellsKeepTheTypeOfTheirColumnAndOutliveTheirRowObject) {
    OpenFruit();
    ExpectAll({
        {R"(g.GetRow(1).qty.Value = "7"; print(g.GetRow(1).qty.Value + "1", g.GetRow(1).qty.DataType);)",
         "8 Number"},
        {R"(var c = g.GetRow(0).fruit; c.Value = 12; print(c.Value + "1", c.ClassName);)",
         "121 FlexLabelCell"},
        {R"(g.GetRow(0).qty = "many"; print(g.GetRow(0).qty);)", "0"},
        {"var r = g.GetRow(); var c = r.fruit; r.MoveNext(); print(c.Value, r.Position);", "apple 1"},
        {"var r = g.GetRow(-1); print(r.GetColumn(0).Value, r.GetHeaderColumn(0).Value, r.GetColumn(2) == "
         "null);",
         "date d 1"},
        {"var r = g.GetRow(2); r.fruit.Data = 5; print(r.GetChildObjects()[\"qty\"].Value, "
         "r.GetColumn(0).Data);",
         "30 5"},
        {"g.rec.qty.Value = 9; g.rec.qty.BgColor = -1; g.InsertRow(); print(g.GetRow(0).qty, "
         "g.GetRow(4).qty.BgColor);",
         "9 -1"},
    });
}

TEST_F(GridScript, WrongCallsRaiseTheirErrorsAndChangeNothing) {
    OpenFruit();
    ExpectAll({
        {"g.InsertRow(-1);", "EXT-1"},
        {"g.InsertRow(2000000000);", "OZR-34"},
        {"print(g.InsertRow(0) == null);", "1"},
        {"g.GetRow(4);", "EXT-13"},
        {"g.DeleteRow(-1);", "EXT-13"},
        {"g.RowPosition = -1;", "EXT-13"},
        {"g.ColumnPosition = 2;", "EXT-14"},
        {"g.SetScrollPos(4);", "EXT-1"},
        {"g.Sort(3);", "EXT-14"},
        {R"(g.Sort(1, "a", "Nothing");)", "EXT-17"},
        {"g.IndentSort();", "EXT-14"},
        {"g.rec { FlexHeader late; }", "EXT-10"},
        {"g.rec.fruit.SetImage(g.nothing);", "EXT-5"},
        {"print(g.RowCount, g.RowPosition, g.ColumnPosition);", "4 0 0"},
    });
    EXPECT_EQ(Column("fruit"), "pear apple fig date ");
    ExpectAll({
        {"g.rec.DeleteChild(); var d = new CSVDocument(); d << g;", "EXT-8"},
        {"g.rec.Delete(); print(g.RowCount, g.RowPosition);", "0 -1"},
        {"g.^.ClearChild(); print(g.Eval(\"RowCount + 1;\"));", "1"},
        {"Record r { Number n = 2; } g.^.ClearChild(); print(SUM(r.n));", "2"},
        {"g.InsertRow();", "EXT-6"},
        {"g.Sort(0);", "EXT-6"},
    });
}

TEST_F(GridScript, RecordsAndSetsRefuseChildren) {
    OpenGrid("FlexColumnSet heads { FlexHeader h; } FlexRowSet lines { FlexColumnSet inner; }");
    ExpectAll({
        {"g.rec.heads { FlexLabel a; }", "EXT-10"},
        {"g.rec.lines { FlexGroupHeader a; }", "EXT-9"},
        {"g.rec.lines.inner { FlexTreeHeader a; }", "EXT-9"},
        {"g.rec { FlexIndentLabel a; FlexIndentLabel b; }", "EXT-18"},
        {R"(g.rec.Append(new FlexIndentLabel(), "c");)", "EXT-18"},
        {R"(g.rec.Append(new FlexHeader(), "late");)", "EXT-10"},
        {"g.rec.lines { FlexHeader a; }", "EXT-10"},
        {"var r = g.InsertRow(); print(r.GetHeaderColumn(1).Name, r.GetHeaderColumn(2) == null);", "a 1"},
    });
}

TEST_F(GridScript, RowObjectsRunOffTheEndsAndGoStale) {
    OpenFruit();
    ExpectAll({
        {"var r = g.GetRow(3); print(r.MoveNext(), r.End, r.Position); print(r.MoveNext(), r.MovePrev());",
         "0 1 -9010 1"},
        {"var r = g.GetRow(0); r.MovePrev(); print(r.Position); r.fruit.Value = 1;", "-900EXT-12"},
        {"var r = g.GetRow(1); g.DeleteRow(1); g.DeleteRow(0); print(r.InvalidState); r.MoveNext(); "
         "print(r.fruit);",
         "1fig"},
        {"var r = g.GetRow(0); var c = r.qty; g.rec { FlexLabel more; } print(r.InvalidState); "
         "print(c.Value);",
         "1EXT-12"},
        {"Array kept; kept[0] = g.GetRow(0); g.ClearRows(); print(kept[0].Position);", "EXT-12"},
        {"//.kept[0].MoveNext();", "EXT-12"},
        {"var n = 0; var r = g.InsertRow(5); while (!r.End) { r = g.DeleteRow(r.Position); n++; } print(n, "
         "g.RowCount);",
         "5 0"},
    });
}

TEST_F(GridScript, TheCursorFollowsRowsAndColumns) {
    OpenGrid(
        "FlexLabel a; FlexColumnSet s { FlexTextBox b; FlexLabel c; } FlexLabel d;",
        R"(CursorMove = $INPUTITEM; function OnCursorMoved(e) { print("moved", e.row.Position, e.col); })");
    ExpectAll({
        {"g.InsertRow(5);", "moved 0 1"},
        {"g.RowPosition = 2; g.RowPosition = 3; g.ColumnPosition = 2;", "moved 3 2"},
        {"g.InsertRow(2, 0); g.DeleteRow(0); print(g.RowPosition);", "4"},
        {"g.DeleteRow(4);", "moved 4 2"},
        {"g.DeleteRow(4);", "moved 3 2"},
        {"g.rec.a.Delete(); print(g.ColumnPosition);", "1"},
        {"g.rec.s.Delete();", "moved 3 0"},
        {"g.ClearRows();", "moved -901 -999"},
        {"g.InsertRow(2);", "moved 0 0"},
    });
    EXPECT_EQ(InTurn({Tap(20, RowY(1)), Tap(20, RowY(1))}), "Clicked:d1;moved 1 0Clicked:d1;");
}

TEST_F(GridScript, CellsStayWithTheirColumnWhenOthersComeAndGo) {
    OpenGrid("FlexColumnSet s { FlexLabel a; } FlexLabel b; FlexLabel many[2];");
    Load("1,2,3,4");
    EXPECT_EQ(Do(R"(g.rec.s { FlexLabel n { Value = "new"; } } g.rec.s.a.Delete(); g.GetRow().b = "x";
                    var d = new CSVDocument(); d << g; for (var i = 0; i < 4; i++) print(d.getCell(0, i) + " ");)"),
              "new x 3 4 ");
}

// A key can be looked at while a script goes on changing the grid.
TEST_F(GridScript, ACursorInAColumnThatDoesNotShowYetIsInNoCell) {
    OpenGrid("FlexLabel a;");
    bool takesText = true;
    device->Context().printOutput = [&](std::string_view) { takesText = grid->Cursor().Cell().has_value(); };
    Do("g.InsertRow(); g.rec { FlexTextBox late[9]; } g.ColumnPosition = 9; print(1);");
    EXPECT_FALSE(takesText);
    EXPECT_EQ(grid->Cursor().Spot().column, 9);
    EXPECT_TRUE(grid->Cursor().Cell());
}

TEST_F(GridScript, SortingIsStableByValueOrProperty) {
    OpenFruit();
    const std::pair<const char*, const char*> cases[] = {
        {"g.Sort(2);", "apple date pear fig "},
        {R"(g.Sort(2, "dq");)", "pear fig date apple "},
        {"g.Sort(1);", "apple date fig pear "},
        {R"(g.GetRow(2).fruit.Icon = 1; g.Sort(1, "d", "icon");)", "fig apple date pear "},
        {R"(g.Sort(0, "d");)", "date fig apple pear "},
    };
    for (const auto& [call, expected] : cases) {
        EXPECT_EQ(Do(call), "");
        EXPECT_EQ(Column("fruit"), expected) << call;
    }
}

TEST_F(GridScript, IndentSortPutsChildrenBehindTheirParentsAndCyclesLast) {
    OpenGrid("FlexIndentLabel node;");
    Load("loop,l,l\nb2,b2,b\nb,b,\nb1,b1,b\na,a,nobody\nb1x,x,b1", "node, node.key, NODE.ParentKey");
    Do("g.IndentSort();");
    EXPECT_EQ(Column("node"), "b b2 b1 b1x a loop ");
    Do("g.IndentSort(0);");
    EXPECT_EQ(Column("node"), "a b b1 b1x b2 loop ");
}

TEST_F(GridScript, NamedCsvColumnsGoToCellsAndProperties) {
    OpenGrid("FlexLabel a; FlexCheckButton b; FlexLabel:Number n;");
    Load("0,x,y,z,\"1,234.50\"", "B.Selected, stranger, a.Nothing, A, N");
    EXPECT_EQ(Value("g.GetRow().a, g.GetRow().b.Selected, g.GetRow().n, g.GetRow().b"), "z 0 1234.5 ");
}

TEST_F(GridScript, LoadedDatesCountAsTheirColumnShowsThem) {
    OpenGrid(R"(FlexLabel:Date a { Format = "DD.MM.YYYY"; } FlexLabel:Date b { Format = "MM/DD/YYYY"; }
                FlexLabel:Date c;)");
    Load("05.02.26,02/05/26,26.02.05\n2026-02-05,26/02/05,2026/02/05 24:00\n,2026/02/05,0000/00/00 00:20");
    EXPECT_EQ(Column("a"), "2026/02/05 2026/02/05  ");
    EXPECT_EQ(Column("b"), "2026/02/05  2026/02/05 ");
    EXPECT_EQ(Column("c"), "2026/02/05 2026/02/06 0000/00/00 00:20 ");
}

// Two nameless fields, and the third record cannot be read.
class FailingReader : public OzrObject {
public:
    using OzrObject::OzrObject;
    bool ReadProperty(int, OzrData& value) override { return value.SetInteger(2), true; }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override {
        if (id == 31) return result.SetString(std::to_string(++record_)), true;
        if (id == 33 || record_ == 2) return false;
        result.SetInteger(10 * record_ + arguments[0].Integer());
        return true;
    }

private:
    int record_ = 0;
};

TEST_F(GridScript, AReaderThatFailsLeavesWholeCountedRows) {
    OpenGrid("FlexLabel a; FlexLabel b;");
    {
        OzrContext& context = device->Context();
        const OzrContext::Locked locked(context);
        FailingReader reader(context, *context.Classes().FindClass("CSVDocument"), {});
        OzrData result;
        EXPECT_FALSE(
            LoadFromStream(context, FlexOperators()[1], *grid, OzrData::OfReference(&reader), result));
    }
    EXPECT_EQ(Value("g.RowCount"), "2");
    EXPECT_EQ(Column("b"), "1 11 ");
}

} // namespace
