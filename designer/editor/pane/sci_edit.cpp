#include "designer/editor/pane/sci_edit.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/editor/pane/dark_ground.h"
#include "engine/display/drawing/palette_table.h"

#include <QContextMenuEvent>
#include <QScrollBar>

namespace {

constexpr int savedStyles = 20;

} // namespace

CSciEdit::CSciEdit(Commands& commands, QWidget* parent)
    : SciView(parent), commands_(commands), font_(font()) {
    Send(SCI_SETCARETLINEVISIBLE, true);
    ApplyStyles();
}

void CSciEdit::AppendText(const QString& text, int style) {
    if (text.isEmpty()) return;
    const QByteArray bytes = text.toUtf8();
    const int start = GetLength();
    Send(SCI_SETUNDOCOLLECTION, !IsReadOnly()); // output would be kept twice
    {
        const Writable writable(*this);
        SendText(SCI_APPENDTEXT, bytes.size(), bytes.constData());
    }
    Send(SCI_SETUNDOCOLLECTION, true);
    Send(SCI_STARTSTYLING, start);
    Send(SCI_SETSTYLING, bytes.size(), style);
    Send(SCI_GOTOPOS, GetLength());
    if (start == 0) viewport()->update(); // an empty pane may have shown a hint
}

// Half of the text goes at once, since each time all that stays has to be moved.
void CSciEdit::DropOldLines(int longest, const QString& remark) {
    if (GetLength() <= longest) return;
    const int firstKept = LineFromPosition(GetLength() - longest / 2);
    Send(SCI_SETUNDOCOLLECTION, false);
    {
        const Writable writable(*this);
        Replace({0, LineStart(firstKept)}, remark.toStdString() + '\n');
    }
    Send(SCI_SETUNDOCOLLECTION, true);
}

void CSciEdit::PutText(const QString& text) {
    const Writable writable(*this);
    const QByteArray bytes = text.toUtf8();
    SendText(SCI_ADDTEXT, bytes.size(), bytes.constData());
}

void CSciEdit::SetText(const QString& text) {
    const Writable writable(*this);
    Send(SCI_CLEARALL);
    Send(SCI_SETSCROLLWIDTH, 1);
    PutText(text);
    Send(SCI_GOTOPOS, 0);
    Send(SCI_EMPTYUNDOBUFFER);
    viewport()->update();
}

QString CSciEdit::GetText() const {
    return FromUtf8(Text());
}

QString CSciEdit::GetLine(int line) const {
    if (line < 0 || line >= GetLineCount()) return {};
    return FromUtf8(Text({LineStart(line), LineStart(line) + Send(SCI_LINELENGTH, line)}));
}

void CSciEdit::SetFont(const QFont& font) {
    font_ = font;
    ApplyStyles();
}

void CSciEdit::ApplyStyles() {
    const QPalette& colors = palette();
    const bool isDark = IsDark(colors);
    ResetStyles(font_, colors.text().color(), colors.base().color());
    for (int style = 1; style < savedStyles; ++style) {
        const QColor color(PaletteTable::firstColors[static_cast<size_t>(style)]);
        SetColor(SCI_STYLESETFORE, style, isDark ? ForDarkGround(color) : color);
    }
    SetColor(SCI_STYLESETBACK, STYLE_LINENUMBER, colors.base().color());
    ColorSelectionAndCaret(*this);
}

std::optional<CommandState> CSciEdit::StateOf(std::string_view command) {
    return command == "edit.clear" ? CommandState{} : SciView::StateOf(command);
}

void CSciEdit::Execute(std::string_view command) {
    if (command != "edit.clear") return SciView::Execute(command);
    if (IsReadOnly())
        ClearAll();
    else
        Send(SCI_CLEARALL); // can be undone
}

void CSciEdit::contextMenuEvent(QContextMenuEvent* event) {
    setFocus();
    commands_.ShowContextMenu(menu_, ContextMenuPoint(*this, *event));
}

// The latest output stays in sight when the pane shrinks.
void CSciEdit::resizeEvent(QResizeEvent* event) {
    const QScrollBar& bar = *verticalScrollBar();
    const bool showedEnd = Caret() == GetLength() && bar.value() == bar.maximum();
    SciView::resizeEvent(event);
    if (showedEnd) Send(SCI_SCROLLCARET);
}

void CSciEdit::changeEvent(QEvent* event) {
    if (event->type() == QEvent::PaletteChange) ApplyStyles();
    SciView::changeEvent(event);
}
