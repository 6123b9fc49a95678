#include "designer/base/documents/document_area.h"
#include "designer/base/files/paths.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/frame/tools/gen_doc_dlg.h"
#include "designer/frame/tools/user_tools.h"
#include "designer/frame/wiring/rooms.h"
#include "designer/project/model/project.h"
#include "designer/project/project_room.h"

namespace {

constexpr CommandRow toolRows[] = {{"tools.generate", "documents", "", "tools:210"}};

const DocumentGenerator* ChosenGenerator(const Services& services) {
    return services.extensions.Generator(services.settings.documentExtension);
}

// With a script active, only for its file.
CPjFile* FileToDocument(const Services& services, ProjectRoom& projects) {
    CPjFile* file = projects.FileOf(services.documents.Active());
    return file && file->IsScript() ? file : nullptr;
}

void GenerateDocuments(const Services& services, ProjectRoom& projects) {
    const DocumentGenerator& generator = *ChosenGenerator(services);
    CPjFile* only = FileToDocument(services, projects);
    const QString name = only ? only->CPjFile::ItemText() : QString(); // a new file has no path
    const QString all = Tr("generate.wholeProject", projects.SelectedNode()->OwningProject()->GetName());
    CGenDocDlg dialog(generator, only ? name : all, &services.window);
    if (!RunDialog(dialog) || !projects.SelectedNode()) return;
    CProject& project = only ? only->Project() : *projects.SelectedNode()->OwningProject();
    DocumentRequest request = dialog.Request();
    request.project = project.GetProjectInfo();
    request.generator = services.settings.documentExtension;
    request.onlyFile = only && only->HasPath() ? only->Path() : name;
    const bool hasFolder = CreateFolderTree(request.outputFolder);
    if (!hasFolder)
        services.output.Line(request.outputFolder + ": " + Tr("project.folderNotMade"), OutputStyle::Failure);
    const bool isDone = hasFolder && generator.GenerateDocuments(request, services.output, [&] {
        return std::ranges::all_of(only ? std::vector{only} : project.Files(),
                                   [&](CPjFile* file) { return file->GenerateDocument(request); });
    });
    services.output.Line(Tr("generator.title") + " : " + Tr(isDone ? "generator.done" : "generator.failed"),
                         isDone ? OutputStyle::Success : OutputStyle::Failure);
}

} // namespace

void WireTools(Rooms& rooms) {
    const Services& services = rooms.GetServices();
    ProjectRoom& projects = rooms.Get<ProjectRoom>();
    UserTools& tools = rooms.Make<UserTools>(services);
    projects.View().UserTools().run = [&](int tool, const QStringList& paths) {
        for (const QString& path : paths) {
            if (!tools.RunUserTool(tool, path)) break;
        }
    };
    services.commands.Add(toolRows);
    services.commands.Bind(
        "tools.generate", [&] { GenerateDocuments(services, projects); },
        [&] { return projects.SelectedNode() && ChosenGenerator(services); });
}
