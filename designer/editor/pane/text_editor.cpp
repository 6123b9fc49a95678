#include "designer/editor/pane/text_editor.h"

#include "designer/editor/pane/line_ends.h"
#include "designer/editor/pane/markers.h"
#include "designer/editor/pane/scintilla.h"
#include "designer/editor/pane/split_panes.h"
#include "designer/editor/pane/text_changes.h"

CTextEditor::CTextEditor(EditorContext& context, IEditorHost& host, const QString& extension)
    : shared_(std::make_unique<SharedText>(context, host, Language::OfExtension(extension.toStdString()))),
      main_(new CScintilla(*shared_, nullptr, &splitter_)),
      upper_(new CScintilla(*shared_, main_, &splitter_)) {
    main_->setObjectName("mainPane");
    upper_->setObjectName("upperPane");
    SetUpSplitPanes(splitter_, *upper_, *main_);
}

CTextEditor::~CTextEditor() = default;

CScintilla& CTextEditor::ActivePane() const {
    return splitter_.focusProxy() == upper_ ? *upper_ : *main_;
}

void CTextEditor::ApplySettings() {
    for (CScintilla* pane : {upper_, main_}) pane->ApplySettings();
    main_->FollowClassModel();
}

void CTextEditor::OnActivateView(bool isActive) {
    if (!isActive) ActivePane().Aids().CancelTip();
}

void CTextEditor::SetContent(std::string content) {
    main_->SetContent(content);
}

void CTextEditor::FollowContent(std::string content) {
    const Writable writable(*main_);
    ApplyEdits(ChangesBetween(main_->Text(), content));
    AdoptFirstLineEnd(*main_);
}

std::string CTextEditor::GetContent() {
    return std::string(main_->Text());
}

QString CTextEditor::GetSelectionText() {
    return ActivePane().GetSelectionOrWord();
}

void CTextEditor::SetReadOnly(bool isReadOnly) {
    main_->SetReadOnly(isReadOnly);
}

bool CTextEditor::IsReadOnly() const {
    return main_->IsReadOnly();
}

void CTextEditor::FinishInput() {
    ActivePane().FinishComposing();
}

void CTextEditor::SetSavePoint() {
    main_->Send(Sci::SCI_SETSAVEPOINT);
}

void CTextEditor::EmptyUndoBuffer() {
    main_->Send(Sci::SCI_EMPTYUNDOBUFFER);
}

void CTextEditor::SetUndoCollection(bool isOn) {
    main_->Send(Sci::SCI_SETUNDOCOLLECTION, isOn);
}

bool CTextEditor::CanUndo() const {
    return main_->Send(Sci::SCI_CANUNDO);
}

bool CTextEditor::CanRedo() const {
    return main_->Send(Sci::SCI_CANREDO);
}

void CTextEditor::Undo() {
    main_->Send(Sci::SCI_UNDO);
}

void CTextEditor::Redo() {
    main_->Send(Sci::SCI_REDO);
}

void CTextEditor::AddText(std::string_view text) {
    CScintilla& pane = ActivePane();
    const std::string fitting = WithLineEndsOf(pane, text);
    const UndoStep step(pane);
    pane.SendText(Sci::SCI_ADDTEXT, std::ssize(fitting), fitting.c_str());
    pane.Send(Sci::SCI_SCROLLCARET);
}

void CTextEditor::ApplyEdits(const TextEdits& edits) {
    const UndoStep step(*main_);
    for (const TextEdit& edit : edits)
        main_->Replace({static_cast<int>(edit.range.begin), static_cast<int>(edit.range.end)}, edit.text);
}

void CTextEditor::MarkLine(const LineMark& mark) {
    ::MarkLine(*main_, mark);
}

std::vector<MarkedRange> CTextEditor::GetMarkerRanges(Marker marker) {
    return ::GetMarkerRanges(*main_, marker, shared_->context.CountsUtf16());
}

void CTextEditor::ClearMarks(Marker marker) {
    main_->MarkerDeleteAll(marker);
}

void CTextEditor::SetBreakpointHost(IBreakpoint* host) {
    shared_->breakpointHost = host;
}

void CTextEditor::SetSourceFile(IScriptFile* file) {
    shared_->sourceFile = file;
    main_->FollowClassModel();
}

void CTextEditor::SaveViewState() {
    for (CScintilla* pane : {upper_, main_}) pane->SaveViewState();
}

void CTextEditor::RestoreViewState() {
    for (CScintilla* pane : {upper_, main_}) pane->RestoreViewState();
}

int64_t CTextEditor::PrintLength() {
    return main_->GetLength();
}

int64_t CTextEditor::PrintPage(const PrintedPage& page) {
    main_->StyleUpTo(main_->GetLength());
    main_->ApplySettings(true); // a dark desktop's colours are not for paper
    const auto format = [&](bool isDrawn, int64_t start, int64_t end) -> int64_t {
        return main_->SendScintilla(Sci::SCI_FORMATRANGE, isDrawn, &page.painter, page.area, start, end);
    };
    const int64_t line = main_->SendScintilla(Sci::SCI_LINEFROMPOSITION, page.start);
    const int64_t lineStart = main_->SendScintilla(Sci::SCI_POSITIONFROMLINE, line);
    const int64_t nextLine = main_->SendScintilla(Sci::SCI_POSITIONFROMLINE, line + 1);
    int64_t next = format(page.isDrawn, page.start, main_->GetLength());
    // Of a line that goes on after this page too, it counts what was on the pages before once more. Asked
    // from one byte further on, that sum cannot pass for the next line's start.
    if (next < nextLine || format(false, page.start + 1, nextLine - 1) != nextLine)
        next -= page.start - lineStart;
    main_->ApplySettings();
    return next;
}
