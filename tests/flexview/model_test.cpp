// Groups, the tree and the lines, without a window.
#include "engine/core/value/ozr_locale.h"
#include "engine/flexview/model/flex_groups.h"
#include "engine/flexview/model/flex_lines.h"
#include "engine/flexview/model/flex_members.h"
#include "engine/flexview/model/flex_sort.h"

#include <gtest/gtest.h>

namespace {

class GridModel : public ::testing::Test {
protected:
    void Set(int row, const FlexColumn& column, int id, std::string_view text) {
        table.SetCellValue(*table.Rows()[row], column, id, OzrData::OfText(text), OzrLocale());
    }
    // One letter for each row; a blank stands for the empty text.
    void Fill(const FlexColumn& column, int id, std::string_view letters) {
        for (int row = 0; row < std::ssize(letters); row++)
            Set(row, column, id, letters.substr(row, letters[row] != ' '));
    }
    std::string Marks(const FlexColumn& column, bool FlexGroupState::* mark) const {
        std::string marks;
        for (int row = 0; row < table.RowCount(); row++)
            marks += table.CellAt(row, column).group.*mark ? 'x' : '.';
        return marks;
    }

    FlexColumn counted{FlexKind::GroupHeader}, tree{FlexKind::TreeHeader}, node{FlexKind::IndentLabel};
    FlexTable table;
    FlexIndentTree branches;
};

TEST_F(GridModel, OuterGroupsCutInnerOnes) {
    counted.groupCount = 3;
    table.SetColumns({&counted, &tree});
    table.InsertRows(0, 7);
    Fill(tree, FlexId::Value, "AABBBAA");
    MarkGroups(table);
    EXPECT_EQ(Marks(counted, &FlexGroupState::starts), "x..x..x");
    EXPECT_EQ(Marks(counted, &FlexGroupState::isFollowed), "xxxxxx.");
    EXPECT_EQ(Marks(tree, &FlexGroupState::starts), "x.xx.xx");
    EXPECT_EQ(Marks(tree, &FlexGroupState::ends), ".xx.xxx");
    EXPECT_EQ(Marks(tree, &FlexGroupState::isFollowed), "xx.xx..");

    FlexLines lines;
    table.CellAt(3, tree).group.isCollapsed = true;
    lines.Rebuild(table, branches, {.header = 10, .data = 100});
    EXPECT_EQ(lines.TotalHeight(), 5 * 10 + 5 * 100);
    EXPECT_EQ(lines.At(lines.Covering(329)), (FlexLine{3, 1}));
    EXPECT_EQ(lines.At(lines.Covering(330)), (FlexLine{5, 1}));
    EXPECT_TRUE(ExpandToRow(table, 4));
}

TEST_F(GridModel, AnOpenGroupStaysOpenWhenARowOfACollapsedOneJoinsIt) {
    table.SetColumns({&tree});
    table.InsertRows(0, 5);
    Fill(tree, FlexId::Value, "AAABB");
    MarkGroups(table);
    table.CellAt(3, tree).group.isCollapsed = true;
    Set(3, tree, FlexId::Value, "A");
    MarkGroups(table);
    EXPECT_EQ(Marks(tree, &FlexGroupState::isCollapsed), ".....");

    table.CellAt(4, tree).group.isCollapsed = true; // stays so under another name, and with a row more
    Set(4, tree, FlexId::Value, "C");
    MarkGroups(table);
    EXPECT_EQ(Marks(tree, &FlexGroupState::isCollapsed), "....x");
    Set(0, tree, FlexId::Value, "C");
    table.Reorder(std::vector<int>{1, 2, 3, 0, 4});
    MarkGroups(table);
    EXPECT_EQ(Marks(tree, &FlexGroupState::isCollapsed), "...x.");
}

TEST_F(GridModel, LinesGoOnTowardsLaterSiblings) {
    table.SetColumns({&node});
    table.InsertRows(0, 6);
    Fill(node, FlexId::Key, "abcdef");
    Fill(node, FlexId::ParentKey, " abcba");
    branches.Rebuild(table);
    EXPECT_EQ(branches.BranchOf(3).depth, 3);
    EXPECT_EQ(branches.BranchOf(3).linesGoingOn, (std::vector{1, 0}));
    EXPECT_EQ(branches.BranchOf(4).linesGoingOn, std::vector{0});
    EXPECT_EQ(branches.BranchOf(5).linesGoingOn, std::vector<int>());
    Fill(node, FlexId::Folding, "01");
    branches.Rebuild(table);
    EXPECT_FALSE(branches.HidesRows());
}

TEST_F(GridModel, AVeryDeepChainIsSorted) {
    constexpr int depth = 100000;
    table.SetColumns({&node});
    table.InsertRows(0, depth);
    for (int row = 0; row < depth; row++) {
        Set(row, node, FlexId::Key, std::to_string(row));
        Set(row, node, FlexId::ParentKey, std::to_string(row + 1));
    }
    SortRowsAsTree(table, node, {});
    branches.Rebuild(table);
    EXPECT_EQ(table.CellAt(depth - 1, node).prop.Key(), "0");
    EXPECT_EQ(branches.DepthOf(depth - 1), depth - 1);
}

} // namespace
