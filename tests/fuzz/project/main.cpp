#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/help.h"
#include "designer/base/panes.h"
#include "designer/base/status_bar.h"
#include "designer/editor/editor_context.h"
#include "designer/project/files/device_profile.h"
#include "designer/project/files/exchange_files.h"
#include "designer/project/files/older_format.h"
#include "designer/project/files/workspace_reader.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "tests/fuzz/fuzzer_qt.h"

using namespace std::string_literals;

namespace {

// A frame that shows nothing, and turns every message away.
class NoFrame : DialogRejecter, IOutput, IStatusBar, IHelp, IPanes {
public:
    CAppRootNode& Root() { return root_; }

private:
    void Output(const OUTPUTMSG&) override {}
    void Clear(OutputPage) override {}
    void AddPage(OutputPage, QWidget*) override {}
    void ShowPage(OutputPage) override {}
    void SetStatusText(const QString&) override {}
    void SetRestingText(const QString&) override {}
    void SetStatusTexts(const QString&, const QString&, const QString&) override {}
    void SetOverwrite(bool) override {}
    void ShowHelp(const QString&) override {}
    void AddContent(Pane, QWidget*) override {}
    void ShowContent(Pane, QWidget*) override {}
    void SetSubject(Pane, const QString&) override {}
    void ShowPane(Pane, bool) override {}
    bool IsPaneVisible(Pane) const override { return false; }
    QToolBar& Bar(std::string_view) override { std::abort(); }
    void SwitchLayout(BarLayout) override {}

    DocumentArea documents_;
    Commands commands_{documents_};
    DesignerSettings settings_;
    Extensions extensions_;
    Places places_;
    Services services_{documents_, commands_, settings_,  *this,       *this,
                       *this,      *this,     documents_, extensions_, places_};
    EditorContext editors_{services_};
    CAppRootNode root_{editors_};
};

CAppRootNode& Root() {
    static NoFrame* const frame = (StartQtForFuzzing(), new NoFrame);
    return frame->Root();
}

const std::string workspace =
    "<YoxDesigner fileversion='04.05.00'><project name='a' startup='true'><tool no='1'/><color no='1' r='2'/>"
    "<archive key='YknTEOsxJ0Q='/><naming class='B' object='b'/><compatible product='YBVS' version='1.2.4'/>"
    "<initialscaling font='1.5'/><files><ozrfolder><userfolder name='u'><ozrfile "
    "path='a\\b.ozr'/></userfolder>"
    "</ozrfolder><form name='f' path='f' open='true' x='1' width='9' height='9'/><ozafile path='z'/>"
    "<bmfolder><userfolder><bookmark name='/'/></userfolder></bmfolder></files></project></YoxDesigner>";
const FuzzCase::Texts markup = {"<bmfolder/>",       "<userfolder/>", "<ozrfolder/>", "<bookmark/>",
                                "<file path='..'/>", "&#9;",          "&quot;",       "-1",
                                "99999999999",       "1e999"};

bool Read(CProject& project, const std::string& shared, const std::string& side) {
    using enum WorkspaceReader::Result;
    return WorkspaceReader(project, WorkspaceFile::Project).Read(shared, {}) != Failed &&
           WorkspaceReader(project, WorkspaceFile::Side).Read(side, {}) != Failed;
}

// Whatever was read is written so that it can be read again.
bool WorkspaceComesBack(const std::string& bytes) {
    CProject first(Root()), second(Root());
    if (!StoredElement::Parse(bytes) || !Read(first, bytes, bytes)) return true;
    const std::string shared = first.WorkspaceText(WorkspaceFile::Project);
    return Read(second, shared, first.WorkspaceText(WorkspaceFile::Side)) &&
           second.Files().size() == first.Files().size() && second.GetName() == first.GetName();
}

bool ProfileComesBack(const std::string& bytes) {
    PROFILESET first, second;
    if (!ReadProfile(bytes, 31, first)) return true;
    return ReadProfile(ProfileText(first, 0x8300), 31, second) && first.menuMode == second.menuMode &&
           first.verticalWidth == second.verticalWidth && first.fixedFont == second.fixedFont;
}

bool PaletteAndNamesComeBack(const std::string& bytes) {
    const StoredElement document = StoredElement::Parse(bytes);
    PaletteColors first = DefaultPalette(), second{};
    ReadPalette(document, first);
    ReadPalette(StoredElement::Parse(PaletteText(first)), second);
    ClassNamings namings = ReadNamings(document);
    std::erase_if(namings, [](const auto& naming) { return naming.second.isEmpty(); });
    return first == second && ReadNamings(StoredElement::Parse(NamingText(namings))) == namings;
}

bool OlderFilesStayWithinTheirSize(const std::string& bytes) {
    KindOfLegacyDesign(bytes);
    return ReadIniProject(bytes).value_or(IniProject()).forms.size() <= std::ssize(bytes) &&
           ReadLinkFile(bytes).folders.size() <= std::ssize(bytes);
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    const FuzzCase::Texts older = {
        "[Header]\r\nVersion=1\r\n[General]\r\nMaxForm=2\r\n[DesignFilePath]\r\nForm1=\"a\"",
        "\1\0\0\0abcdefgh\2\0\0\0\2/a\0\xFF\2\0/b\0"s, "YDF\0"s + std::string(140, '\1')};
    return {
        {"Workspace", {workspace}, markup, WorkspaceComesBack, 3'000},
        {"Profile", {ProfileText({}, 0x452)}, markup, ProfileComesBack},
        {"PaletteAndNames", {workspace}, markup, PaletteAndNamesComeBack, 1'000},
        {"OlderFiles",
         older,
         {"\xFF\xFF\xFF\xFF", "[", "=", "\n", "99999999999"},
         OlderFilesStayWithinTheirSize},
    };
}
