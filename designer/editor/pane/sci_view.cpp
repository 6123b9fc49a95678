#include "designer/editor/pane/sci_view.h"

#include <QAccessible>
#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QWheelEvent>
#include <algorithm>
#include <utility>

namespace {

constexpr int controlCharacterSize = 6;

// Translucent, it suits light and dark grounds, and the caret's line does not hide it.
constexpr int positionGround = 3, groundAlpha = 80;
constexpr QRgb groundColor = 0x20C060;

struct PlainCommand {
    std::string_view name;
    unsigned message;
    bool changesText = false;
    unsigned question = 0; // whether it can be done now
};

constexpr PlainCommand plainCommands[] = {{"edit.copy", Sci::SCI_COPY},
                                          {"edit.selectAll", Sci::SCI_SELECTALL},
                                          {"edit.cut", Sci::SCI_CUT, true},
                                          {"edit.paste", Sci::SCI_PASTE, true},
                                          {"edit.delete", Sci::SCI_CLEAR, true},
                                          {"edit.undo", Sci::SCI_UNDO, true, Sci::SCI_CANUNDO},
                                          {"edit.redo", Sci::SCI_REDO, true, Sci::SCI_CANREDO}};

const PlainCommand* FindCommand(std::string_view name) {
    const auto* found = std::ranges::find(plainCommands, name, &PlainCommand::name);
    return found == std::end(plainCommands) ? nullptr : found;
}

} // namespace

SciView::SciView(QWidget* parent) : QsciScintillaBase(parent) {
    setFrameShape(QFrame::NoFrame);
    Send(SCI_SETCODEPAGE, SC_CP_UTF8);
    Send(SCI_USEPOPUP, false);
    Send(SCI_SETLAYOUTCACHE, SC_CACHE_PAGE);
    // Only screen readers need to hear of each change, and for them the component converts all text before
    // it.
    Send(SCI_SETMODEVENTMASK, QAccessible::isActive() ? SC_MOD_INSERTTEXT | SC_MOD_DELETETEXT : 0);
    Send(SCI_SETSCROLLWIDTH, 1);
    Send(SCI_SETSCROLLWIDTHTRACKING, true);
    connect(this, &QsciScintillaBase::SCN_UPDATEUI, this, [this] { updateMicroFocus(Qt::ImQueryInput); });
    DefineMarker(static_cast<int>(Marker::Breakpoint), SC_MARK_CIRCLE, Qt::white, Qt::red);
    DefineMarker(static_cast<int>(Marker::Bookmark), SC_MARK_CIRCLE, Qt::white, Qt::cyan);
    DefineMarker(static_cast<int>(Marker::Position), SC_MARK_SHORTARROW, Qt::white, Qt::blue);
    DefineMarker(positionGround, SC_MARK_BACKGROUND, groundColor, groundColor);
    Send(SCI_MARKERSETALPHA, positionGround, groundAlpha);
}

std::string_view SciView::Text() const {
    return {static_cast<const char*>(SendScintillaPtrResult(SCI_GETCHARACTERPOINTER)),
            static_cast<size_t>(GetLength())};
}

std::string_view SciView::Text(SciRange range) const {
    range.end = std::min(range.end, GetLength());
    if (range.Length() <= 0) return {};
    const long address =
        SendScintilla(SCI_GETRANGEPOINTER, static_cast<unsigned long>(range.start), long{range.Length()});
    return {reinterpret_cast<const char*>(address), static_cast<size_t>(range.Length())};
}

void SciView::Replace(SciRange range, std::string_view text) {
    DropColumnOfCarets(); // its places do not move with the text
    Send(SCI_SETTARGETRANGE, range.start, range.end);
    SendText(SCI_REPLACETARGET, std::ssize(text), text.empty() ? "" : text.data());
}

void SciView::DropColumnOfCarets() {
    if (Send(SCI_GETSELECTIONMODE) == SC_SEL_THIN) Send(SCI_SETEMPTYSELECTION, Caret());
}

void SciView::GotoLine(int line) {
    line = std::min(line, GetLineCount() - 1);
    Send(SCI_ENSUREVISIBLEENFORCEPOLICY, line);
    Send(SCI_GOTOLINE, line);
    Send(SCI_CHOOSECARETX); // else Down would lead to the column from which it has come
}

void SciView::Reveal(SciRange range) {
    if (Send(SCI_GETALLLINESVISIBLE)) return;
    const int last = LineFromPosition(std::max(range.start, range.end));
    for (int line = LineFromPosition(std::min(range.start, range.end)); line <= last; ++line)
        Send(SCI_ENSUREVISIBLE, line);
}

int SciView::MarkerAdd(int line, Marker marker) {
    if (marker == Marker::Position) Send(SCI_MARKERADD, line, positionGround);
    return Send(SCI_MARKERADD, line, static_cast<int>(marker));
}

void SciView::MarkerDeleteAll(Marker marker) {
    if (marker == Marker::Position) Send(SCI_MARKERDELETEALL, positionGround);
    Send(SCI_MARKERDELETEALL, static_cast<int>(marker));
}

void SciView::StyleUpTo(int position) {
    const int styled = Send(SCI_GETENDSTYLED);
    if (styled < position) Send(SCI_COLOURISE, LineStart(LineFromPosition(styled)), position);
}

void SciView::ResetStyles(const QFont& font, const QColor& fore, const QColor& back) {
    Send(SCI_STYLERESETDEFAULT);
    SendText(SCI_STYLESETFONT, STYLE_DEFAULT, font.family().toUtf8().constData());
    Send(SCI_STYLESETSIZE, STYLE_DEFAULT, QFontInfo(font).pointSize());
    Send(SCI_STYLESETBOLD, STYLE_DEFAULT, font.bold());
    Send(SCI_STYLESETITALIC, STYLE_DEFAULT, font.italic());
    SetColor(SCI_STYLESETFORE, STYLE_DEFAULT, fore);
    SetColor(SCI_STYLESETBACK, STYLE_DEFAULT, back);
    Send(SCI_STYLECLEARALL);
    SendText(SCI_STYLESETFONT, STYLE_CONTROLCHAR, "Arial");
    Send(SCI_STYLESETSIZE, STYLE_CONTROLCHAR, controlCharacterSize);
    Send(SCI_STYLESETBOLD, STYLE_CONTROLCHAR, false);
    Send(SCI_STYLESETITALIC, STYLE_CONTROLCHAR, false);
}

void SciView::SetColor(unsigned message, int first, const QColor& color) {
    SendScintilla(message, static_cast<unsigned long>(first), color);
}

void SciView::DefineMarker(int number, int symbol, const QColor& fore, const QColor& back) {
    Send(SCI_MARKERDEFINE, number, symbol);
    SetColor(SCI_MARKERSETFORE, number, fore);
    SetColor(SCI_MARKERSETBACK, number, back);
}

std::optional<CommandState> SciView::StateOf(std::string_view command) {
    if (command == "edit.wrap") return CommandState{.isChecked = Send(SCI_GETWRAPMODE) != SC_WRAP_NONE};
    const PlainCommand* plain = FindCommand(command);
    if (!plain) return {};
    const bool mayChange = !IsReadOnly() && !IsComposing();
    return CommandState{(mayChange || !plain->changesText) && (!plain->question || Send(plain->question))};
}

void SciView::Execute(std::string_view command) {
    if (const PlainCommand* plain = FindCommand(command))
        Send(plain->message);
    else if (command == "edit.wrap")
        Send(SCI_SETWRAPMODE, Send(SCI_GETWRAPMODE) == SC_WRAP_NONE ? SC_WRAP_WORD : SC_WRAP_NONE);
}

bool SciView::event(QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride) return QsciScintillaBase::event(event);
    event->ignore(); // the designer's commands come before the component's own keys
    return true;
}

// The component would type the letter of a shortcut that nobody has taken.
void SciView::keyPressEvent(QKeyEvent* event) {
    vanished_ = {};
    if (!(event->modifiers() & (Qt::AltModifier | Qt::ControlModifier)))
        return QsciScintillaBase::keyPressEvent(event);
    QKeyEvent withoutText(event->type(), event->key(), event->modifiers());
    QsciScintillaBase::keyPressEvent(&withoutText);
    event->setAccepted(withoutText.isAccepted());
}

void SciView::FinishComposing() {
    if (IsComposing()) QGuiApplication::inputMethod()->reset();
    if (!IsComposing()) return; // not all input methods give their text away then
    QInputMethodEvent finished;
    finished.setCommitString(unfinished_);
    QCoreApplication::sendEvent(this, &finished);
}

// What was being composed stays where it stands: the component would take it along to the pointer. Nor may
// the input method take its last word back from there.
void SciView::mousePressEvent(QMouseEvent* event) {
    vanished_ = {};
    FinishComposing();
    QGuiApplication::inputMethod()->reset();
    if (event->button() == Qt::RightButton) { // the menu's commands are for the place that was clicked
        const int place = Send(SCI_POSITIONFROMPOINT, event->pos().x(), event->pos().y());
        if (place < Selection().start || place > Selection().end)
            Send(SCI_SETEMPTYSELECTION, place), Send(SCI_CHOOSECARETX);
    }
    QsciScintillaBase::mousePressEvent(event);
}

void SciView::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return QsciScintillaBase::wheelEvent(event);
    constexpr int notch = QWheelEvent::DefaultDeltasPerStep;
    for (wheelRest_ += event->angleDelta().y(); wheelRest_ >= notch; wheelRest_ -= notch) Send(SCI_ZOOMIN);
    for (; wheelRest_ <= -notch; wheelRest_ += notch) Send(SCI_ZOOMOUT);
}

plat::CaretLine SciView::LineOfCaret() const {
    const int caret = IsComposing() ? unfinishedAt_ : Caret();
    const int anchor = IsComposing() ? caret : Send(SCI_GETANCHOR);
    const SciRange line = LineRange(LineFromPosition(caret));
    const auto upTo = [&](int position) {
        return QString::fromUtf8(Text({line.start, std::clamp(position, line.start, line.end)}));
    };
    const int behind = caret + static_cast<int>(unfinished_.toUtf8().size());
    return {upTo(caret) + QString::fromUtf8(Text({behind, line.end})), static_cast<int>(upTo(anchor).size()),
            static_cast<int>(upTo(caret).size())};
}

void SciView::DeleteForInputMethod(int place, int length) {
    const plat::CaretLine line = LineOfCaret();
    const auto inDocument = [&](int at) {
        const qsizetype units = std::clamp(qsizetype(at) + line.Start(), qsizetype(0), line.text.size());
        return LineStart(GetCurrentLine()) + static_cast<int>(line.text.first(units).toUtf8().size());
    };
    Replace({inDocument(place), inDocument(place + length)}, {});
}

// The component takes finished or unfinished text from an event, never both, and lets an empty one delete the
// selection.
void SciView::inputMethodEvent(QInputMethodEvent* event) {
    if (IsReadOnly()) return;
    const bool goesOn = !event->preeditString().isEmpty();
    if (IsComposing() && !goesOn) {
        QInputMethodEvent end;
        QsciScintillaBase::inputMethodEvent(&end);
        vanished_ = {std::exchange(unfinished_, {}), plat::InputTime::Now()};
    }
    if (event->replacementLength() > 0)
        DeleteForInputMethod(event->replacementStart(), event->replacementLength());
    if (goesOn || !event->commitString().isEmpty()) vanished_ = {};
    if (!event->commitString().isEmpty()) {
        QInputMethodEvent finished;
        finished.setCommitString(event->commitString());
        QsciScintillaBase::inputMethodEvent(&finished);
    }
    if (goesOn) {
        if (!IsComposing() || !event->commitString().isEmpty()) unfinishedAt_ = Selection().start;
        unfinished_ = event->preeditString();
        QInputMethodEvent unfinished(event->preeditString(), event->attributes());
        QsciScintillaBase::inputMethodEvent(&unfinished);
    }
}

// Another program takes the input method a moment before it gets the keyboard. Text that has gone in that
// moment was not given up by the user.
void SciView::focusOutEvent(QFocusEvent* event) {
    constexpr int longest = 200; // milliseconds
    const Vanished last = std::exchange(vanished_, {});
    if (!last.text.isEmpty() && plat::InputTime::Now().MillisecondsAfter(last.time) <= longest) {
        QInputMethodEvent finished;
        finished.setCommitString(last.text);
        inputMethodEvent(&finished);
    }
    QsciScintillaBase::focusOutEvent(event);
}

QVariant SciView::inputMethodQuery(Qt::InputMethodQuery query) const {
    if (query == Qt::ImEnabled) return !IsReadOnly();
    const bool isAboutLine = plat::CaretLine().Answer(query).isValid();
    return isAboutLine ? LineOfCaret().Answer(query) : QsciScintillaBase::inputMethodQuery(query);
}

QPoint ContextMenuPoint(const QWidget& widget, const QContextMenuEvent& event) {
    return event.reason() == QContextMenuEvent::Keyboard ? widget.mapToGlobal(QPoint(5, 5))
                                                         : event.globalPos();
}
