#include "designer/project/scripts/pj_ozr_file.h"

#include "designer/base/extensions/extensions.h"
#include "designer/base/files/paths.h"
#include "designer/base/programs/wait.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/documents/ozr_doc.h"
#include "designer/project/files/backups.h"
#include "designer/project/files/missing_marks.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/scripts/script_support.h"
#include "designer/project/scripts/source_files.h"
#include "designer/script/run/missing_texts.h"
#include "designer/script/run/ozr_executor.h"
#include "designer/script/run/read_script.h"
#include "platform/base/files/plain_files.h"

#include <QDir>
#include <QFileInfo>

namespace {

constexpr std::string_view legacySignature("YDF\0", 4);

} // namespace

CPjOzrFile::~CPjOzrFile() {
    if (Support().ShownFile() == this) Support().SetShownFile(nullptr);
}

ScriptSupport& CPjOzrFile::Support() const {
    return ScriptSupport::Of(Root());
}

EditedScript& CPjOzrFile::Script() {
    if (!script_) {
        script_ = MakeScript();
        script_->AddListener(*this);
    }
    return *script_;
}

std::unique_ptr<EditedScript> CPjOzrFile::MakeScript() {
    return std::make_unique<EditedScript>(static_cast<IScriptHost&>(*this));
}

COzrDoc* CPjOzrFile::ScriptDocument() const {
    return static_cast<COzrDoc*>(GetDocument());
}

ScriptSettings CPjOzrFile::GetScriptSettings() const {
    return Support().SettingsOf(Project(), ScriptSupport::Purpose::Scripts, sources_);
}

::ClassModel CPjOzrFile::GetClassModel() const {
    return ScriptSupport::ClassesOf(Project());
}

RuntimeTarget CPjOzrFile::Target() const {
    return {.apiWord = Project().Settings().compatibleVersion};
}

IOutput& CPjOzrFile::GetOutput() const {
    return Root().Output();
}

ProjectInfo CPjOzrFile::GetProjectInfo() const {
    return CPjEtcFile::GetProjectInfo();
}

std::optional<std::string> CPjOzrFile::GetSourceText() {
    if (IsOpen()) return GetDocument()->GetText();
    const std::optional<std::string> bytes = ReadFileToString(Path(), true);
    if (!bytes || bytes->starts_with(legacySignature)) return {};
    return ReadScript(*bytes, Target());
}

// The tree and the object view.

QString CPjOzrFile::ItemText() const {
    return (HasPath() && isBroken_ ? "[X]" : "") + CPjEtcFile::ItemText();
}

void CPjOzrFile::OnObjectsGoing() {
    sources_ = std::make_shared<SourceFiles>();
}

void CPjOzrFile::OnObjectsReplaced() {
    const bool isBroken = script_->HasTriedToRun() && !script_->GetRootObject();
    if (std::exchange(isBroken_, isBroken) != isBroken) UpdateTreeItem();
}

bool CPjOzrFile::IsObjectViewLoaded() const {
    return script_ && script_->HasTriedToRun() && !HaveSourcesChanged();
}

bool CPjOzrFile::HaveSourcesChanged() const {
    return (!IsOpen() && stamp_ != StampOf(Path())) || (sources_ && sources_->HaveChanged());
}

QDateTime CPjOzrFile::LastWritten() const {
    const QDateTime own = QFileInfo(Path()).lastModified();
    return sources_ ? std::max(own, sources_->LastWritten()) : own;
}

bool CPjOzrFile::LoadObjectView() {
    if (IsOpen()) return Script().FollowEditor(false);
    return HasPath() && LoadDocument(Path());
}

void CPjOzrFile::FillObjectView() {
    Support().SetShownFile(this);
}

// Objects that nobody looks at are made again when somebody does.
void CPjOzrFile::Forget() {
    if (!script_) return;
    script_->Unload();
    QTimer::singleShot(0, &calls_, [this] {
        CallWhenNotWaiting(calls_, [this] {
            if (!IsOpen() && Support().ShownFile() != this) return;
            if (!IsObjectViewLoaded()) LoadObjectView(); // opening it may have done so
            Q_EMIT Root().Events().PreviewChanged(this);
        });
    });
}

// Others are looked at when somebody selects them. In an open one, the caret would go to the error.
void CPjOzrFile::FollowDisk() {
    if (isBroken_ && !IsOpen() && HaveSourcesChanged()) Forget();
}

void CPjOzrFile::OnCompatibilityChanged() {
    Forget();
}

void CPjOzrFile::OnUpdatedFromRepository() {
    if (!IsOpen()) Forget();
}

// Loading and the document.

bool CPjOzrFile::LoadDocument(const QString& path) {
    if (path.isEmpty()) return OpenDocument();
    const WaitCursor waiting;
    if (IsOpen()) return CPjEtcFile::LoadDocument(path) && Script().FollowEditor(false);
    const bool isScript = ConvertIfLegacy(false);
    stamp_ = StampOf(Path());
    return Script().ApplySource(isScript ? GetSourceText().value_or("") : "");
}

bool CPjOzrFile::PrepareToOpen() {
    Support().FollowArchives();
    return !HasPath() || ConvertIfLegacy(true);
}

// False: the file is a design of the old format, and stays one.
bool CPjOzrFile::ConvertIfLegacy(bool isOpening) {
    const std::optional<std::string> old = ReadFileToString(Path(), true);
    if (!old || !old->starts_with(legacySignature)) return true;
    const std::optional<std::string> text = ConvertLegacyDesign(*old, isOpening);
    if (!text) return false;
    if (Project().AsksBeforeConverting() &&
        CErrorMessage::ShowMessage(ProjectMessage::ConvertOlder, Path()) == plat::IDNO)
        return false;
    const QFileInfo design(Path());
    const QString path = design.dir().filePath(design.completeBaseName() + ".ozr");
    if (QFileInfo::exists(path)) {
        const QString backup = UnusedName(path + ".bak");
        if (!QFile::copy(path, backup))
            return CErrorMessage::ShowMessage(ProjectMessage::NoBackup, backup), false;
        GetOutput().Line(Tr("project.keptAs", path, backup));
    }
    if (!Project().CanHoldPath(path)) return false;
    const std::string bytes = ConvertUtf8ToEncoding(*text, encodingSjis).bytes;
    if (const std::error_code error = plat::ReplaceFile(path.toStdString(), bytes))
        return ReportProjectFileError(path, error), false;
    SetFilePath(path);
    // Or, after a crash, the old design would be converted over the work on the new one.
    Project().SaveProjectFile();
    return true;
}

TextEncoding CPjOzrFile::EncodingOf(std::string_view bytes) const {
    return EncodingOfScript(bytes, Target());
}

// What has no mark needs none, but for UTF-16, in which the runtime finds no line.
FileForm CPjOzrFile::FormFor(std::string_view text, const FileText& stored) const {
    const FileForm form = stored.Form();
    if (form.hasMark && !ByteOrderMark(form.encoding).empty()) return form;
    const TextEncoding encoding = stored.EncodingForScript(text, Target());
    return {encoding, encoding == encodingUtf16};
}

std::unique_ptr<CDocBase> CPjOzrFile::MakeDocument() {
    return std::make_unique<COzrDoc>(Root().Editors(), *this, *this, *this);
}

void CPjOzrFile::AttachDocument() {
    stamp_ = StampOf(Path());
    Script().SetEditor(ScriptDocument());
    ApplySourceText(GetDocument()->GetText(), false);
}

bool CPjOzrFile::ApplySourceText(std::string_view text, bool reparse) {
    if (!reparse && LacksTexts(GetRootObject())) Script().Unload(); // they may be there now
    const bool wasBroken = IsBroken(), hasRun = Script().ApplySource(std::string(text), reparse);
    if (hasRun && wasBroken && IsOpen()) ScriptDocument()->MarkLine({.position = 0}); // the error is mended
    if (!hasRun && !reparse && IsOpen()) ScriptDocument()->ShowSourceView();
    return hasRun;
}

void CPjOzrFile::ReportMissingMark() {
    ::ReportMissingMark(*this, GetContent().value_or(""));
}

void CPjOzrFile::OnDocumentSaved(const QString& path) {
    stamp_ = StampOf(path);
    CPjEtcFile::OnDocumentSaved(path);
}

void CPjOzrFile::OnDocumentClosed() {
    const bool isDiscarded = IsOpen() && GetDocument()->IsModified();
    Script().SetEditor(nullptr);
    CPjEtcFile::OnDocumentClosed();
    if (isDiscarded) Forget();
}

// Also for a file outside the project's folder.
QString CPjOzrFile::PathInside(const QString& folder) const {
    return folder + CPjFile::ItemText().replace("../", "__/");
}

bool CPjOzrFile::GenerateDocument(const DocumentRequest& request) {
    const DocumentGenerator* generator = Root().GetServices().extensions.Generator(request.generator);
    if (!generator) return false;
    IOutput& output = GetOutput();
    const QString preview = PreviewForDocument(request);
    const QString name = CPjFile::ItemText(); // a new file has no path
    output.Text(name + " ... ");
    const std::optional<std::string> text = GetSourceText();
    if (!text) return output.Line(Tr("script.unreadableFile"), OutputStyle::Failure), true;
    if (text->empty()) return output.Line(Tr("script.emptyFile"), OutputStyle::Failure), true;
    COzrExecutor executor(GetScriptSettings(), output);
    if (!executor.RunScript(*text, GetScriptUrl()))
        return output.Line(Tr("script.notAnalysed"), OutputStyle::Failure), true;
    const QString outputPath = PathInside(request.outputFolder) + '.' + request.format;
    if (!CreateFolderTree(GetFolderOfPath(outputPath)))
        return output.Line(Tr("project.folderNotMade"), OutputStyle::Failure), false;
    const bool isDone =
        generator->Generate(request, {.kind = KindName(),
                                      .relativePath = name,
                                      .previewImage = preview,
                                      .outputPath = outputPath,
                                      .modelXml = FromUtf8(executor.DescribeScript(*text, GetScriptUrl()))});
    output.Line(Tr(isDone ? "script.done" : "script.failed"),
                isDone ? OutputStyle::Success : OutputStyle::Failure);
    return isDone;
}
