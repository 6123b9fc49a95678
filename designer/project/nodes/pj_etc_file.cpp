#include "designer/project/nodes/pj_etc_file.h"

#include "designer/base/documents/child_frame_base.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/files/file_kinds.h"
#include "designer/base/programs/wait.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/typed_ahead.h"
#include "designer/editor/documents/doc_base.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/model/project_consent.h"

#include <QFileInfo>
#include <QMdiSubWindow>
#include <QScopedValueRollback>

namespace {

class CPjResourceFile : public CPjEtcFile {
public:
    explicit CPjResourceFile(CProject& project) : CPjEtcFile(NodeType::Resource, project) {}

private:
    std::string NewContent() override {
        return "\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"utf-8\" ?>\r\n\r\n<resource>\r\n\r\n</resource>";
    }
};

// Stands in for a design that nobody here can show, and loses none of its settings.
class PlainDesign : public CPjEtcFile {
public:
    using CPjEtcFile::CPjEtcFile;

    void ReadXml(const StoredElement& element, WorkspaceFile file) override {
        static const QStringList known = {"name", "path", "open", "x", "y", "width", "height"};
        CPjEtcFile::ReadXml(element, file);
        if (file != WorkspaceFile::Side) return;
        kept_ = element.Attributes();
        std::erase_if(kept_, [](const auto& attribute) { return known.contains(attribute.first); });
    }

private:
    StoredAttributes OwnAttributes(WorkspaceFile file) const override {
        return file == WorkspaceFile::Side ? kept_ : StoredAttributes();
    }

    StoredAttributes kept_ = {{"usegrid", "false"}, {"xgrid", "8"}, {"ygrid", "8"}, {"editlock", "false"}};
};

QMdiSubWindow* OwnWindowOf(const Document* document, const DocumentArea& area) {
    if (!document || area.viewMode() == QMdiArea::TabbedView) return nullptr;
    return qobject_cast<QMdiSubWindow*>(document->Frame()->parentWidget());
}

} // namespace

std::optional<std::string> CPjEtcFile::GetContent() const {
    if (document_ && document_->Editor().IsSavable()) return document_->GetContent();
    return ReadFileToString(Path(), true);
}

bool CPjEtcFile::LoadDocument(const QString& path) {
    if (path.isEmpty()) return OpenDocument();
    if (document_) document_->FollowFile();
    return true;
}

bool CPjEtcFile::OpenWith(const RescuedText& unsaved) {
    return Open(&unsaved) && document_->TakeRescued(unsaved);
}

bool CPjEtcFile::Open(const RescuedText* unsaved) {
    if (document_) {
        document_->ActivateFrame();
        return true;
    }
    if (isOpening_) return false;
    FollowName();
    if (ShowOtherDocument()) return false;
    const QScopedValueRollback opening(isOpening_, true);
    if (!PrepareToOpen()) return false;
    std::optional<std::string> bytes = BytesToOpen(unsaved || !KeptText().empty());
    if (!bytes) return false;
    std::unique_ptr<CDocBase> document = FillDocument(std::move(*bytes));
    if (HasPath() && !TakeLock(*document)) return false;
    const bool isRecovered = HasPath() && document->IsModified();
    if (unsaved) document->TakeRescued(*unsaved);
    ShowDocument(std::move(document));
    if (isRecovered) document_->Save();
    return true;
}

// A file that has gone can come back from the text that was kept.
std::optional<std::string> CPjEtcFile::BytesToOpen(bool hasKeptText) {
    if (!HasPath()) return NewContent();
    return hasKeptText && !QFileInfo::exists(Path()) ? "" : ReadFileToString(Path());
}

bool CPjEtcFile::ShowOtherDocument() const {
    Document* other = FindDocument();
    if (other) Root().GetServices().documents.Activate(*other);
    return other != nullptr;
}

std::unique_ptr<CDocBase> CPjEtcFile::FillDocument(std::string bytes) {
    const WaitCursor waiting;
    std::unique_ptr<CDocBase> document = MakeDocument();
    document->SetTabIcon(Icon(Kind().icon));
    document->SetFileInfo(GetName(), false, EncodingOf(bytes));
    if (!IsScript() && (!HasPath() || GetNodeType() == NodeType::Resource)) {
        const QString extension = GetFileExtension(GetName());
        document->CreateEditor(extension.isEmpty() ? "txt" : extension);
    }
    document->SetContent(std::move(bytes));
    return document;
}

void CPjEtcFile::ShowDocument(std::unique_ptr<CDocBase> document) {
    const WaitCursor waiting;
    const bool isUnsaved = document->IsModified() || !HasPath();
    document_ = document.get();
    std::unique_ptr<CChildFrameBase> frame = MakeFrame(std::move(document));
    AddPages(*frame);
    Root().GetServices().documents.Open(std::move(frame));
    AttachDocument();
    document_->SetModified(isUnsaved);
    document_->RefreshTitle();
    if (!Root().IsIdle()) ShowBreakpointMarks(*document_);
}

std::string CPjEtcFile::NewContent() {
    return {};
}

TextEncoding CPjEtcFile::EncodingOf(std::string_view bytes) const {
    if (!HasPath()) return bytes.starts_with(ByteOrderMark(encodingUtf8)) ? encodingUtf8 : encodingSjis;
    if (!IsScript() && !IsTextForScripts(GetFileExtension(GetName()))) return encodingPlain;
    const TextEncoding detected = DetectTextEncoding(bytes);
    return detected == encodingPlain ? encodingSjis : detected;
}

FileForm CPjEtcFile::FormFor(std::string_view text, const FileText& stored) const {
    return {stored.EncodingForMarkup(text), stored.Form().hasMark};
}

std::unique_ptr<CDocBase> CPjEtcFile::MakeDocument() {
    auto document = std::make_unique<CDocBase>(Root().Editors(), *this);
    if (IsScript()) document->CreateEditor("ozr");
    return document;
}

void CPjEtcFile::ShowPosition(TextPosition position) {
    if (!OpenDocument()) return;
    if (position.number != TextPosition::designView) document_->Frame()->SelectPage(document_->KindOfPage());
    MarkPosition(*document_, position);
}

bool CPjEtcFile::SaveDocument() {
    Document* document = document_ ? document_ : FindDocument(true); // of another project
    if (!document) return true;
    document->FollowFile();
    return !document->IsModified() || document->Save();
}

void CPjEtcFile::CloseDocument() {
    if (document_) Root().GetServices().documents.CloseWithoutAsking(*document_);
}

bool CPjEtcFile::CanDelete() {
    return !document_ || Root().GetServices().documents.MayClose(*document_);
}

ProjectInfo CPjEtcFile::GetProjectInfo() const {
    return Project().GetProjectInfo();
}

QString CPjEtcFile::ProjectTitle() const {
    return Project().Title();
}

std::vector<uint32_t> CPjEtcFile::ProjectPalette() const {
    std::vector<uint32_t> colors;
    for (const QRgb color : Project().Settings().palette)
        colors.push_back(static_cast<uint32_t>(ReferenceFromColor(color)));
    return colors;
}

bool CPjEtcFile::IsFileOfProject(const QString& path) const {
    return Project().FindFileNode(path) != nullptr;
}

void CPjEtcFile::FollowName() {
    const QString former = Path();
    if (FollowLetterCase())
        Root().Output().Line(Tr("project.namesAlike", former + ", " + Path()), OutputStyle::Failure);
}

bool CPjEtcFile::IsEditGuarded() const {
    const ITestRuns* runs = Root().Hooks().testRuns;
    return !isOpening_ && IsServed() && runs && runs->NeedsFilesAsSent();
}

bool CPjEtcFile::ConfirmEdit() {
    if (!IsEditGuarded()) return true;
    TypedAhead typed;
    if (!CErrorMessage::Ask(ProjectMessage::StopRunToEdit)) return false;
    Root().Hooks().testRuns->EndTestRun();
    typed.HandOn();
    return true;
}

bool CPjEtcFile::CanHoldPath(const QString& path) const {
    return Project().CanHoldPath(path);
}

// What is still listed now can be taken out later for good reasons, long after everybody has these changes.
void CPjEtcFile::OnSavingChanges() {
    if (!File().HasGone() && !Project().IsTakenOut(*this)) return;
    SetInProjectFile(false);
    Project().NoteOpenDocuments(); // the next start may come behind a crash
}

void CPjEtcFile::OnDocumentSaved(const QString& path) {
    const QString oldPath = Path();
    const bool hasMoved = !HasPath() || FileKey(path) != Key();
    if (hasMoved) {
        File().Unlock();
        SetFilePath(path);
    }
    ReportLock(File().TryLock(document_->TextForLock()));
    if (hasMoved) {
        CPjFile* old = QFileInfo::exists(oldPath) ? Project().AddFile(oldPath, ParentNode(), this) : nullptr;
        if (old && IsServed()) LeaveRunTo(*old);
        Project().SaveProjectFile();
    }
    ShowNewLooks();
}

// The application has fetched the old file, and stops there.
void CPjEtcFile::LeaveRunTo(CPjFile& old) {
    HandOver(old);
    for (const Marker marker : {Marker::Breakpoint, Marker::Position}) document_->Editor().ClearMarks(marker);
}

void CPjEtcFile::OnDocumentReloaded() {
    document_->KeepText();
    ShowNewLooks();
}

void CPjEtcFile::ShowNewLooks() {
    UpdateTreeItem();
    UpdatePreviewImage();
    Q_EMIT Root().Events().PreviewChanged(this);
}

void CPjEtcFile::OnDocumentClosed() {
    document_ = nullptr;
    ForgetWindow();
}

QRect CPjEtcFile::WindowRect() const {
    const QMdiSubWindow* window = OwnWindowOf(document_, Root().GetServices().documents);
    return window ? window->geometry() : QRect();
}

void CPjEtcFile::PlaceWindow(const QRect& rect) {
    if (QMdiSubWindow* window = OwnWindowOf(document_, Root().GetServices().documents))
        window->setGeometry(rect);
}

std::unique_ptr<CPjFile> MakeTextNode(NodeType type, CProject& project) {
    if (type == NodeType::Resource) return std::make_unique<CPjResourceFile>(project);
    if (type == NodeType::Form || type == NodeType::Dialog)
        return std::make_unique<PlainDesign>(type, project);
    return std::make_unique<CPjEtcFile>(type, project);
}
