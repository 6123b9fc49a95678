#include "designer/editor/pane/scintilla.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/base/files/paths.h"
#include "designer/base/help.h"
#include "designer/editor/aids/words.h"
#include "designer/editor/pane/braces.h"
#include "designer/editor/pane/dragged_file.h"
#include "designer/editor/pane/line_ends.h"
#include "designer/editor/pane/markers.h"
#include "designer/editor/pane/pane_commands.h"
#include "designer/editor/pane/pane_setup.h"
#include "designer/editor/pane/styling.h"
#include "designer/editor/pane/text_changes.h"
#include "designer/editor/script_file.h"
#include "designer/script/classes/ozr_class_manager_p.h"
#include "platform/base/text/codepage.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QMimeData>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <algorithm>

namespace {

constexpr size_t longestSelection = 999;

// They lead to another key, and change nothing.
bool IsModifier(int key) {
    return (key >= Qt::Key_Shift && key <= Qt::Key_ScrollLock) || key == Qt::Key_AltGr;
}

} // namespace

CScintilla::CScintilla(SharedText& shared, const CScintilla* first, QWidget* parent)
    : SciView(parent), shared_(shared), aids_(*this, shared), search_(*this) {
    if (first) SendScintilla(SCI_SETDOCPOINTER, 0ul, first->SendScintillaPtrResult(SCI_GETDOCPOINTER));
    InitializePane(*this, shared.language);
    ApplySettings();
    connect(this, &Sci::SCN_MODIFYATTEMPTRO, this, &CScintilla::OnModifyAttempt);
    connect(this, &Sci::SCN_CHARADDED, this, &CScintilla::OnCharAdded);
    connect(this, &Sci::SCN_STYLENEEDED, this, &CScintilla::OnStyleNeeded);
    connect(this, &Sci::SCN_UPDATEUI, this, &CScintilla::OnUpdate);
    connect(this, &Sci::SCN_DWELLSTART, this, [this](int position) { aids_.OnDwellStart(position); });
    connect(this, &Sci::SCN_DWELLEND, this, [this] { aids_.OnDwellEnd(); });
    connect(this, qOverload<const char*, int>(&Sci::SCN_AUTOCSELECTION), this, [this] {
        if (guard_ == Guard::Off && !MayChange()) Send(SCI_AUTOCCANCEL); // chosen with the mouse
    });
    connect(this, &Sci::SCN_AUTOCCHARDELETED, this, [this] { aids_.FollowTypedWord(); });
    connect(this, &Sci::SCN_ZOOM, this, [this] {
        aids_.CancelTip();
        FitLineNumbers(*this, shared_.Settings().showLineNo);
    });
    for (const QScrollBar* bar : {verticalScrollBar(), horizontalScrollBar()})
        connect(bar, &QScrollBar::actionTriggered, this, [this] { aids_.CancelTip(); });
    askingSoon_.setSingleShot(true);
    askingSoon_.setInterval(plat::gapInTyping);
    connect(&askingSoon_, &QTimer::timeout, this, &CScintilla::FinishComposing);
    if (first) return;
    connect(this, &Sci::SCN_SAVEPOINTLEFT, this, &CScintilla::ReportModified);
    connect(this, &Sci::SCN_SAVEPOINTREACHED, this, &CScintilla::ReportModified);
}

void CScintilla::ApplySettings(bool onPaper) {
    ApplyPaneSettings(*this, shared_.language, shared_.context.services.settings, onPaper);
}

void CScintilla::FollowClassModel() {
    if (!shared_.sourceFile) return;
    const ClassModel model = shared_.sourceFile->ClassModel();
    if (!model || model == std::exchange(shared_.colouredBy, model)) return;
    const auto& words = model->GetKeywords();
    shared_.lexer.SetNames(words.classes, words.properties + ' ' + words.events + ' ' + words.methods,
                           words.constants);
    Send(SCI_STARTSTYLING, 0); // all is styled anew when it shows
    viewport()->update();
}

void CScintilla::SetContent(std::string_view text) {
    const std::string_view old = Text();
    if (old == text) return;
    const auto [head, tail] = CommonEnds(old, text);
    const SciRange changed{static_cast<int>(head), static_cast<int>(old.size() - tail)};
    const std::pair<Marker, std::vector<int>> kept[] = {
        {Marker::Breakpoint, MarkedLines(*this, Marker::Breakpoint)},
        {Marker::Bookmark, MarkedLines(*this, Marker::Bookmark)},
        {Marker::Position, {}}};
    const Writable writable(*this);
    Replace(changed, text.substr(head, text.size() - tail - head));
    for (const auto& [marker, lines] : kept) {
        MarkerDeleteAll(marker);
        for (const int line : lines)
            if (line < GetLineCount()) MarkerAdd(line, marker);
    }
    AdoptFirstLineEnd(*this);
}

QString CScintilla::GetSelectionOrWord() const {
    const SciRange selection = Selection();
    std::string_view text =
        selection.IsEmpty() ? WordAt(Text(), static_cast<size_t>(Caret())) : Text(selection);
    text = CutToLength(text, longestSelection);
    if (text.ends_with('\n')) text.remove_suffix(1);
    if (text.ends_with('\r')) text.remove_suffix(1);
    return FromUtf8(text);
}

void CScintilla::SaveViewState() {
    saved_ = {Send(SCI_GETFIRSTVISIBLELINE), Send(SCI_GETANCHOR), Caret(), GetCurrentLine()};
}

void CScintilla::RestoreViewState() {
    const std::optional<ViewState> state = std::exchange(saved_, {});
    if (!state || state->caretLine == GetCurrentLine()) return;
    Select(state->anchor, state->caret);
    Send(SCI_SETFIRSTVISIBLELINE, state->firstVisibleLine);
}

std::optional<CommandState> CScintilla::StateOf(std::string_view command) {
    const PaneCommand* own = FindPaneCommand(command);
    return own ? CommandState{own->IsEnabled(*this)} : SciView::StateOf(command);
}

void CScintilla::Execute(std::string_view command) {
    if (const PaneCommand* own = FindPaneCommand(command)) return own->Execute(*this);
    bool isDone = false; // an undo that came again would take out what others have written
    Guarded([&] {
        if (!std::exchange(isDone, command == "edit.undo")) SciView::Execute(command);
    });
}

// A guarded text is read-only while the component handles the input, so that it asks before the first change.
void CScintilla::Guarded(const std::function<void()>& input) {
    if (guard_ != Guard::Off || IsReadOnly() || !shared_.host.IsGuarded()) return input();
    const int anchor = Send(SCI_GETANCHOR), caret = Caret();
    guard_ = Guard::Unasked;
    SetReadOnly(true);
    input();
    SetReadOnly(false);
    if (std::exchange(guard_, Guard::Off) != Guard::AwaitsFile) return;
    // In the old text, saving would lose either the input or what others have written. So it comes again.
    const bool hasSelected = anchor != Send(SCI_GETANCHOR) || caret != Caret(); // what it was about to change
    if (hasSelected) Select(anchor, caret);
    shared_.host.FollowFile();
    input();
}

void CScintilla::OnModifyAttempt() {
    if (guard_ != Guard::Unasked) return;
    guard_ = Guard::Refused; // one key can try several changes
    if (!shared_.host.CanModify()) return;
    if (shared_.host.IsBehindFile()) return void(guard_ = Guard::AwaitsFile);
    guard_ = Guard::Off;
    SetReadOnly(false);
}

void CScintilla::keyPressEvent(QKeyEvent* event) {
    const bool asksForHelp = event->key() == Qt::Key_F1 && event->modifiers() == Qt::NoModifier;
    if (const QString word = asksForHelp ? GetSelectionOrWord() : QString(); !word.isEmpty())
        return shared_.context.services.help.ShowHelp(word);
    if (askingSoon_.isActive() && !IsModifier(event->key())) {
        FinishComposing();
        if (shared_.host.IsGuarded()) return;
    }
    Guarded([&] { SciView::keyPressEvent(event); });
    if (event->key() == Qt::Key_Insert) ReportCaret();
}

// The middle button pastes.
void CScintilla::mousePressEvent(QMouseEvent* event) {
    if (IsComposing() && shared_.host.IsGuarded()) return FinishComposing(); // the click went to the question
    if (event->button() != Qt::MiddleButton || MayChange()) SciView::mousePressEvent(event);
}

// Dragging the selection away would take it out of the text.
void CScintilla::mouseMoveEvent(QMouseEvent* event) {
    Guarded([&] { SciView::mouseMoveEvent(event); });
}

// Files are for the main window to open.
void CScintilla::dragEnterEvent(QDragEnterEvent* event) {
    if (event->mimeData()->hasUrls())
        event->ignore();
    else
        SciView::dragEnterEvent(event);
}

// Keys are for the text that has come, not for the tree that it came from.
void CScintilla::dropEvent(QDropEvent* event) {
    QDragLeaveEvent end; // the component would go on drawing its caret at the pointer
    dragLeaveEvent(&end);
    if (!MayChange()) return;
    SciView::dropEvent(event);
    if (event->source() != this) Send(SCI_SETEMPTYSELECTION, Selection().end);
    setFocus();
}

// In the script of another project, the file's own path would mean a file of that one.
QByteArray CScintilla::fromMimeData(const QMimeData* source, bool& rectangular) const {
    const QString file = source->data(DraggedFile::path), script = shared_.host.DocumentPath();
    if (file.isEmpty() || script.isEmpty() || script.startsWith(source->data(DraggedFile::projectFolder)))
        return SciView::fromMimeData(source, rectangular);
    const QString folder = GetFolderOfPath(script);
    return UrlPathOf(GetRelativePath(folder, file), folder).toUtf8();
}

// A question takes the keyboard from the input method, and with it what is on its way there. So it waits for
// a pause between two words, and what is finished before stands in the text as if it were not.
void CScintilla::inputMethodEvent(QInputMethodEvent* event) {
    if (unasked_.isEmpty() && !shared_.host.IsGuarded()) return Compose(*event);
    const int before = static_cast<int>((unasked_ += event->commitString()).size());
    QList<QInputMethodEvent::Attribute> attributes = event->attributes();
    for (QInputMethodEvent::Attribute& each : attributes) each.start += before;
    const bool isBetweenWords = event->preeditString().isEmpty();
    if (isBetweenWords) attributes = {{QInputMethodEvent::Cursor, before, 1}};
    QInputMethodEvent unfinished(unasked_ + event->preeditString(), attributes);
    Compose(unfinished);
    if (isBetweenWords && before > 0)
        askingSoon_.start();
    else
        askingSoon_.stop();
}

void CScintilla::FinishComposing() {
    if (!IsComposing() || guard_ != Guard::Off) return;
    if (unasked_.isEmpty() && !shared_.host.IsGuarded()) return SciView::FinishComposing();
    bool mayChange = false;
    {
        const QScopedValueRollback asking(guard_, Guard::Refused);
        mayChange = MayChange();
    }
    QGuiApplication::inputMethod()->reset();
    QInputMethodEvent finished;
    if (mayChange) finished.setCommitString(UnfinishedText());
    askingSoon_.stop();
    unasked_.clear();
    Compose(finished);
}

void CScintilla::Compose(QInputMethodEvent& event) {
    const bool bringsText = !event.commitString().isEmpty() || !event.preeditString().isEmpty();
    if (bringsText && !IsComposing()) aids_.BeginComposing();
    shared_.isComposing = true;
    SciView::inputMethodEvent(&event);
    shared_.isComposing = IsComposing();
    if (!IsComposing()) aids_.EndComposing();
    shared_.host.SetModifiedByEditor(Send(SCI_GETMODIFY));
    // Some input methods hand plain letters over in this way too.
    if (!event.commitString().isEmpty()) OnCharAdded(event.commitString().back().unicode());
}

void CScintilla::focusInEvent(QFocusEvent* event) {
    SciView::focusInEvent(event);
    parentWidget()->setFocusProxy(this);
    FollowClassModel();
    ReportCaret();
}

void CScintilla::wheelEvent(QWheelEvent* event) {
    aids_.CancelTip();
    if (!Send(SCI_AUTOCACTIVE)) SciView::wheelEvent(event);
}

void CScintilla::changeEvent(QEvent* event) {
    if (event->type() == QEvent::PaletteChange) ApplySettings();
    SciView::changeEvent(event);
}

void CScintilla::leaveEvent(QEvent* event) {
    aids_.CancelTip();
    SciView::leaveEvent(event);
}

void CScintilla::contextMenuEvent(QContextMenuEvent* event) {
    setFocus();
    shared_.context.services.commands.ShowContextMenu(EditorContextMenu(), ContextMenuPoint(*this, *event));
}

void CScintilla::OnCharAdded(int typed) {
    if (!shared_.isComposing && !IsReadOnly()) aids_.CharAdded(typed);
}

// A changed fold level makes the component look for the end of the block, and so ask for more styles.
void CScintilla::OnStyleNeeded(int position) {
    if (!shared_.language.isScript || shared_.isStyling) return;
    const QScopedValueRollback styling(shared_.isStyling, true);
    StyleWith(shared_.lexer, *this, position);
}

void CScintilla::OnUpdate(int updated) {
    if ((updated & SC_UPDATE_CONTENT) && !hasFocus()) DropColumnOfCarets();
    if (std::exchange(fittedLineCount_, GetLineCount()) != GetLineCount())
        FitLineNumbers(*this, shared_.Settings().showLineNo);
    HighlightBraces(*this, shared_.language);
    aids_.UpdateParameterHint();
    if (parentWidget()->focusProxy() == this) ReportCaret();
}

void CScintilla::ReportModified() {
    if (!shared_.isComposing) shared_.host.SetModifiedByEditor(Send(SCI_GETMODIFY));
}

void CScintilla::ReportCaret() {
    constexpr int longestCharacter = 4;
    constexpr unsigned bothLineEnds = 0x0D0A;
    const int caret = Caret();
    const std::string_view next = Text({caret, std::min(caret + longestCharacter, GetLength())});
    const unsigned code = next.empty()               ? 0
                          : next.starts_with("\r\n") ? bothLineEnds
                                                     : plat::Utf8At(next, 0).code;
    shared_.host.ShowStatus(CaretStatus{GetCurrentLine() + 1, Send(SCI_GETCOLUMN, caret) + 1, caret, code,
                                        Send(SCI_GETOVERTYPE) != 0});
}
