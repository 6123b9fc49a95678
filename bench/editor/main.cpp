// The editors in the real main window, without a screen: a script of 1 MB and a binary file of 100 MB.
#include "bench/designer_home.h"
#include "bench/measure.h"
#include "designer/base/documents/document_area.h"
#include "designer/editor/documents/generic_file_doc.h"
#include "designer/editor/editor_room.h"
#include "designer/editor/pane/scintilla.h"
#include "designer/editor/script_file.h"
#include "designer/frame/application/yox_designer_app.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/script/classes/ozr_class_manager_p.h"

#include <QApplication>
#include <QKeyEvent>

namespace {

struct Script final : IScriptFile {
    ::ClassModel ClassModel() const override { return classes; }
    OzrObject* GetRootObject() override { return nullptr; }
    bool ApplySourceText(std::string_view, bool) override { return true; }
    void ReportMissingMark() override {}
    ProjectInfo GetProjectInfo() const override { return {}; }
    QString KindName() const override { return "form"; }

    ::ClassModel classes = OzrClassManagerP::BuiltIn({});
};

// Until all is painted; the best of some rounds, with what tidies up between them.
void MeasureEditing(
    const char* name, int rounds, const std::function<void()>& work,
    const std::function<void()>& tidy = [] {}) {
    double best = 1e9;
    for (int round = 0; round < rounds; ++round) {
        best = std::min(best, BestTime(1, [&] { work(), QCoreApplication::processEvents(); }));
        tidy();
        QCoreApplication::processEvents();
    }
    Report(name, best);
}

std::string LongScript() {
    std::string text = "Form Main {\r\n";
    for (int i = 0; i < 10'000; ++i)
        text += "\tButton B" + std::to_string(i) +
                " {\r\n\t\tTitle = \"needle\"; /* \x82\xA0 */\r\n"
                "\t\tfunction OnTouch(e) { if (e.From) { X = 1; } }\r\n\t}\r\n";
    return text + "\t";
}

void Type(QWidget& pane, int key, const QString& text = {}) {
    QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, text);
    QCoreApplication::sendEvent(&pane, &press);
}

class Bench {
public:
    explicit Bench(EditorContext& context) : context_(context) {}

    void Scripts() {
        MeasureEditing("an empty editor opens", 5, [&] { Open("a.ozr", {}); }, [&] { Close(); });
        const std::string text = LongScript();
        const auto openAndColour = [&] {
            Open("a.ozr", text);
            Pane().StyleUpTo(Pane().GetLength());
        };
        MeasureEditing("1 MB opens and is coloured", 3, openAndColour, [&] { Close(); });
        openAndColour();
        MeasureEditing("a key in the first line", 20, [&] { Type(Pane(), Qt::Key_A, "a"); });
        Pane().Send(Sci::SCI_DOCUMENTEND);
        MeasureEditing("a key in the last line", 20, [&] { Type(Pane(), Qt::Key_A, "a"); });
        MeasureList("the list after a point", " B9000");
        MeasureList("the same with 10,000 names", " this");
        context_.search = {"needle", "thread, longer"};
        MeasureEditing(
            "10,000 replacements", 3, [&] { Pane().Search().ReplaceAll(false); },
            [&] { document_->Editor().Undo(); });
        Close();
    }

    void Bytes() {
        constexpr size_t size = 100 << 20;
        std::string bytes(size, '\0');
        for (size_t i = 0; i < size; ++i) bytes[i] = static_cast<char>(i * 2654435761u >> 13);
        MeasureEditing("100 MB open as bytes", 1, [&] { Open("a.bin", std::move(bytes)); }, [&] { Close(); });
        Report("the program's peak of memory", PeakMegabytes(), "MB");
    }

private:
    void MeasureList(const char* name, std::string_view path) {
        document_->Editor().AddText(path);
        MeasureEditing(
            name, 5, [&] { Type(Pane(), Qt::Key_Period, "."); },
            [&] {
                if (!Pane().Send(Sci::SCI_AUTOCACTIVE)) std::puts("  no list!");
                Type(Pane(), Qt::Key_Escape);
                Type(Pane(), Qt::Key_Backspace);
            });
    }

    void Open(const QString& name, std::string bytes) {
        auto document = std::make_unique<CGenericFileDoc>(context_);
        document_ = document.get();
        document->SetFileInfo(name, false, name.endsWith(".ozr") ? encodingSjis : encodingPlain);
        document->SetContent(std::move(bytes));
        document->Editor().SetSourceFile(&script_);
        context_.services.documents.Open(MakeFrame(std::move(document)));
    }
    void Close() { context_.services.documents.CloseWithoutAsking(*document_); }
    CScintilla& Pane() const { return *document_->Frame()->findChild<CScintilla*>("mainPane"); }

    EditorContext& context_;
    Script script_;
    CGenericFileDoc* document_ = nullptr;
};

} // namespace

int main(int count, char** arguments) {
    const DesignerHome home;
    const QApplication qt(count, arguments);
    CYoxDesignerApp designer(QCoreApplication::applicationDirPath());
    if (designer.InitInstance({})) return 1;
    Bench bench(designer.GetRooms().Get<EditorRoom>().Context());
    bench.Scripts();
    bench.Bytes();
}
