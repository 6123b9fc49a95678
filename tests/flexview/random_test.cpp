// A random mix of script calls, clicks and keys, beside a plain table. GRID_STEPS makes it longer.
#include "engine/flexview/editors/flex_editor.h"
#include "tests/flexview/grid_fixture.h"

#include <random>

namespace {

using namespace plat;

// A person's entries reach the plain table by the grid's events.
constexpr char declaration[] = R"(//.main { FlexView grid { Width = 300; Height = 120; CursorMove = 7;
    FlexRecord rec { FlexTreeHeader t { Width = 20; TitleResize = 1; } FlexIndentLabel id { Width = 40; }
                     FlexTextBox text { Width = 50; TitleResize = 1; } FlexColumnSet set { Width = 150; }
        function OnTextChanged(e) { if (e.From.Name == "text") print(Str(e.row.id) + "=" + Str(e.row.text) + ";"); } } } })";

class GridRandom : public GridTest {
protected:
    struct Row {
        std::string id, text;
    };

    int Below(size_t limit) { return static_cast<int>(random() % limit); }
    std::string AnyRow() { return std::to_string(row = Below(plain.size())); }

    void Begin() {
        Run(declaration);
        grid = &static_cast<OzrFlexView&>(Find("root.main.grid"));
        window = grid->GetWindowHandle();
        plain.clear();
    }

    void TakeEntries(const std::string& log) {
        for (size_t at = 0, equals; (equals = log.find('=', at)) != std::string::npos;
             at = log.find(';', at) + 1)
            for (Row& each : plain)
                if (each.id == log.substr(at, equals - at))
                    each.text = log.substr(equals + 1, log.find(';', at) - equals - 1);
    }

    std::string ChangeRows() {
        const std::string number = std::to_string(1000 + Below(9000)), id = std::to_string(++made);
        switch (plain.empty() ? 0 : Below(11)) {
        case 0:
        case 1:
        case 2:
            row = Below(plain.size() + 1);
            plain.insert(plain.begin() + row, {id, ""});
            return "g.InsertRow(1, " + std::to_string(row) + ") { id = " + id +
                   "; t = " + std::to_string(Below(2)) + "; id.Key = " + std::to_string(Below(3)) +
                   "; id.ParentKey = " + std::to_string(Below(3)) + "; }";
        case 3:
        case 4: {
            const std::string call = "g.DeleteRow(" + AnyRow() + ");";
            plain.erase(plain.begin() + row);
            return call;
        }
        case 5: std::ranges::stable_sort(plain, {}, &Row::text); return "g.Sort(2);";
        case 6: return "g.RowPosition = " + AnyRow() + ";";
        case 7: return "g.SetScrollPos(" + AnyRow() + ");";
        case 8: return "g.GetRow(" + AnyRow() + ").id.Folding = " + std::to_string(Below(3) > 0) + ";";
        default: {
            const std::string call = "g.GetRow(" + AnyRow() + ").text = " + number + ";";
            plain[row].text = number;
            return call;
        }
        }
    }

    std::string ChangeColumns() {
        const std::string kinds[] = {"FlexButton", "FlexCheckButton", "FlexListBox", "FlexTextBox"};
        switch (Below(9)) {
        case 0: return "g.rec.set.DeleteChild();";
        case 1: return "g.rec.set.Delete(); g.rec { FlexColumnSet set { Width = 150; } }";
        case 2: return "g.rec.Height = " + std::to_string(Below(4) * 10) + ";";
        case 3: return "g.rec.text.Width = " + std::to_string(Below(2) * 50) + ";";
        default:
            return "g.rec.set { " + kinds[Below(4)] + " c" + std::to_string(++made) + " { Width = 30; } }";
        }
    }

    void ActAsPerson() {
        constexpr int keys[] = {VK_UP,     VK_DOWN,  VK_LEFT,   VK_RIGHT, VK_RETURN,
                                VK_ESCAPE, VK_SPACE, VK_DELETE, VK_NEXT,  VK_F1 + 1};
        const int x = Below(280), y = Below(100);
        switch (Below(9)) {
        case 0: // held in an editor, it would open the menu
            return Editor() ? ClickAt(window, x, y) : PressMouseAt(window, x, y);
        case 1: return ReleaseMouseAt(window, x, y);
        case 2: return MoveMouseTo(window, x, y, true);
        case 3: return WheelAt(window, x, y, Below(3) - 1);
        case 4: return DoubleClickAt(window, x, y);
        case 5: return TypeText(device->Shell().View(), u"ab");
        default: return PressKey(device->Shell().View(), keys[Below(std::size(keys))]);
        }
    }

    // Nobody can mean what does not show. What was being typed there is still stored.
    std::vector<std::pair<FlexRowRef, std::string>> HiddenTexts() {
        const OzrContext::Locked locked(device->Context());
        std::vector<std::pair<FlexRowRef, std::string>> hidden;
        const FlexTable& table = grid->Table();
        const FlexColumn& text = *table.Columns()[2];
        const FlexEditor* editor = grid->Editing().Editor();
        for (int index = 0; index < table.RowCount(); index++) {
            const FlexRowRef& each = table.Rows()[index];
            const bool shows = grid->Lines().Shows({index}) && grid->Layout().data[1]->IsShown();
            if (!shows && !(editor && editor->Target().row == each))
                hidden.emplace_back(each, each->CellOf(text).prop.value.GetText());
        }
        return hidden;
    }

    void ExpectSameValues() {
        const OzrContext::Locked locked(device->Context());
        const FlexTable& table = grid->Table();
        ASSERT_EQ(table.RowCount(), std::ssize(plain));
        for (int index = 0; index < table.RowCount(); index++) {
            ASSERT_EQ(table.CellAt(index, *table.Columns()[1]).prop.value.GetText(), plain[index].id);
            ASSERT_EQ(table.CellAt(index, *table.Columns()[2]).prop.value.GetText(), plain[index].text);
        }
    }

    std::mt19937 random{static_cast<unsigned>(::testing::UnitTest::GetInstance()->random_seed() *
                                              !!std::getenv("GRID_STEPS"))};
    std::vector<Row> plain;
    int row = 0, made = 0;
};

TEST_F(GridRandom, ValuesAgreeWithAPlainTable) {
    const char* wanted = std::getenv("GRID_STEPS");
    OpenSource("Form main {}");
    Begin();
    for (int step = wanted ? std::atoi(wanted) : 300; step > 0 && !HasFailure(); step--) {
        for (int i = Below(3); i > 0; i--) {
            const auto hidden = HiddenTexts();
            ActAsPerson();
            TakeEntries(Log());
            for (const auto& [each, text] : hidden)
                ASSERT_EQ(each->CellOf(*grid->Table().Columns()[2]).prop.value.GetText(), text);
        }
        if (Below(100) == 0) {
            constexpr const char* endings[] = {"g.rec.Delete();", "g.ClearRows();", ""};
            Do(endings[Below(3)]);
            Do("g.Delete();");
            Begin();
        }
        std::string calls;
        for (int i = Below(3); i > 0; i--) calls += Below(5) ? ChangeRows() : ChangeColumns();
        const std::string log = Do(calls);
        EXPECT_TRUE(log.empty() || log.ends_with(';')) << calls << log; // else it is an error
        TakeEntries(log);
        ExpectSameValues();
    }
}

} // namespace
