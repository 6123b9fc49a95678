#include "designer/editor/documents/doc_base.h"

#include "designer/base/extensions/extensions.h"
#include "designer/base/files/paths.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/editor_context.h"

#include <QDir>
#include <QFileInfo>

CDocBase::CDocBase(EditorContext& context, IFileNode& node)
    : CGenericFileDoc(context, node.Stored()), node_(node) {}

QString CDocBase::FileTitle() const {
    return Path().isEmpty() ? Tr("editor.untitled") : GetFileNameOfPath(Path());
}

void CDocBase::FollowFile() {
    if (!IsGuarded()) node_.FollowName();
    CGenericFileDoc::FollowFile();
}

void CDocBase::RefreshTitle() {
    SetTitle(node_.ProjectTitle() + ':' + NameInTitle(), ' ' + TitleMarks());
    if (TabIcon().isNull()) SetTabIcon(FileIcon(Path().isEmpty() ? node_.NodeName() : Path()));
}

TabName CDocBase::NameOnTab() const {
    return {FileTitle(), node_.ProjectTitle(), IsWriteProtected()};
}

QString CDocBase::SearchFolder() const {
    return QDir::cleanPath(node_.GetProjectInfo().folder);
}

FileRequest CDocBase::SaveRequest() const {
    const QString name = Path().isEmpty() ? ProposedName(node_.NodeName()) : Path();
    return {.title = WithoutMnemonic(Tr("file.saveAs")),
            .folder = SearchFolder(),
            .name = name,
            .filters = {Tr("editor.textFiles"), Tr("editor.xmlFiles"), Tr("editor.allFiles")},
            .filter = GetFileExtension(name).startsWith("xml", Qt::CaseInsensitive) ? 1 : 0};
}

std::optional<QString> CDocBase::AskSavePath() {
    const std::optional<QString> path = AskFileToSave(SaveRequest());
    if (!path) return {};
    if (IsWriteProtected() && QFileInfo(*path) == QFileInfo(Path()))
        ShowBox(Tr("editor.cannotOverwrite"));
    else if (node_.IsFileOfProject(*path))
        CErrorMessage::ShowMessage(101, *path);
    else if (node_.CanHoldPath(*path))
        return path;
    return {};
}

RescuedText CDocBase::RescueLabel() const {
    return {.project = node_.GetProjectInfo().path,
            .kind = node_.KindElement(),
            .name = Path().isEmpty() ? node_.NodeName() : Path()};
}

void CDocBase::OnCloseDocument() {
    CGenericFileDoc::OnCloseDocument();
    node_.OnDocumentClosed();
}

std::optional<CommandState> CDocBase::StateOf(std::string_view command) {
    if (command != "run.fromFile") return CGenericFileDoc::StateOf(command);
    return CommandState{Context().runs && Context().runs->CanRunFromFile()};
}

void CDocBase::Execute(std::string_view command) {
    if (command != "run.fromFile") return CGenericFileDoc::Execute(command);
    if (Path().isEmpty() && !Save()) return; // a new one gets its name first
    Context().runs->RunFromFile(node_, GetRelativePath(SearchFolder(), Path()));
}
