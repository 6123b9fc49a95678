#include "designer/editor/search/find_in_files.h"

#include "designer/base/files/encodings.h"
#include "designer/base/output.h"
#include "designer/base/programs/launcher.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/search/grep_dlg.h"
#include "designer/editor/search/search_request.h"

#include <QFileInfo>

namespace {

constexpr int notFound = 9, notStarted = 403;

void RunSearch(const Services& services, const QString& text, const CGrepDlg& asked) {
    services.output.Clear(OutputPage::Search);
    services.output.Output({.text = Tr("search.searching", text), .page = OutputPage::Search});
    ProgramCall call{services.places.programFolder + "/yoxgrep",
                     {text, asked.Folder(), asked.FileTypes().isEmpty() ? "*.*" : asked.FileTypes()}};
    const SearchOptions options = asked.Options();
    for (const bool isOn :
         {options.matchCase, options.wholeWord, options.isExpression, asked.IncludesSubfolders()})
        call.arguments << (isOn ? "1" : "0");
    const CapturedRun run = LaunchProcessWithPipe(call, services.output, OutputSource::Search);
    if (!run.hasStarted) CErrorMessage::ShowMessage(notStarted, call.program, run.text);
}

} // namespace

void FindInFiles(EditorContext& context, const QString& text, const QString& folder) {
    DesignerSettings& settings = context.services.settings;
    const bool isOneLine = !text.contains('\n') && !text.contains('\r');
    CGrepDlg dialog(context.services.window, isOneLine ? text : QString(),
                    QFileInfo(folder).isDir() ? folder : QString(), context.search, settings);
    if (!RunDialog(dialog)) return;
    context.search.includesSubfolders = dialog.IncludesSubfolders();
    context.search.options = dialog.Options();
    settings.findFiles.Push(dialog.FileTypes());
    settings.findFolders.Push(dialog.Folder());
    settings.findTexts.Push(dialog.Text());

    const std::optional<std::string> sought = ExpandSearchText(dialog.Text(), dialog.Options());
    if (!sought || sought->find('\0') != sought->npos) // no argument can hold these
        CErrorMessage::ShowMessage(notFound, dialog.Text());
    else if (!sought->empty())
        RunSearch(context.services, FromUtf8(*sought), dialog);
}
