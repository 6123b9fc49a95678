// A grid of 100,000 rows and 10 columns: loading, scripts, sorting, and the way from an input to the picture.
#include "bench/measure.h"
#include "device/program/device_application.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/base/files/files.h"
#include "platform/base/system/allocator.h"
#include "platform/ui/controls/scrollbar.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/testinput.h"

#include <QApplication>
#include <malloc.h>

namespace {

constexpr int manyRows = 100000, columns = 10;

constexpr char form[] = R"(
CSVDocument source;
Form main { FlexView grid { Width = 480; Height = 600; FlexRecord rec {
    FlexIndentLabel c0; FlexLabel:Number c1; FlexTextBox c2; FlexLabel c3; FlexLabel c4;
    FlexLabel c5; FlexLabel c6; FlexLabel c7; FlexLabel c8; FlexLabel c9;
} } })";

class Bench {
public:
    explicit Bench(const std::string& file) : device_({.url = file}) {
        plat::SetSettleCheck([this] { return device_.Shell().IsIdle(); });
        device_.Start();
        if (!plat::Settle(60000)) std::abort();
        const OzrContext::Locked locked(device_.Context());
        grid_ =
            static_cast<OzrFlexView*>(device_.Context().Objects().FindObjectByPath("root.main.grid").get());
    }
    ~Bench() { plat::SetSettleCheck({}); }

    // Up to the painted grid.
    void Run(const std::string& statements) {
        device_.Context().RunSource("var g = //.main.grid; var d = //.source; var r, i;" + statements, {});
        if (!plat::Settle(60000)) std::abort();
    }
    void Time(const std::string& what, const std::string& statements) {
        Time(what, 1, [&](int) { Run(statements); });
    }
    static void Time(const std::string& what, int times, const std::function<void(int)>& work) {
        Report(what, MeanTime(times, work));
    }

    void TimeInput(int rows) {
        constexpr int times = 50;
        const std::string size = ", " + std::to_string(rows) + " rows";
        const plat::HWND window = grid_->GetWindowHandle();
        Run("while (g.RowCount > " + std::to_string(rows) +
            ") g.DeleteRow(0); g.RowPosition = g.RowCount - 1;");
        Time("a cursor key" + size, times,
             [&](int) { plat::PressKey(device_.Shell().View(), plat::VK_UP), plat::Settle(); });
        Time("a wheel step" + size, times,
             [&](int i) { plat::WheelAt(window, 9, 99, i % 2 ? 1 : -1), plat::Settle(); });
        Time("a thumb drag" + size, times, [&](int i) {
            const OzrContext::Locked locked(device_.Context());
            plat::SendMessage(window, plat::WM_VSCROLL,
                              plat::MAKEWPARAM(plat::SB_THUMBTRACK, i % 2 ? 30000 : 20000));
            plat::PaintNow(device_.Shell().View());
        });
        Time("one changed cell" + size, times,
             [&](int i) { Run("g.GetRow(-1).c2 = " + std::to_string(i) + ";"); });
    }

private:
    DeviceApplication device_;
    OzrFlexView* grid_ = nullptr;
};

size_t BytesInUse() {
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}

void TimeRows(Bench& bench, int rows) {
    const std::string count = std::to_string(rows);
    bench.Run("g.ClearRows();");
    const size_t before = BytesInUse();
    bench.Time("InsertRow(), " + count + " times", "for (i = 0; i < " + count + "; i++) g.InsertRow();");
    if (rows == manyRows)
        Report("a cell", static_cast<double>((BytesInUse() - before) / rows / columns), "bytes");
    bench.Time("GetRow(i).Position, " + count + " times",
               "for (i = 0; i < " + count + "; i++) r = g.GetRow(i).Position;");
}

void TimeCells(Bench& bench) {
    const std::string rows = std::to_string(manyRows);
    std::string toDocument, toGrid;
    for (int column = 0; column < columns; column++) {
        toDocument += "d.setCell(i, " + std::to_string(column) + ", i * 7919 % " + rows + ");";
        toGrid += "r.c" + std::to_string(column) + ".Value = i * 7919 % " + rows + ";";
    }
    bench.Run("d << g;");
    bench.Time("every cell of a CSVDocument", "for (i = 0; i < " + rows + "; i++) {" + toDocument + "}");
    bench.Time("every cell of the grid",
               "r = g.GetRow(); for (i = 0; i < " + rows + "; i++) {" + toGrid + "r.MoveNext(); }");
    bench.Time("<< from the document", "g << d;");
}

void TimeSorting(Bench& bench) {
    bench.Time("Sort by a text", "g.Sort(2);");
    bench.Time("Sort by a number", "g.Sort(1);");
    bench.Run("for (r = g.GetRow(); !r.End; r.MoveNext()) { r.c0.Key = r.c1 + 0; r.c0.ParentKey = Int(r.c1 / "
              "10) - 1; } g.Sort(2);");
    bench.Time("IndentSort of a wide tree, siblings by a text", "g.IndentSort(2);");
    bench.Run("for (r = g.GetRow(); !r.End; r.MoveNext()) r.c0.ParentKey = r.c1 - 1;");
    bench.Time("IndentSort of one chain", "g.IndentSort();");
    bench.Run("g.rec.c0.ParentKey = \"\";");
}

} // namespace

int main(int count, char** words) {
    plat::KeepFreedMemory();
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");
    QApplication application(count, words);
    const plat::TempFolder folder;
    const std::string file = folder.Name() + "/grid.ozr";
    (void)plat::WriteFile(file, form);
    Bench bench(file);
    // Once beforehand: else the system's time for handing out fresh memory would be counted for some and not
    // others.
    bench.Time("InsertRow(100000) and a text in each cell, first time",
               "g.InsertRow(100000); for (r = g.GetRow(); !r.End; r.MoveNext()) for (i = 0; i < 10; i++) "
               "r.GetColumn(i).Value = 100 + i; d << g;");
    TimeRows(bench, manyRows / 10);
    TimeRows(bench, manyRows);
    TimeCells(bench);
    TimeSorting(bench);
    bench.TimeInput(manyRows);
    bench.TimeInput(100);
    return 0;
}
