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
#include <array>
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

// The text keeps its backslashes: a font draws them as yen signs.
void AddYenSigns(const QString& line, QList<QTextLayout::FormatRange>& looks) {
    QTextCharFormat yen;
    yen.setFontFamilies({QStringLiteral("Ume P Gothic C4")});
    for (int i = 0; i < line.size(); ++i) {
        if (AsShown(line[i].unicode()) != line[i]) looks.append({i, 1, yen});
    }
}

void ShowYenSigns(QTextDocument& document) {
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        QList<QTextLayout::FormatRange> looks;
        AddYenSigns(block.text(), looks);
        if (looks == block.layout()->formats()) continue;
        block.layout()->setFormats(looks);
        document.markContentsDirty(block.position(), block.length());
    }
}

// The texts whose documents were made last. Whoever makes one more lets the oldest go.
class OpenTexts {
public:
    void Add(EditText& text) {
        Remove(text);
        EditText*& place = texts_[next_++ % texts_.size()];
        if (place) place->Rest();
        place = &text;
    }
    void Remove(const EditText& text) { std::ranges::replace(texts_, &text, nullptr); }

private:
    std::array<EditText*, 200> texts_{}; // more than a screen shows
    size_t next_ = 0;
};

constinit OpenTexts openTexts;

} // namespace

EditText::~EditText() {
    openTexts.Remove(*this);
}

EditText::Sheet& EditText::Open() {
    if (sheet_) return *sheet_;
    openTexts.Add(*this);
    sheet_ = std::make_unique<Sheet>();
    QTextDocument& document = sheet_->document;
    document.setDocumentMargin(0);
    document.setUndoRedoEnabled(false);
    Fill(document);
    Dress(document);
    document.setUndoRedoEnabled(true);
    document.setModified(false);
    sheet_->Mark(marks_);
    AfterEdit(*sheet_);
    return *sheet_;
}

void EditText::Rest() {
    if (!sheet_ || CanUndo() || IsComposing()) return;
    text_ = Get();
    marks_ = Marked();
    sheet_.reset();
}

void EditText::Sheet::Mark(Marks marks) {
    cursor.setPosition(marks.anchor);
    cursor.setPosition(marks.caret, QTextCursor::KeepAnchor);
}

EditText::Marks EditText::Marked() const {
    return sheet_ ? Marks{sheet_->cursor.anchor(), sheet_->cursor.position()} : marks_;
}

void EditText::Mark(Marks marks) {
    marks_ = marks;
    if (sheet_) sheet_->Mark(marks);
}

void EditText::SetRules(const Rules& rules) {
    if (rules == rules_) return;
    Compose({});
    rules_ = rules;
    DressAnew();
}

void EditText::SetFont(const LOGFONT& font) {
    Compose({});
    face_ = FontFace::For(font);
    DressAnew();
}

void EditText::SetRoom(int width) {
    if (std::exchange(room_, width) != width && sheet_) FitWidth(*sheet_);
}

// Font, line height, wrapping and tabs of a whole document.
void EditText::Dress(QTextDocument& document) const {
    const LOGFONT& wanted = face_->Description();
    QFont font = face_->QtFont();
    font.setUnderline(wanted.underline);
    font.setStrikeOut(wanted.strikeOut);
    if (face_->IsDoubled()) font.setLetterSpacing(QFont::AbsoluteSpacing, 1);
    document.setDefaultFont(font);

    QTextOption option(rules_.alignment);
    option.setWrapMode(rules_.wraps ? QTextOption::WrapAtWordBoundaryOrAnywhere : QTextOption::NoWrap);
    option.setTabStopDistance(std::max(1, tabCharacters * face_->Metrics().aveCharWidth));
    document.setDefaultTextOption(option);

    document.setUndoRedoEnabled(false); // not an edit that could be undone
    QTextBlockFormat lines;
    lines.setLineHeight(face_->Metrics().height, QTextBlockFormat::FixedHeight);
    QTextCursor all(&document);
    all.select(QTextCursor::Document);
    all.mergeBlockFormat(lines);
}

void EditText::DressAnew() {
    if (!sheet_) return;
    QTextDocument& document = sheet_->document;
    const bool wasModified = document.isModified();
    Dress(document);
    document.setUndoRedoEnabled(true);
    document.setModified(wasModified);
    AfterEdit(*sheet_);
}

void EditText::AfterEdit(Sheet& sheet) const {
    sheet.dots = rules_.isPassword ? std::make_unique<QTextDocument>() : nullptr;
    if (sheet.dots) {
        QString dots = sheet.document.toRawText();
        for (QChar& c : dots) {
            if (c != QChar::ParagraphSeparator) c = dot;
        }
        sheet.dots->setDocumentMargin(0);
        sheet.dots->setPlainText(dots);
        Dress(*sheet.dots);
    }
    ShowYenSigns(sheet.document);
    FitWidth(sheet);
}

// Text that is not left-aligned needs a width, but no less than its own.
void EditText::FitWidth(Sheet& sheet) const {
    QTextDocument& document = sheet.Shown();
    double width = room_;
    if (!rules_.wraps) {
        width = rules_.alignment == Qt::AlignLeft ? -1 : std::max(width, std::ceil(document.idealWidth()));
    }
    if (document.textWidth() != width) document.setTextWidth(width);
}

Text EditText::Get() const {
    return sheet_ && sheet_->document.isModified() ? WithLineEnds(RawText()) : text_;
}

void EditText::Set(TextView text) {
    text_ = text;
    marks_ = {};
    sheet_.reset();
}

void EditText::Fill(QTextDocument& document) const {
    const QString whole = ToQString(text_);
    const auto isHidden = [this](QChar c) {
        return !rules_.isMultiLine && (c < u' ' || c == QChar::ParagraphSeparator);
    };
    QString shown = whole;
    std::replace_if(shown.begin(), shown.end(), isHidden, u' ');
    document.setPlainText(shown);
    for (int i = 0; i < whole.size(); ++i) {
        if (isHidden(whole[i])) Hide(document, i, whole[i]);
    }
}

void EditText::Hide(QTextDocument& document, int position, QChar character) const {
    QTextCharFormat format;
    format.setProperty(hiddenCharacter, character.unicode());
    QTextCursor blank(&document);
    blank.setPosition(position);
    blank.movePosition(QTextCursor::NextCharacter, QTextCursor::KeepAnchor);
    blank.setCharFormat(format);
}

QString EditText::RawText() const {
    const QTextDocument& document = sheet_->document;
    QString text = document.toRawText();
    if (rules_.isMultiLine) return text;
    const QTextBlock line = document.firstBlock();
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
    const int last =
        sheet_ ? sheet_->document.characterCount() - 1 : ToDocument(static_cast<int>(text_.size()));
    const auto bounded = [&](int place) { return std::clamp(ToDocument(place), 0, last); };
    if (start < 0) // takes the selection away
        return Mark({Marked().caret, Marked().caret});
    const int from = bounded(start), to = end < 0 ? last : bounded(end);
    Mark({std::min(from, to), std::max(from, to)});
}

std::pair<int, int> EditText::Selection() const {
    const auto [anchor, caret] = Marked();
    return {FromDocument(std::min(anchor, caret)), FromDocument(std::max(anchor, caret))};
}

Text EditText::SelectedText() const {
    const auto [start, end] = Selection();
    return Get().substr(static_cast<size_t>(start), static_cast<size_t>(end - start));
}

void EditText::SelectWord() {
    Open().cursor.select(rules_.isPassword ? QTextCursor::Document : QTextCursor::WordUnderCursor);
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
    Sheet& sheet = Open();
    sheet.cursor.insertText(admitted, QTextCharFormat()); // not as what is hidden beside it
    AfterEdit(sheet);
    return true;
}

void EditText::Delete(bool forward) {
    Compose({});
    Sheet& sheet = Open();
    if (forward) {
        sheet.cursor.deleteChar();
    } else {
        sheet.cursor.deletePreviousChar();
    }
    AfterEdit(sheet);
}

bool EditText::CanUndo() const {
    return sheet_ && (sheet_->document.isUndoAvailable() || sheet_->document.isRedoAvailable());
}

void EditText::Undo() {
    Compose({});
    if (!CanUndo()) return;
    QTextDocument& document = sheet_->document;
    if (document.isRedoAvailable()) {
        document.redo(&sheet_->cursor);
    } else {
        document.undo(&sheet_->cursor);
    }
    AfterEdit(*sheet_);
}

void EditText::Move(QTextCursor::MoveOperation where, bool select, int count) {
    Sheet& sheet = Open();
    QTextCursor& cursor = sheet.cursor;
    const bool isSideways = where == QTextCursor::Left || where == QTextCursor::Right;
    if (!select && isSideways && cursor.hasSelection()) {
        const bool toStart = where == QTextCursor::Left;
        cursor.setPosition(toStart ? cursor.selectionStart() : cursor.selectionEnd());
        return;
    }
    const auto mode = select ? QTextCursor::KeepAnchor : QTextCursor::MoveAnchor;
    if (!sheet.dots) {
        cursor.movePosition(where, mode, count);
        return;
    }
    QTextCursor shown(sheet.dots.get()); // words and lines are those that the user sees
    shown.setPosition(cursor.position());
    shown.movePosition(where, QTextCursor::MoveAnchor, count);
    cursor.setPosition(shown.position(), mode);
}

void EditText::MoveTo(QPoint point, bool select) {
    Sheet& sheet = Open();
    const QAbstractTextDocumentLayout& layout = *sheet.Shown().documentLayout();
    layout.documentSize(); // lays out what is new
    const int position = layout.hitTest(point, Qt::FuzzyHit);
    if (position >= 0)
        sheet.cursor.setPosition(position, select ? QTextCursor::KeepAnchor : QTextCursor::MoveAnchor);
}

// Out of the document, but not for good: what is being composed may be given up.
void EditText::Sheet::CoverSelection() {
    if (!cursor.hasSelection()) return;
    covered = {cursor.anchor(), cursor.position()};
    cursor.removeSelectedText();
}

void EditText::Sheet::UncoverSelection() {
    if (!covered) return;
    const Marks marks = *std::exchange(covered, std::nullopt);
    document.undo();
    document.clearUndoRedoStacks(QTextDocument::RedoStack);
    Mark(marks);
}

void EditText::Compose(const Composition& composition) {
    if (composition.text.empty() && !IsComposing()) return;
    Sheet& sheet = Open();
    auto& shown = sheet.composition;
    if (!shown.length) sheet.CoverSelection();
    const int position = shown.length ? shown.position : sheet.cursor.position();
    const QTextBlock block = sheet.document.findBlock(position);
    const int inBlock = position - block.position();
    block.layout()->setPreeditArea(inBlock, ToQString(composition.text));
    auto looks = LooksOf(composition, inBlock);
    AddYenSigns(block.text().insert(inBlock, ToQString(composition.text)), looks);
    block.layout()->setFormats(looks);
    shown = {position, static_cast<int>(composition.text.size()), composition.caret};
    sheet.document.markContentsDirty(block.position(), block.length());
    if (!shown.length) sheet.UncoverSelection();
    FitWidth(sheet);
}

CaretLine EditText::LineOfCaret() {
    const QTextCursor& cursor = Open().cursor;
    const QTextBlock line = cursor.block();
    const auto inLine = [&line](int position) {
        return std::clamp(position - line.position(), 0, line.length() - 1);
    };
    return {line.text(), inLine(cursor.anchor()), inLine(cursor.position())};
}

QRect EditText::CaretBox() {
    Sheet& sheet = Open();
    const QAbstractTextDocumentLayout& layout = *sheet.Shown().documentLayout();
    layout.documentSize(); // lays out what is new; without it there are no lines
    const int position = sheet.cursor.position();
    const QTextBlock block = sheet.Shown().findBlock(position);
    int inBlock = position - block.position();
    if (const auto& shown = sheet.composition; shown.length && position >= shown.position) {
        inBlock += position == shown.position ? shown.caret : shown.length;
    }
    const TEXTMETRIC& metrics = face_->Metrics();
    const QTextLine line = block.layout()->lineForTextPosition(inBlock);
    const QPointF corner = layout.blockBoundingRect(block).topLeft();
    if (!line.isValid()) return QRect(corner.toPoint(), QSize(1, metrics.height));
    const QPointF place =
        corner + QPointF(line.cursorToX(inBlock), line.y() + line.ascent() - metrics.ascent);
    return QRect(QPoint(static_cast<int>(std::floor(place.x())), static_cast<int>(std::lround(place.y()))),
                 QSize(1, metrics.height));
}

QRect EditText::SelectionBox() {
    const QRect caret = CaretBox();
    const QTextCursor& cursor = sheet_->cursor;
    const QTextLine line = sheet_->Shown().firstBlock().layout()->lineAt(0);
    if (!cursor.hasSelection() || !line.isValid()) return {};
    const int width = qRound(line.cursorToX(cursor.anchor())) - qRound(line.cursorToX(cursor.position()));
    return QRect(caret.left() + std::min(width, 0), caret.top(), std::abs(width), caret.height());
}

QSize EditText::Size() {
    const QTextDocument& document = Open().Shown();
    const QSizeF size = document.documentLayout()->documentSize();
    return QSize(static_cast<int>(std::ceil(document.idealWidth())),
                 static_cast<int>(std::lround(size.height())));
}

void EditText::Draw(QPainter& painter, const QRect& clip, const Colors& colors) {
    Sheet& sheet = Open();
    QAbstractTextDocumentLayout::PaintContext context;
    context.clip = clip;
    context.palette.setColor(QPalette::Text, ToQColor(colors.text));
    if (colors.showsSelection && sheet.cursor.hasSelection()) {
        QAbstractTextDocumentLayout::Selection selection;
        selection.cursor = QTextCursor(&sheet.Shown());
        selection.cursor.setPosition(sheet.cursor.selectionStart());
        selection.cursor.setPosition(sheet.cursor.selectionEnd(), QTextCursor::KeepAnchor);
        selection.format.setBackground(ToQColor(GetSysColor(COLOR_HIGHLIGHT)));
        selection.format.setForeground(ToQColor(GetSysColor(COLOR_HIGHLIGHTTEXT)));
        context.selections.append(selection);
    }
    QAbstractTextDocumentLayout& layout = *sheet.Shown().documentLayout();
    layout.draw(&painter, context);
    if (!face_->IsDoubled()) return;
    // Bold without a file of its own: once more, one pixel on, over the same backgrounds.
    for (auto& selection : context.selections) selection.format.clearBackground();
    painter.translate(1, 0);
    layout.draw(&painter, context);
    painter.translate(-1, 0);
}

} // namespace plat
