#include "designer/project/nodes/unsaved_files.h"

#include "designer/base/documents/document_area.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/documents/generic_file_doc.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"
#include "designer/project/nodes/pj_etc_file.h"

#include <QDir>
#include <QFileInfo>

namespace {

// The question gets the names. What comes back has a new copy, and so does what stays for later.
void Offer(const std::vector<FoundRescue>& found, const std::function<QString(const QString&)>& question,
           const std::function<bool(const RescuedText&)>& takeBack) {
    if (found.empty()) return;
    QStringList names;
    for (const FoundRescue& each : found) names << each.text.name;
    enum { open, drop, later };
    const int answer =
        AskChoice(question(names.join('\n')),
                  {Tr("project.openUnsaved"), Tr("project.dropUnsaved"), Tr("project.later")}, open);
    if (answer == later) return;
    for (const FoundRescue& each : found)
        if (answer == drop || takeBack(each.text)) QFile::remove(each.place);
}

bool TakeBack(const CAppRootNode& root, const RescuedText& text) {
    auto* document = qobject_cast<CGenericFileDoc*>(root.GetServices().documents.Active());
    return document && document->TakeRescued(text);
}

bool OpenLoose(CAppRootNode& root, const RescuedText& text) {
    const QFileInfo file(text.name);
    const bool hasPath = file.isAbsolute() && file.dir().exists(); // its project can have moved
    if (!hasPath || !root.OpenFileAtLine(text.name))
        root.ShowTextDocument(hasPath ? text.name : QString(), text.name, {}, false);
    if (TakeBack(root, text)) return true;
    root.ShowTextDocument({}, GetFileNameOfPath(text.name), {}, false); // beside what is newer
    return TakeBack(root, text);
}

} // namespace

void OfferUnsavedFiles(CProject& project) {
    Offer(
        FindRescued(project.Root().GetServices().places, project.FilePath()),
        [&](const QString& names) { return Tr("project.unsavedFiles", project.GetName(), names); },
        [&](const RescuedText& text) {
            const PjKind* kind = KindOfElement(text.kind);
            return kind && project.OpenUnsaved(kind->type, text);
        });
}

void OfferLooseFiles(CAppRootNode& root) {
    Offer(
        FindRescued(root.GetServices().places, {}),
        [](const QString& names) { return Tr("project.unsavedLoose", names); },
        [&](const RescuedText& text) { return OpenLoose(root, text); });
}

void KeepTextOfFormerFile(const CPjFile& file) {
    const std::string kept = file.KeptText();
    if (!kept.empty() && MayHaveFile(file.Project(), file.Path()) &&
        !file.File().Rescue({.project = file.Project().FilePath(),
                             .kind = file.Kind().element,
                             .name = file.Path(),
                             .version = {},
                             .content = kept}))
        file.File().GetLock().Delete();
}
