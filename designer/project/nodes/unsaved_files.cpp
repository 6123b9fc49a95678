#include "designer/project/nodes/unsaved_files.h"

#include "designer/base/documents/document_area.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/documents/generic_file_doc.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/nodes/pj_etc_file.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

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
    if (!document || !document->TakeRescued(text)) return false;
    document->KeepText();
    return true;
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

// As under the file's new name, when nothing was unsaved.
bool IsInProject(const std::string& text, CProject& project) {
    return std::ranges::any_of(project.Files(), [&](const CPjFile* each) {
        const auto* file = dynamic_cast<const CPjEtcFile*>(each);
        return file && file->TextOf(ReadFileToString(file->Path(), true).value_or("")) == text;
    });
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
    CProject& project = file.Project();
    const auto* text = dynamic_cast<const CPjEtcFile*>(&file);
    if (!text || !text->HasKeptText() || !text->MayShareText() || file.FindDocument()) return;
    const LockFile lock = file.File().GetLock();
    std::string kept = lock.Read().value_or(LockFile::Content()).text;
    if (IsInProject(kept, project)) return;
    const std::string_view mark = ByteOrderMark(encodingUtf8);
    if (file.GetNodeType() != NodeType::Image && !kept.starts_with(mark)) kept.insert(0, mark);
    const std::error_code error =
        KeepForOffer(file.Root().GetServices().places, {.project = project.FilePath(),
                                                        .kind = file.Kind().element,
                                                        .name = file.Path(),
                                                        .bytes = std::move(kept),
                                                        .time = QFileInfo(lock.Path()).lastModified()});
    if (error)
        file.Root().Output().Line(Tr("project.keptText", lock.Path()), OutputStyle::Failure);
    else
        lock.Delete();
}

void TakeLockOfFormerName(const CPjFile& file, const QString& formerName) {
    const QString name = GetFileNameOfPath(file.RelativeUrlPath()),
                  formerPath = GetFolderOfPath(file.Path()) + formerName;
    if (formerName == name || file.FindDocument()) return;
    const bool isLike = formerName.compare(name, Qt::CaseInsensitive) == 0 && !QFileInfo::exists(formerPath);
    if (!isLike && formerPath != file.Path()) return;
    const LockFile former(formerPath);
    if (former.ReadOwner() == file.File().UserIdentity())
        QFile::rename(former.Path(), file.File().GetLock().Path()); // which never takes another one's place
}

void NameKeptTexts(CProject& project) {
    for (const CPjFile* file : project.Files())
        if (file->HasKeptText())
            project.Root().Output().Line(Tr("project.keptText", file->Path()), OutputStyle::Failure);
}
