#include "designer/editor/documents/generic_file_doc.h"

#include "designer/base/commands/commands.h"
#include "designer/base/documents/document_area.h"
#include "designer/base/files/file_kinds.h"
#include "designer/base/files/paths.h"
#include "designer/base/status_bar.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/editor/documents/extension_editor.h"
#include "designer/editor/documents/generic_file_view.h"
#include "designer/editor/documents/printing.h"
#include "designer/editor/editor_context.h"
#include "designer/editor/pane/text_editor.h"
#include "designer/editor/styles/language.h"
#include "designer/editor/viewers/binary_edit.h"
#include "designer/editor/viewers/image_editor.h"
#include "designer/editor/viewers/unicode_viewer.h"
#include "designer/script/classes/ozr_class_manager_d.h"
#include "platform/base/text/codepage.h"

#include <QFileInfo>
#include <algorithm>
#include <exception>

namespace {

constexpr std::pair<std::string_view, TextEncoding> encodingCommands[] = {{"encoding.shiftJis", encodingSjis},
                                                                          {"encoding.jis", encodingJis},
                                                                          {"encoding.euc", encodingEuc},
                                                                          {"encoding.utf8", encodingUtf8},
                                                                          {"encoding.utf16", encodingUtf16}};

std::optional<TextEncoding> EncodingOfCommand(std::string_view command) {
    for (const auto& [name, encoding] : encodingCommands)
        if (name == command) return encoding;
    return {};
}

// Stands in while a document has no editor.
struct NoEditor : IEditor {
    QWidget& Widget() override { std::abort(); }
    bool IsSavable() const override { return false; }
};

} // namespace

CGenericFileDoc::CGenericFileDoc(EditorContext& context, std::shared_ptr<StoredFile> file)
    : context_(context),
      file_(file ? std::move(file) : std::make_shared<StoredFile>(context.services.places)),
      unplacedView_(std::make_unique<CGenericFileView>()),
      view_(unplacedView_.get()) {
    connect(&context.services.settings, &DesignerSettings::Changed, this,
            [this] { Editor().ApplySettings(); });
}

// The editor reports to this document, so it must not outlive it.
CGenericFileDoc::~CGenericFileDoc() {
    if (!unplacedView_) unplacedView_.reset(view_);
    view_.clear();
    unplacedView_.reset();
}

IEditor& CGenericFileDoc::Editor() const {
    static NoEditor none;
    return view_ && view_->Editor() ? *view_->Editor() : none;
}

QWidget* CGenericFileDoc::ReleaseView() {
    return unplacedView_.release();
}

std::unique_ptr<CChildFrameBase> MakeFrame(std::unique_ptr<CGenericFileDoc> document) {
    const FramePage page{document->KindOfPage(), document->ReleaseView()};
    document->RefreshTitle();
    auto frame = std::make_unique<CChildFrameBase>(std::move(document));
    frame->AddPage(page);
    return frame;
}

void CGenericFileDoc::ActivateFrame() {
    context_.services.documents.Activate(*this);
}

void CGenericFileDoc::SetPath(const QString& path) {
    if (path == Path()) return;
    file_->SetPath(path);
    Q_EMIT Changed();
}

void CGenericFileDoc::SetFileInfo(const QString& sourcePath, bool isReadOnly, TextEncoding encoding) {
    sourcePath_ = sourcePath;
    if (isReadOnly) file_->OpenReadOnly();
    givenEncoding_ = encoding;
}

bool CGenericFileDoc::CreateExtensionEditor(const QString& typeName, bool isText) {
    const EditorExtension* extension = context_.services.extensions.FindEditor(typeName);
    if (extension)
        view_->SetEditor(std::make_unique<ExtensionEditor>(context_.services, *extension, *this, isText));
    return extension != nullptr;
}

void CGenericFileDoc::CreateEditor(const QString& typeName) {
    if (CreateExtensionEditor(typeName, true)) return;
    view_->SetEditor(std::make_unique<CTextEditor>(context_, *this, typeName));
    file_->Read({}, givenEncoding_);
}

void CGenericFileDoc::ChooseEditor(std::string_view bytes, const QString& contentType) {
    const QString typeName = GetFileExtension(Path().isEmpty() ? sourcePath_ : Path());
    const bool isBinary = givenEncoding_ == encodingBinary ||
                          (givenEncoding_ == encodingPlain && DetectTextEncoding(bytes) == encodingBinary);
    if (CreateExtensionEditor(typeName, !isBinary)) return;
    if (IsImageExtension(typeName) || contentType.startsWith("image/", Qt::CaseInsensitive)) {
        view_->SetEditor(std::make_unique<CImageEditor>(*this));
    } else if (prefersUnicodeViewer_) {
        viewerEncoding_ = encodingUtf8;
        view_->SetEditor(std::make_unique<CUnicodeViewer>(context_, *this));
    } else if (isBinary) {
        view_->SetEditor(std::make_unique<CBinaryEdit>(context_, *this));
    } else {
        view_->SetEditor(std::make_unique<CTextEditor>(context_, *this, typeName));
    }
}

void CGenericFileDoc::SetContent(std::string bytes, const QString& contentType) {
    if (!view_->Editor()) ChooseEditor(bytes, contentType);
    Load(ContentOf(std::move(bytes)));
}

std::string CGenericFileDoc::ContentOf(std::string bytes) {
    if (Editor().EditsText()) return file_->Read(std::move(bytes), givenEncoding_);
    file_->Keep(bytes);
    return bytes;
}

void CGenericFileDoc::Load(std::string content) {
    IEditor& editor = Editor();
    addsMark_ = false;
    editor.SetUndoCollection(false);
    editor.SetContent(std::move(content));
    editor.SetUndoCollection(true);
    editor.EmptyUndoBuffer();
    editor.SetSavePoint();
    SetModified(false);
    RefreshTitle();
    ShowLastStatus();
}

std::string CGenericFileDoc::GetContent() {
    const std::string text = GetText();
    return Editor().EditsText() ? Encode(text, FormToSave(text)).bytes : text;
}

FileForm CGenericFileDoc::FormToSave(std::string_view text) const {
    return addsMark_ ? FileForm{GetEncoding(), true} : FormFor(text);
}

FileForm CGenericFileDoc::FormFor(std::string_view text) const {
    constexpr RuntimeTarget latest{.apiWord = 0};
    const bool isScript = Language::OfExtension(GetFileExtension(Path()).toStdString()).isScript;
    const FileText& stored = file_->Content();
    const TextEncoding encoding = !isScript ? stored.EncodingForMarkup(text)
                                  : ByteOrderMark(GetEncoding()).empty()
                                      ? stored.EncodingForScript(text, latest)
                                      : GetEncoding();
    // The runtime needs a mark for Japanese text. Others, such as a shell, may not know what it is.
    const bool isAscii = std::ranges::all_of(text, [](char each) { return !(each & 0x80); });
    const bool isForOthers = text.starts_with("#!") || (isAscii && !isScript && !text.starts_with('<'));
    const bool needsNone = isForOthers && encoding == encodingUtf8 && !stored.Form().hasMark;
    return {encoding, !text.empty() && !needsNone};
}

EncodedText CGenericFileDoc::Encode(std::string_view text, FileForm form) const {
    return file_->Content().Encode(text, form.encoding, form.hasMark);
}

bool CGenericFileDoc::SetText(std::string_view utf8) {
    if (GetText() == utf8) return true;
    if (!MayChangeText()) return false;
    Editor().SetContent(std::string(utf8));
    return true;
}

TextEncoding CGenericFileDoc::GetEncoding() const {
    return Editor().EditsText() ? file_->Content().Encoding() : viewerEncoding_;
}

void CGenericFileDoc::ChangeEncoding(TextEncoding encoding) {
    if (!Editor().EditsText()) return;
    givenEncoding_ = encoding;
    Load(file_->Reinterpret(encoding));
}

QString CGenericFileDoc::GetSelectionText(int maxLength) {
    QString text = Editor().GetSelectionText();
    if (maxLength > 0 && text.size() > maxLength) text.truncate(maxLength - text[maxLength].isLowSurrogate());
    return text;
}

bool CGenericFileDoc::CountsUtf16() const {
    return context_.CountsUtf16();
}

QString CGenericFileDoc::TitleMarks() const {
    return (IsModified() ? '[' + Tr("editor.modified") + ']' : QString()) +
           (IsWriteProtected() ? '[' + Tr("editor.readOnly") + ']' : QString());
}

void CGenericFileDoc::RefreshTitle() {
    const QString name = NameOnTab().file;
    SetTitle(name, ' ' + TitleMarks());
    if (TabIcon().isNull()) SetTabIcon(FileIcon(name));
}

TabName CGenericFileDoc::NameOnTab() const {
    constexpr int longestName = 255;
    const QString name = Path().isEmpty() ? sourcePath_ : GetFileNameOfPath(Path());
    return {.file = name.isEmpty() ? Tr("editor.untitled") : name.left(longestName),
            .project = {},
            .isWriteProtected = IsWriteProtected()};
}

QString CGenericFileDoc::SearchFolder() const {
    return Path().isEmpty() ? QString() : QFileInfo(Path()).path();
}

bool CGenericFileDoc::Save() {
    FollowFile(); // whoever has changed nothing writes over nobody
    if (!Editor().IsSavable()) return true;
    return Path().isEmpty() || IsWriteProtected() ? SaveAs() : DoSave(Path());
}

bool CGenericFileDoc::SaveAs() {
    if (!Editor().IsSavable()) return true;
    const std::optional<QString> path = AskSavePath();
    return path && !IsOpenElsewhere(*path) && DoSave(*path);
}

// Two documents would write over each other.
bool CGenericFileDoc::IsOpenElsewhere(const QString& path) const {
    const QString file = GetFullPathResolvingShortcut(path);
    for (const Document* each : context_.services.documents.Documents()) {
        if (each == this || each->Path().isEmpty() || GetFullPathResolvingShortcut(each->Path()) != file)
            continue;
        ShowBox(Tr("editor.isOpen", path));
        return true;
    }
    return false;
}

void CGenericFileDoc::FollowFile() {
    if (!IsModified() && !IsGuarded() && file_->HasChanged())
        if (std::optional<std::string> bytes = file_->OtherVersion()) TakeOver(std::move(*bytes));
    RefreshTitle(); // it can have become read-only, or writable
}

RescuedText CGenericFileDoc::RescueLabel() const {
    return {.project = {}, .kind = "file", .name = Path().isEmpty() ? sourcePath_ : Path()};
}

std::string CGenericFileDoc::TextForLock() {
    return Editor().IsSavable() && MayShareText() ? GetText() : std::string();
}

// In the lock, whose text belongs to the file as it lies beside it; else in the user's data folder.
std::error_code CGenericFileDoc::TryToKeepText() {
    const bool fitsLock = MayShareText() && !file_->HasChanged() && file_->HoldsLock();
    const bool isInLock = fitsLock && !file_->Lock(TextForLock());
    if (isInLock || !(IsModified() || IsLastCopy())) return file_->DropRescued(), std::error_code();
    RescuedText rescued = RescueLabel();
    rescued.version = file_->Version();
    rescued.content = GetText();
    const std::error_code error = file_->Rescue(rescued);
    if (!error && file_->HoldsLock()) file_->Lock({}); // it is offered once
    return error;
}

void CGenericFileDoc::KeepText() {
    constexpr int cannotOpen = 13;
    if (const std::error_code error = TryToKeepText())
        CErrorMessage::ShowMessage(cannotOpen, RescueLabel().name, QString::fromStdString(error.message()));
}

void CGenericFileDoc::PrepareToEndAtOnce() {
    if (IsModified() || IsLastCopy()) return void(TryToKeepText());
    file_->Unlock();
    file_->DropRescued();
    // What an extension cannot show would end the next start, too.
    if (std::current_exception() && dynamic_cast<ExtensionEditor*>(&Editor())) OnCloseDocument();
}

// False where it would take the place of another text than that into which it was typed.
bool CGenericFileDoc::TakeRescued(const RescuedText& rescued) {
    if (Frame()) Frame()->SelectPage(KindOfPage());
    const bool isSameVersion = !QFileInfo::exists(Path()) || file_->Version() == rescued.version;
    const bool mayTake = (isSameVersion && !IsModified()) || rescued.content == GetText();
    if (!mayTake || !SetText(rescued.content)) return false;
    KeepText();
    return true;
}

// Its file has been deleted elsewhere.
bool CGenericFileDoc::IsLastCopy() const {
    return file_->HasGone() && Editor().IsSavable();
}

QString CGenericFileDoc::SaveQuestion() const {
    return IsLastCopy() ? Tr("editor.saveGone", Path()) : Document::SaveQuestion();
}

void CGenericFileDoc::TakeOver(std::string bytes) {
    const TextEncoding encoding = EncodingOf(bytes);
    if (encoding != EncodingOf(file_->Content().Bytes())) givenEncoding_ = encoding;
    addsMark_ = false;
    Editor().FollowContent(ContentOf(std::move(bytes)));
    Editor().SetSavePoint();
    SetModified(false);
    OnReloaded();
    RefreshTitle();
    ShowLastStatus();
}

bool CGenericFileDoc::Reload() {
    std::optional<std::string> bytes = ReadFileToString(Path());
    if (bytes) TakeOver(std::move(*bytes));
    return bytes.has_value();
}

std::optional<QString> CGenericFileDoc::AskSavePath() {
    return AskFileToSave({.title = WithoutMnemonic(Tr("file.saveAs")),
                          .name = Path().isEmpty() ? ProposedName(GetFileNameOfPath(sourcePath_)) : Path()});
}

QString CGenericFileDoc::ProposedName(const QString& name) {
    const auto* end = std::ranges::find_if(name, [](QChar c) { return QStringView(u" #%;/\\").contains(c); });
    return name.left(end - name.begin());
}

// No value: the user cancels.
std::optional<FileForm> CGenericFileDoc::AskAboutLoss(std::string_view text, size_t place, FileForm form) {
    const std::string_view before = text.substr(0, place);
    const auto line = std::ranges::count(before, '\n') + 1;
    const auto column = FromUtf8(before.substr(before.rfind('\n') + 1)).size() + 1;
    const plat::Utf8Character lost = plat::Utf8At(text, place);
    const bool wasDamaged = lost.code == QChar::ReplacementCharacter;
    QString question = Tr(wasDamaged ? "editor.lossOfBytes" : "editor.lossOfCharacter", line, column,
                          EncodingName(wasDamaged ? GetEncoding() : form.encoding),
                          FromUtf8(text.substr(place, lost.length)));
    const bool offersUtf8 = ByteOrderMark(form.encoding).empty();
    QStringList buttons = {Tr("editor.saveAnyway"), Tr("editor.cancel")};
    if (offersUtf8) buttons.prepend(Tr("editor.saveAsUtf8"));
    // Scripts run in that code page, whatever the encoding of their file.
    const std::string_view letter = text.substr(place, lost.length);
    if (offersUtf8 && !wasDamaged && ConvertUtf8ToEncoding(letter, encodingSjis).firstLoss)
        question += "\n\n" + Tr("editor.runLosesIt", FromUtf8(letter));
    const int answer = AskChoice(question, buttons);
    if (answer == buttons.size() - 1) return {};
    return offersUtf8 && answer == 0 ? FileForm{encodingUtf8, true} : form;
}

// No value: the user cancels.
std::optional<CGenericFileDoc::Encoded> CGenericFileDoc::ContentToSave() {
    std::string text = GetText();
    if (!Editor().EditsText()) return Encoded{std::move(text), GetEncoding()};
    FileForm form = FormToSave(text);
    EncodedText encoded = Encode(text, form);
    if (encoded.firstLoss) {
        const std::optional<FileForm> chosen = AskAboutLoss(text, *encoded.firstLoss, form);
        if (!chosen) return {};
        form = *chosen;
        encoded = Encode(text, form);
    }
    return Encoded{std::move(encoded.bytes), form.encoding};
}

// No value: the text may be written. Somebody can write again while the question stands.
std::optional<bool> CGenericFileDoc::AskAboutOtherVersion() {
    enum { writeOver, reload, cancel };
    std::optional<std::string> asked;
    for (;;) {
        std::optional<std::string> other = file_->OtherVersion();
        if (!other || other == asked) return {};
        asked = std::move(other);
        const int answer =
            AskChoice(Tr("editor.changedOutside", Path()),
                      {Tr("editor.writeOver"), Tr("editor.reload"), Tr("editor.cancel")}, cancel);
        if (answer != writeOver) return answer == reload && Reload();
    }
}

bool CGenericFileDoc::DoSave(const QString& path) {
    Editor().FinishInput();
    std::optional<Encoded> content = ContentToSave();
    if (!content) return false;
    if (const auto answer = path == Path() ? AskAboutOtherVersion() : std::nullopt) return *answer;
    if (path == Path() && IsModified()) OnSavingChanges();
    if (!WriteOrReport(path, content->bytes)) {
        TryToKeepText(); // the program may end before there is room
        return false;
    }
    const TextEncoding encoding = content->encoding;
    if (Editor().EditsText()) {
        const bool wasMisread = file_->Content().IsMisread(encoding);
        std::string text = file_->Read(std::move(content->bytes), encoding);
        if (wasMisread) Editor().FollowContent(std::move(text));
    } else {
        file_->Keep(std::move(content->bytes));
    }
    if (givenEncoding_ != encodingPlain) givenEncoding_ = encoding;
    addsMark_ = false;
    Editor().SetSavePoint();
    SetModified(false);
    file_->DropRescued();
    OnSaved(path);
    Q_EMIT Changed();
    RefreshTitle();
    ShowLastStatus();
    return true;
}

void CGenericFileDoc::SetModifiedByEditor(bool isModified) {
    isModified |= addsMark_ || IsNew();
    if (isModified == IsModified()) return;
    SetModified(isModified);
    RefreshTitle();
    context_.services.commands.UpdateSoon();
}

void CGenericFileDoc::ShowStatus(const CaretStatus& status) {
    status_ = status;
    ShowLastStatus();
}

void CGenericFileDoc::ShowStatus(const PictureStatus& status) {
    status_ = status;
    ShowLastStatus();
}

bool CGenericFileDoc::IsActive() const {
    return view_ && view_->isVisible() && (!Frame() || context_.services.documents.Active() == this);
}

void CGenericFileDoc::ShowLastStatus() {
    if (!IsActive()) return;
    IStatusBar& bar = context_.services.status;
    if (const auto* caret = std::get_if<CaretStatus>(&status_)) {
        bar.SetStatusCaret(caret->line, caret->column, caret->position, caret->character, GetEncoding());
        bar.SetOverwrite(caret->overwrites);
    } else if (const auto* picture = std::get_if<PictureStatus>(&status_)) {
        bar.SetStatusImageInfo(picture->size, picture->pixel, picture->zoomPercent);
    }
}

void CGenericFileDoc::OnActivated(bool isActive) {
    if (isActive) context_.services.status.ClearStatusInfo();
    Editor().OnActivateView(isActive);
    context_.services.status.SetOverwrite(false);
    if (!isActive) return;
    FollowFile();
    ShowLastStatus();
}

void CGenericFileDoc::OnCloseDocument() {
    context_.services.status.SetOverwrite(false);
    file_->Close();
}

bool CGenericFileDoc::OpenFile(const QString& path) {
    return context_.openFile && context_.openFile(path);
}

void CGenericFileDoc::RenewPreviewOfUrl(const QString& url) {
    if (context_.renewPreviewOfUrl) context_.renewPreviewOfUrl(url);
}

std::optional<CommandState> CGenericFileDoc::StateOfEncoding(TextEncoding encoding) {
    const bool isAsStored = !IsModified() || (addsMark_ && !Editor().CanUndo());
    return CommandState{dynamic_cast<CTextEditor*>(&Editor()) && isAsStored, GetEncoding() == encoding};
}

// UTF-8 means a mark too: without one, the runtime reads Shift_JIS.
void CGenericFileDoc::ChooseEncoding(TextEncoding encoding) {
    const bool lacksMark = encoding == encodingUtf8 && !file_->Content().HasMark() && !addsMark_;
    if ((encoding == GetEncoding() && !lacksMark) || (IsGuarded() && !CanModify())) return;
    if (encoding != GetEncoding()) ChangeEncoding(encoding);
    addsMark_ = lacksMark;
    SetModifiedByEditor(IsModified());
}

std::optional<CommandState> CGenericFileDoc::StateOf(std::string_view command) {
    if (command == "file.save" || command == "file.saveAs") return CommandState{Editor().IsSavable()};
    if (command == "file.print" || command == "file.printPreview") return CommandState{Editor().CanPrint()};
    if (const auto encoding = EncodingOfCommand(command)) return StateOfEncoding(*encoding);
    return {};
}

void CGenericFileDoc::Execute(std::string_view command) {
    const QString name = Path().isEmpty() ? sourcePath_ : Path();
    if (command == "file.save") Save();
    if (command == "file.saveAs") SaveAs();
    if (command == "file.print") PrintWithDialog(Editor(), name, context_.services.window);
    if (command == "file.printPreview") ShowPrintPreview(Editor(), name, context_.services.window);
    if (const auto encoding = EncodingOfCommand(command)) ChooseEncoding(*encoding);
}
