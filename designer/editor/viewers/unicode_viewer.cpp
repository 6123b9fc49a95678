#include "designer/editor/viewers/unicode_viewer.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/base/texts/error_message.h"
#include "designer/editor/editor_context.h"
#include "designer/editor/pane/pane_commands.h"
#include "designer/editor/pane/sci_view.h"
#include "designer/editor/pane/split_panes.h"
#include "designer/editor/search/find_dlg.h"
#include "designer/editor/search/go_line_dlg.h"

#include <QScrollBar>
#include <QTextBlock>
#include <algorithm>

namespace {

constexpr int unitsNotFound = 9;

constexpr std::string_view ownCommands[] = {"edit.copy",         "edit.selectAll",    "edit.find",
                                            "edit.findNext",     "edit.findPrevious", "edit.findWord",
                                            "edit.findWordBack", "edit.goTo"};
constexpr std::string_view refusedCommands[] = {"edit.cut",  "edit.paste",   "edit.delete",     "edit.undo",
                                                "edit.redo", "edit.replace", "view.syncProject"};

} // namespace

CUnicodeWnd::CUnicodeWnd(EditorContext& context, IEditorHost& host, QWidget* parent)
    : QPlainTextEdit(parent), context_(context), host_(host) {
    setFrameShape(QFrame::NoFrame);
    setReadOnly(true);
    setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    setLineWrapMode(NoWrap);
    ApplySettings();
    connect(this, &QPlainTextEdit::cursorPositionChanged, this, &CUnicodeWnd::ReportCaret);
    connect(this, &QPlainTextEdit::selectionChanged, this, &CUnicodeWnd::ReportCaret);
}

void CUnicodeWnd::ApplySettings() {
    const DesignerSettings& settings = context_.services.settings;
    setFont(settings.Font(PaneFont::ScriptEditor));
    setTabStopDistance(fontMetrics().horizontalAdvance(' ') * std::max(settings.editor.tabSize, 1));
}

void CUnicodeWnd::ReportCaret() {
    const int start = textCursor().selectionStart();
    const QTextBlock line = document()->findBlock(start);
    const QChar next = document()->characterAt(start);
    const unsigned code = next == QChar::ParagraphSeparator ? '\r' : next.unicode();
    host_.ShowStatus(CaretStatus{line.blockNumber() + 1, start - line.position() + 1, start, code});
}

void CUnicodeWnd::focusInEvent(QFocusEvent* event) {
    QPlainTextEdit::focusInEvent(event);
    parentWidget()->setFocusProxy(this);
    ReportCaret();
}

void CUnicodeWnd::contextMenuEvent(QContextMenuEvent* event) {
    setFocus();
    context_.services.commands.ShowContextMenu(EditorContextMenu(), ContextMenuPoint(*this, *event));
}

void CUnicodeWnd::TakeFindText() {
    const QString text = textCursor().selectedText();
    context_.viewerSearch.findText = text.contains(QChar::ParagraphSeparator) ? QString() : text;
}

void CUnicodeWnd::ShowFindDialog() {
    ViewerSearchState& state = context_.viewerSearch;
    TakeFindText();
    CFindDlg dialog(*this, state.findText, state.history, state.options);
    dialog.OfferPlainTextOnly();
    if (!RunDialog(dialog)) return;
    state.history.Push(state.findText = dialog.Text());
    state.options = dialog.Options();
    Find(state.options.upwards);
}

void CUnicodeWnd::Find(bool upwards) {
    const ViewerSearchState& state = context_.viewerSearch;
    if (state.findText.isEmpty()) return ShowFindDialog();
    QTextDocument::FindFlags flags;
    flags.setFlag(QTextDocument::FindBackward, upwards);
    flags.setFlag(QTextDocument::FindCaseSensitively, state.options.matchCase);
    flags.setFlag(QTextDocument::FindWholeWords, state.options.wholeWord);
    QTextCursor found = document()->find(state.findText, textCursor(), flags);
    if (found.isNull() && state.options.wraps)
        found = document()->find(state.findText, upwards ? document()->characterCount() - 1 : 0, flags);
    if (found.isNull())
        CErrorMessage::ShowMessage(unitsNotFound, state.findText);
    else
        setTextCursor(found);
}

void CUnicodeWnd::GoToAskedLine() {
    const int current = document()->findBlock(textCursor().selectionStart()).blockNumber() + 1;
    const std::optional<int> line = CGoLineDlg::Ask(*this, current, blockCount());
    if (!line) return;
    const QTextBlock block = document()->findBlockByNumber(std::min(*line, blockCount()) - 1);
    setTextCursor(QTextCursor(block));
    verticalScrollBar()->setValue(block.firstLineNumber());
}

std::optional<CommandState> CUnicodeWnd::StateOf(std::string_view command) {
    if (command == "edit.wrap") return CommandState{.isChecked = lineWrapMode() != NoWrap};
    if (std::ranges::count(ownCommands, command)) return CommandState{true};
    if (std::ranges::count(refusedCommands, command)) return CommandState{false};
    return {};
}

void CUnicodeWnd::Execute(std::string_view command) {
    const bool upwards = context_.viewerSearch.options.upwards;
    if (command == "edit.copy") copy();
    if (command == "edit.selectAll") selectAll();
    if (command == "edit.find") ShowFindDialog();
    if (command == "edit.goTo") GoToAskedLine();
    if (command == "edit.wrap") setLineWrapMode(lineWrapMode() == NoWrap ? WidgetWidth : NoWrap);
    if (command == "edit.findWord" || command == "edit.findWordBack") TakeFindText();
    if (command == "edit.findNext" || command == "edit.findWord") Find(upwards);
    if (command == "edit.findPrevious" || command == "edit.findWordBack") Find(!upwards);
}

CUnicodeViewer::CUnicodeViewer(EditorContext& context, IEditorHost& host)
    : upper_(new CUnicodeWnd(context, host, &splitter_)), lower_(new CUnicodeWnd(context, host, &splitter_)) {
    lower_->setObjectName("mainPane");
    SetUpSplitPanes(splitter_, *upper_, *lower_);
}

void CUnicodeViewer::ApplySettings() {
    for (CUnicodeWnd* pane : {lower_, upper_}) pane->ApplySettings();
}

void CUnicodeViewer::SetContent(std::string content) {
    content_ = std::move(content);
    const QString text = FromUtf8(ConvertTextToUtf8(content_, encodingUtf8).utf8);
    for (CUnicodeWnd* pane : {lower_, upper_}) pane->setPlainText(text);
}
