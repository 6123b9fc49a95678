// A form with one grid, whose events are written into a log.
#pragma once

#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/window/input.h"
#include "tests/display/form_fixture.h"

#include <numeric>

class GridTest : public FormTest {
protected:
    // The grid is 300 by 120: the titles and five rows. Scripts know it as g.
    void OpenGrid(const std::string& columns, const std::string& ofGrid = {},
                  Edition edition = Edition::Run) {
        std::string handlers;
        for (const char* name : {"Clicked", "RClicked", "DoubleClicked", "Pushed", "CheckChanged",
                                 "TextChanged", "SelectChanged"})
            handlers += Replaced(
                R"(function On@(e) { print("@:" + e.From.Name + Str(e.row.Position) + ";"); })", name);
        for (const char* name : {"TitleLClicked", "TitleRClicked", "TitleDClicked"})
            handlers += Replaced(R"(function On@(e) { print("@:" + e.From.Name + ";"); })", name);
        OpenSource("Form main { FlexView grid { Width = 300; Height = 120;" + ofGrid + "FlexRecord rec {" +
                       columns + "}" + handlers + "} Button other { Y = 200; } }",
                   edition);
        grid = &static_cast<OzrFlexView&>(Find("root.main.grid"));
        window = grid->GetWindowHandle();
        printed.clear();
    }

    // What the statements print, or the error that they raise.
    std::string Do(const std::string& statements) {
        Run("var g = //.main.grid; try {" + statements +
            R"(} catch (e) { print(e.method + "-" + Str(e.code)); })");
        return Log();
    }
    std::string Value(const std::string& expression) { return Do("print(" + expression + ");"); }
    void Load(const std::string& lines, const std::string& names = {}) {
        const std::string head = names.empty() ? "" : "(" + names + ")";
        EXPECT_EQ(Do("var d = csv " + head + "{\n" + lines + "\n}; g << d;"), "");
    }
    std::string Column(const std::string& cell) {
        return Do("for (var r = g.GetRow(); !r.End; r.MoveNext()) print(Str(r." + cell + ") + \" \");");
    }
    std::string Cursor() { return Value("g.RowPosition, g.ColumnPosition"); }

    std::string Log() {
        EXPECT_TRUE(plat::Settle());
        return std::exchange(printed, {});
    }
    std::string Press(int key, bool shift = false, bool ctrl = false) {
        plat::PressKey(device->Shell().View(), key, shift, ctrl);
        return Log();
    }
    std::string Tap(int x, int y, int button = 1) {
        plat::ClickAt(window, x, y, button);
        return Log();
    }
    // A list is worked out from left to right; a sum is not.
    static std::string InTurn(std::initializer_list<std::string> logs) {
        return std::accumulate(logs.begin(), logs.end(), std::string());
    }
    static int RowY(int row) { return 30 + 20 * row; }
    plat::HWND Editor() const { return grid->Editing().Window(); }
    plat::RECT EditorPlace() const { return plat::MapRect({}, window, plat::GetWindowRect(Editor())); }
    QRgb ColorAt(int x, int y) const { return plat::Grab(window).pixel(x, y) & 0xFFFFFF; }

    OzrFlexView* grid = nullptr;
    plat::HWND window;

private:
    static std::string Replaced(std::string text, const std::string& name) {
        for (size_t at; (at = text.find('@')) != std::string::npos;) text.replace(at, 1, name);
        return text;
    }
};
