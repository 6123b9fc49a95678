#include "designer/editor/viewers/binary_edit.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/base/settings/fixed_font.h"
#include "designer/base/texts/error_message.h"
#include "designer/editor/editor_context.h"
#include "designer/editor/pane/sci_view.h"
#include "designer/editor/search/find_dlg.h"
#include "designer/editor/search/go_line_dlg.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMimeData>
#include <QPainter>
#include <algorithm>

namespace {

constexpr int bytesNotFound = 9;

QFont FixedFont(const DesignerSettings& settings) {
    QFont font = SystemFixedFont();
    font.setPointSize(QFontInfo(settings.Font(PaneFont::ScriptEditor)).pointSize());
    return font;
}

bool ClipboardHasBytes() {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    return data && data->hasFormat(CBinaryEdit::clipboardFormat);
}

} // namespace

CBinaryEdit::CBinaryEdit(EditorContext& context, IEditorHost& host) : context_(context), host_(host) {
    setAttribute(Qt::WA_InputMethodEnabled);
    CBinaryEdit::ApplySettings();
    connect(this, &HexView::CaretPlaced, this, &CBinaryEdit::ReportCaret);
}

void CBinaryEdit::ApplySettings() {
    const QFont font = FixedFont(context_.services.settings);
    SetFont(font, font.pointSizeF());
}

void CBinaryEdit::SetContent(std::string content) {
    bytes_.SetData(std::move(content));
    awaitsSecondDigit_ = false;
    FollowData();
}

void CBinaryEdit::SetSavePoint() {
    bytes_.SetSavePoint();
    host_.SetModifiedByEditor(false);
}

void CBinaryEdit::ReportCaret() {
    const auto caret = static_cast<int>(GetCaret());
    const auto byte =
        static_cast<uint8_t>(caret < bytes_.Size() ? bytes_.Data()[static_cast<size_t>(caret)] : 0);
    host_.ShowStatus(
        CaretStatus{caret / HexLayout::bytesPerLine, caret % HexLayout::bytesPerLine, caret, byte});
}

void CBinaryEdit::Change(int64_t position, int64_t length, std::string_view bytes, int64_t caret) {
    bytes_.Replace(position, length, bytes);
    SetCaret(caret);
    host_.SetModifiedByEditor(bytes_.IsModified());
}

void CBinaryEdit::DeleteSelection() {
    if (HasSelection()) Change(SelectionBegin(), SelectionLength(), {}, SelectionBegin());
}

void CBinaryEdit::DeleteAt(int64_t position) {
    awaitsSecondDigit_ = false;
    if ((!HasSelection() && (position < 0 || position >= bytes_.Size())) || !MayChange()) return;
    if (HasSelection())
        DeleteSelection();
    else
        Change(position, 1, {}, position);
}

void CBinaryEdit::WriteByte(char byte, int64_t caret) {
    Change(GetCaret(), inserts_ || GetCaret() == bytes_.Size() ? 0 : 1, {&byte, 1}, caret);
}

void CBinaryEdit::TypeDigit(int digit) {
    if (!awaitsSecondDigit_) {
        WriteByte(static_cast<char>(digit), GetCaret());
        awaitsSecondDigit_ = true;
        return;
    }
    const auto byte = static_cast<char>(bytes_.Data()[static_cast<size_t>(GetCaret())] * 16 + digit);
    Change(GetCaret(), 1, {&byte, 1}, GetCaret() + 1);
}

void CBinaryEdit::Type(const QString& text) {
    for (const QChar c : text) {
        const std::string narrow = ToNarrow(QString(c));
        const int digit = HexDigitOf(c.unicode());
        if (column_ == HexColumn::Values ? digit < 0 : narrow == "?" && c != '?') continue;
        if (!MayChange()) return;
        DeleteSelection();
        if (column_ == HexColumn::Values)
            TypeDigit(digit);
        else
            for (const char byte : narrow) WriteByte(byte, GetCaret() + 1);
    }
}

void CBinaryEdit::keyPressEvent(QKeyEvent* event) {
    if (MoveByKey(*event)) return;
    if (event->modifiers() & (Qt::ControlModifier | Qt::AltModifier)) return event->ignore();
    switch (event->key()) {
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
        column_ = column_ == HexColumn::Values ? HexColumn::Characters : HexColumn::Values;
        awaitsSecondDigit_ = false;
        break;
    case Qt::Key_Insert: inserts_ = !inserts_; break;
    case Qt::Key_Backspace: return DeleteAt(GetCaret() - 1);
    case Qt::Key_Delete: return DeleteAt(GetCaret());
    default: return Type(event->text());
    }
    viewport()->update();
}

void CBinaryEdit::inputMethodEvent(QInputMethodEvent* event) {
    Type(event->commitString());
}

void CBinaryEdit::Copy() const {
    auto data = std::make_unique<QMimeData>();
    data->setData(clipboardFormat, QByteArray(bytes_.Data().data() + SelectionBegin(), SelectionLength()));
    QGuiApplication::clipboard()->setMimeData(data.release());
}

void CBinaryEdit::Paste() {
    if (!MayChange() || !ClipboardHasBytes()) return;
    const std::string pasted = QGuiApplication::clipboard()->mimeData()->data(clipboardFormat).toStdString();
    DeleteSelection();
    Change(GetCaret(), 0, pasted, GetCaret() + std::ssize(pasted));
}

void CBinaryEdit::UndoOrRedo(bool undoes) {
    if (!MayChange()) return;
    SetCaret(undoes ? bytes_.Undo() : bytes_.Redo());
    host_.SetModifiedByEditor(bytes_.IsModified());
}

void CBinaryEdit::ShowFindDialog() {
    CFindDlg dialog(*this, findText_, {}, findOptions_);
    dialog.OfferBytesOnly();
    if (!RunDialog(dialog)) return;
    findText_ = dialog.Text();
    findOptions_ = dialog.Options();
    Find(findOptions_.upwards);
}

void CBinaryEdit::Find(bool upwards) {
    if (findText_.isEmpty()) return ShowFindDialog();
    const std::string pattern = BytePattern(ToNarrow(findText_));
    const int64_t start =
        !HasSelection() ? GetCaret() : SelectionBegin() + (upwards ? SelectionLength() - 1 : 1);
    const std::optional<int64_t> found = bytes_.Find(pattern, start, upwards, findOptions_.wraps);
    if (!found) return void(CErrorMessage::ShowMessage(bytesNotFound, findText_));
    SetCaret(*found);
    SetCaret(*found + std::ssize(pattern), true);
}

void CBinaryEdit::Jump() {
    if (const auto text = CGoLineDlg::AskOffset(*this))
        SetCaret(OffsetOf(text->toStdU16String(), GetCaret()), HasSelection());
}

std::optional<CommandState> CBinaryEdit::StateOf(std::string_view command) {
    if (command == "edit.paste") return CommandState{!isReadOnly_ && ClipboardHasBytes()};
    const std::pair<std::string_view, bool> states[] = {{"edit.undo", bytes_.CanUndo() && !isReadOnly_},
                                                        {"edit.redo", bytes_.CanRedo() && !isReadOnly_},
                                                        {"edit.cut", HasSelection() && !isReadOnly_},
                                                        {"edit.copy", HasSelection()},
                                                        {"edit.delete", !isReadOnly_},
                                                        {"edit.selectAll", true},
                                                        {"edit.find", true},
                                                        {"edit.findNext", true},
                                                        {"edit.findPrevious", true},
                                                        {"edit.goTo", true}};
    for (const auto& [name, isEnabled] : states)
        if (name == command) return CommandState{isEnabled};
    return {};
}

void CBinaryEdit::Execute(std::string_view command) {
    if (command == "edit.undo" || command == "edit.redo") UndoOrRedo(command == "edit.undo");
    if (command == "edit.copy") Copy();
    if (command == "edit.cut" && MayChange()) {
        Copy();
        DeleteSelection();
    }
    if (command == "edit.paste") Paste();
    if (command == "edit.delete") DeleteAt(GetCaret());
    if (command == "edit.selectAll") Select(bytes_.Size(), 0);
    if (command == "edit.find") ShowFindDialog();
    if (command == "edit.findNext") Find(findOptions_.upwards);
    if (command == "edit.findPrevious") Find(!findOptions_.upwards);
    if (command == "edit.goTo") Jump();
}

void CBinaryEdit::contextMenuEvent(QContextMenuEvent* event) {
    context_.services.commands.ShowContextMenu({"edit.undo", "edit.redo", "-", "edit.cut", "edit.copy",
                                                "edit.paste", "edit.delete", "-", "edit.selectAll", "-",
                                                "edit.find"},
                                               ContextMenuPoint(*this, *event));
}

int64_t CBinaryEdit::PrintPage(const PrintedPage& page) {
    QFont font(FixedFont(context_.services.settings), page.painter.device());
    const auto layoutOf = [&] { return HexLayout(QFontMetrics(font, page.painter.device()), bytes_.Size()); };
    while (layoutOf().Columns() * layoutOf().Cell().width() > page.area.width() && font.pointSize() > 1)
        font.setPointSize(font.pointSize() - 1);
    const HexLayout layout = layoutOf();
    const int rows = std::max(page.area.height() / layout.Cell().height() - 1, 0);
    if (page.isDrawn) {
        const HexColors colors = HexColors::On(Qt::white, Qt::black);
        page.painter.setFont(font);
        page.painter.translate(page.area.topLeft());
        layout.DrawHeader(page.painter, colors);
        layout.DrawLines(page.painter, bytes_.Data(), page.start, rows, colors);
    }
    return page.start + int64_t{rows} * HexLayout::bytesPerLine;
}
