#include "platform/ui/controls/ctl_edit_text.h"

#include "platform/ui/drawing/drawing_objects.h"
#include "platform/ui/drawing/fonts.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/qt_text.h"

#include <QAbstractTextDocumentLayout>
#include <QPainter>
#include <QTextBlock>
#include <QTextLayout>
#include <algorithm>
#include <cmath>
#include <utility>

namespace plat {

namespace {

constexpr QChar dot(0x25CF);
constexpr int tabCharacters = 8;
constexpr int hiddenCharacter = QTextFormat::UserProperty;

bool IsLineEnd(TextView text, size_t i) {
    return text.substr(i, 2) == u"\r\n";
}

// Line ends as the clipboard and the scripts have them.
Text WithLineEnds(const QString& raw) {
    Text text;
    text.reserve(static_cast<size_t>(raw.size()));
    for (const QChar c : raw) {
        if (c == QChar::ParagraphSeparator) {
            text += u"\r\n";
        } else {
            text += c.unicode();
        }
    }
    return text;
}

// Unfinished text is underlined, the part that is being chosen stands out.
QList<QTextLayout::FormatRange> LooksOf(const Composition& composition, int shift) {
    QTextCharFormat plain, current;
    plain.setUnderlineStyle(QTextCharFormat::DashUnderline);
    current.setUnderlineStyle(QTextCharFormat::SingleUnderline);
    current.setBackground(ToQColor(GetSysColor(COLOR_3DLIGHT)));
    QList<QTextLayout::FormatRange> looks;
    looks.append({shift, static_cast<int>(composition.text.size()), plain});
    for (const Clause& clause : composition.clauses) {
        if (clause.isCurrent) looks.append({shift + clause.start, clause.length, current});
    }
    return looks;
}

} // namespace

EditText::EditText() : cursor_(&document_) {
    document_.setDocumentMargin(0);
}

void EditText::SetRules(const Rules& rules) {
    if (rules == rules_) return;
    Compose({});
    rules_ = rules;
    dots_ = rules.isPassword ? std::make_unique<QTextDocument>() : nullptr;
    if (dots_) dots_->setDocumentMargin(0);
    Dress(document_);
    AfterEdit();
}

void EditText::SetFont(const LOGFONT& font) {
    Compose({});
    font_ = font;
    const auto face = FontFace::For(font);
    metrics_ = face->Metrics();
    isDoubled_ = face->IsDoubled();
    Dress(document_);
    AfterEdit();
}

void EditText::SetRoom(int width) {
    if (std::exchange(room_, width) != width) FitWidth();
}

// Font, line height, wrapping and tabs of a whole document; not an edit that could be undone.
void EditText::Dress(QTextDocument& document) {
    const bool wasModified = document.isModified();
    QFont font = FontFace::For(font_)->QtFont();
    font.setUnderline(font_.underline);
    font.setStrikeOut(font_.strikeOut);
    if (isDoubled_) font.setLetterSpacing(QFont::AbsoluteSpacing, 1);
    document.setDefaultFont(font);

    QTextOption option(rules_.alignment);
    option.setWrapMode(rules_.wraps ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::NoWrap);
    option.setTabStopDistance(std::max(1, tabCharacters * metrics_.aveCharWidth));
    document.setDefaultTextOption(option);

    document.setUndoRedoEnabled(false);
    QTextBlockFormat lines;
    lines.setLineHeight(metrics_.height, QTextBlockFormat::FixedHeight);
    QTextCursor all(&document);
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(lines);
    document.setUndoRedoEnabled(&document == &document_);
    document.setModified(wasModified);
}

void EditText::Fill(QTextDocument& document, const QString& text) {
    document.setPlainText(text);
    Dress(document);
    document.setModified(false);
}

void EditText::AfterEdit() {
    if (dots_) {
        QString dots = document_.toRawText();
        for (QChar& c : dots) {
            if (c != QChar::ParagraphSeparator) c = dot;
        }
        Fill(*dots_, dots);
    }
    FitWidth();
}

// Text that is not left-aligned needs a width, but no less than its own.
void EditText::FitWidth() {
    QTextDocument& document = Shown();
    double width = room_;
    if (!rules_.wraps) {
        width = rules_.alignment == Qt::AlignLeft ? -1 : std::max(width, std::ceil(document.idealWidth()));
    }
    if (document.textWidth() != width) document.setTextWidth(width);
}

Text EditText::Get() const {
    return document_.isModified() ? WithLineEnds(RawText()) : original_;
}

void EditText::Set(TextView text) {
    original_ = text;
    composition_ = {};
    covered_.reset();
    const QString whole = ToQString(text);
    const auto isHidden = [](QChar c) { return c < u' ' || c == QChar::ParagraphSeparator; };
    if (rules_.isMultiLine || std::none_of(whole.begin(), whole.end(), isHidden)) {
        Fill(document_, whole);
    } else {
        QString shown = whole;
        std::replace_if(shown.begin(), shown.end(), isHidden, u' ');
        Fill(document_, shown);
        document_.setUndoRedoEnabled(false);
        for (int i = 0; i < whole.size(); ++i) {
            if (isHidden(whole[i])) Hide(i, whole[i]);
        }
        document_.setUndoRedoEnabled(true);
        document_.setModified(false);
    }
    cursor_.setPosition(0);
    AfterEdit();
}

void EditText::Hide(int position, QChar character) {
    QTextCharFormat format;
    format.setProperty(hiddenCharacter, character.unicode());
    QTextCursor blank(&document_);
    blank.setPosition(position);
    blank.movePosition(QTextCursor::NextCharacter, QTextCursor::KeepAnchor);
    blank.setCharFormat(format);
}

QString EditText::RawText() const {
    QString text = document_.toRawText();
    if (rules_.isMultiLine) return text;
    const QTextBlock line = document_.firstBlock();
    for (auto part = line.begin(); !part.atEnd(); ++part) {
        const QTextFragment run = part.fragment();
        const int hidden = run.charFormat().intProperty(hiddenCharacter);
        if (hidden) text.replace(run.position(), run.length(), QString(run.length(), QChar(hidden)));
    }
    return text;
}

int EditText::ToDocument(int place) const {
    if (!rules_.isMultiLine) return place;
    const Text text = Get();
    const size_t end = std::min(static_cast<size_t>(std::max(place, 0)), text.size());
    int position = 0;
    for (size_t i = 0; i < end; i += IsLineEnd(text, i) ? 2 : 1) ++position;
    return position;
}

int EditText::FromDocument(int position) const {
    if (!rules_.isMultiLine) return position;
    const Text text = Get();
    size_t place = 0;
    for (; position > 0 && place < text.size(); --position) place += IsLineEnd(text, place) ? 2 : 1;
    return static_cast<int>(place);
}

void EditText::Select(int start, int end) {
    const int last = document_.characterCount() - 1;
    const auto bounded = [&](int place) { return std::clamp(ToDocument(place), 0, last); };
    if (start < 0) { // takes the selection away
        cursor_.clearSelection();
        return;
    }
    const int from = bounded(start), to = end < 0 ? last : bounded(end);
    cursor_.setPosition(std::min(from, to));
    cursor_.setPosition(std::max(from, to), QTextCursor::KeepAnchor);
}

std::pair<int, int> EditText::Selection() const {
    return {FromDocument(cursor_.selectionStart()), FromDocument(cursor_.selectionEnd())};
}

Text EditText::SelectedText() const {
    const auto [start, end] = Selection();
    return Get().substr(static_cast<size_t>(start), static_cast<size_t>(end - start));
}

void EditText::SelectWord() {
    if (rules_.isPassword) {
        cursor_.select(QTextCursor::Document);
    } else {
        cursor_.select(QTextCursor::WordUnderCursor);
    }
}

QString EditText::Admitted(TextView text) const {
    if (!rules_.isMultiLine) text = text.substr(0, text.find_first_of(u"\r\n"));
    Text admitted(text);
    std::erase(admitted, u'\0');
    if (limit_ > 0) {
        const auto [start, end] = Selection();
        const int others = static_cast<int>(Get().size()) - (end - start);
        size_t room = static_cast<size_t>(std::max(0, limit_ - others));
        // Neither a line end nor a character of two units is cut in the middle.
        if (room > 0 && room < admitted.size() &&
            (IsLineEnd(admitted, room - 1) || QChar::isHighSurrogate(admitted[room - 1]))) {
            --room;
        }
        admitted.resize(std::min(room, admitted.size()));
    }
    return ToQString(admitted);
}

bool EditText::Insert(TextView text) {
    Compose({});
    const QString admitted = Admitted(text);
    if (admitted.isEmpty()) return false;
    cursor_.insertText(admitted, QTextCharFormat()); // not as what is hidden beside it
    AfterEdit();
    return true;
}

void EditText::Delete(bool forward) {
    Compose({});
    if (forward) {
        cursor_.deleteChar();
    } else {
        cursor_.deletePreviousChar();
    }
    AfterEdit();
}

void EditText::Undo() {
    Compose({});
    if (document_.isRedoAvailable()) {
        document_.redo(&cursor_);
    } else {
        document_.undo(&cursor_);
    }
    AfterEdit();
}

void EditText::Move(QTextCursor::MoveOperation where, bool select, int count) {
    const bool isSideways = where == QTextCursor::Left || where == QTextCursor::Right;
    if (!select && isSideways && cursor_.hasSelection()) {
        const bool toStart = where == QTextCursor::Left;
        cursor_.setPosition(toStart ? cursor_.selectionStart() : cursor_.selectionEnd());
        return;
    }
    const auto mode = select ? QTextCursor::KeepAnchor : QTextCursor::MoveAnchor;
    if (!dots_) {
        cursor_.movePosition(where, mode, count);
        return;
    }
    QTextCursor shown(dots_.get()); // words and lines are those that the user sees
    shown.setPosition(cursor_.position());
    shown.movePosition(where, QTextCursor::MoveAnchor, count);
    cursor_.setPosition(shown.position(), mode);
}

void EditText::MoveTo(QPoint point, bool select) {
    const QAbstractTextDocumentLayout& layout = *Shown().documentLayout();
    layout.documentSize(); // lays out what is new
    const int position = layout.hitTest(point, Qt::FuzzyHit);
    if (position >= 0)
        cursor_.setPosition(position, select ? QTextCursor::KeepAnchor : QTextCursor::MoveAnchor);
}

// Out of the document, but not for good: what is being composed may be given up.
void EditText::CoverSelection() {
    if (!cursor_.hasSelection()) return;
    covered_ = {cursor_.anchor(), cursor_.position()};
    cursor_.removeSelectedText();
}

void EditText::UncoverSelection() {
    if (!covered_) return;
    const auto [anchor, position] = *std::exchange(covered_, std::nullopt);
    document_.undo();
    document_.clearUndoRedoStacks(QTextDocument::RedoStack);
    cursor_.setPosition(anchor);
    cursor_.setPosition(position, QTextCursor::KeepAnchor);
}

void EditText::Compose(const Composition& composition) {
    if (composition.text.empty() && !composition_.length) return;
    if (!composition_.length) CoverSelection();
    const int position = composition_.length ? composition_.position : cursor_.position();
    const QTextBlock block = document_.findBlock(position);
    const int inBlock = position - block.position();
    block.layout()->setPreeditArea(inBlock, ToQString(composition.text));
    block.layout()->setFormats(LooksOf(composition, inBlock));
    composition_ = {position, static_cast<int>(composition.text.size()), composition.caret};
    document_.markContentsDirty(block.position(), block.length());
    if (!composition_.length) UncoverSelection();
    FitWidth();
}

QRect EditText::CaretBox() const {
    const QAbstractTextDocumentLayout& layout = *Shown().documentLayout();
    layout.documentSize(); // lays out what is new; without it there are no lines
    const QTextBlock block = Shown().findBlock(cursor_.position());
    int inBlock = cursor_.position() - block.position();
    if (composition_.length && cursor_.position() >= composition_.position) {
        inBlock += cursor_.position() == composition_.position ? composition_.caret : composition_.length;
    }
    const QTextLine line = block.layout()->lineForTextPosition(inBlock);
    const QPointF corner = layout.blockBoundingRect(block).topLeft();
    if (!line.isValid()) return QRect(corner.toPoint(), QSize(1, metrics_.height));
    const QPointF place =
        corner + QPointF(line.cursorToX(inBlock), line.y() + line.ascent() - metrics_.ascent);
    return QRect(QPoint(static_cast<int>(std::floor(place.x())), static_cast<int>(std::lround(place.y()))),
                 QSize(1, metrics_.height));
}

QRect EditText::SelectionBox() const {
    const QRect caret = CaretBox();
    const QTextLine line = Shown().firstBlock().layout()->lineAt(0);
    if (!cursor_.hasSelection() || !line.isValid()) return {};
    const int width = qRound(line.cursorToX(cursor_.anchor())) - qRound(line.cursorToX(cursor_.position()));
    return QRect(caret.left() + std::min(width, 0), caret.top(), std::abs(width), caret.height());
}

QSize EditText::Size() const {
    const QSizeF size = Shown().documentLayout()->documentSize();
    return QSize(static_cast<int>(std::ceil(Shown().idealWidth())),
                 static_cast<int>(std::lround(size.height())));
}

void EditText::Draw(QPainter& painter, const QRect& clip, const Colors& colors) {
    QAbstractTextDocumentLayout::PaintContext context;
    context.clip = clip;
    context.palette.setColor(QPalette::Text, ToQColor(colors.text));
    if (colors.showsSelection && cursor_.hasSelection()) {
        QAbstractTextDocumentLayout::Selection selection;
        selection.cursor = QTextCursor(&Shown());
        selection.cursor.setPosition(cursor_.selectionStart());
        selection.cursor.setPosition(cursor_.selectionEnd(), QTextCursor::KeepAnchor);
        selection.format.setBackground(ToQColor(GetSysColor(COLOR_HIGHLIGHT)));
        selection.format.setForeground(ToQColor(GetSysColor(COLOR_HIGHLIGHTTEXT)));
        context.selections.append(selection);
    }
    Shown().documentLayout()->draw(&painter, context);
    if (!isDoubled_) return;
    // Bold without a file of its own: once more, one pixel on, over the same backgrounds.
    for (auto& selection : context.selections) selection.format.clearBackground();
    painter.translate(1, 0);
    Shown().documentLayout()->draw(&painter, context);
    painter.translate(-1, 0);
}

} // namespace plat
