// The text of an edit field without its window: content, selection, undo, layout and unfinished input-method
// text. Places count a line end as two characters, as window messages do.
#pragma once

#include "platform/ui/drawing/text.h"
#include "platform/ui/services/ime.h"

#include <QTextCursor>
#include <QTextDocument>
#include <memory>
#include <optional>

class QPainter;

namespace plat {

class EditText {
public:
    struct Rules {
        bool isMultiLine = false, isPassword = false, wraps = false;
        Qt::Alignment alignment = Qt::AlignLeft;
        bool operator==(const Rules&) const = default;
    };

    EditText();

    void SetRules(const Rules& rules);
    void SetFont(const LOGFONT& font);
    void SetRoom(int width);                     // for wrapping and alignment
    void SetLimit(int limit) { limit_ = limit; } // 0: none

    // Answered as it was set, as long as nobody has edited it.
    Text Get() const;
    void Set(TextView text);

    void Select(int start, int end); // end -1: the end of the text
    std::pair<int, int> Selection() const;
    Text SelectedText() const;
    void SelectWord();

    // Replaces the selection with what the rules and the limit let through. False: nothing.
    bool Insert(TextView text);
    void Delete(bool forward); // the selection, else one character
    bool CanUndo() const { return document_.isUndoAvailable() || document_.isRedoAvailable(); }
    void Undo(); // and back again

    void Move(QTextCursor::MoveOperation where, bool select, int count = 1);
    void MoveTo(QPoint point, bool select);

    // Shown at the caret or in place of the selection, not part of the text.
    void Compose(const Composition& composition);

    // From the upper left corner of the text.
    QRect CaretBox() const;
    QRect SelectionBox() const; // of a text of one line
    QSize Size() const;
    int LineHeight() const { return metrics_.height; }

    struct Colors {
        COLORREF text = 0;
        bool showsSelection = false;
    };
    void Draw(QPainter& painter, const QRect& clip, const Colors& colors);

private:
    const QTextDocument& Shown() const { return dots_ ? *dots_ : document_; }
    QTextDocument& Shown() { return dots_ ? *dots_ : document_; }
    void Fill(QTextDocument& document, const QString& text);
    void Hide(int position, QChar character); // a single line shows a blank for it
    QString RawText() const;                  // with what is hidden
    void Dress(QTextDocument& document);
    void AfterEdit();
    void FitWidth();
    int ToDocument(int place) const;
    int FromDocument(int position) const;
    QString Admitted(TextView text) const;
    void CoverSelection();
    void UncoverSelection();

    QTextDocument document_;
    std::unique_ptr<QTextDocument> dots_; // what a password field shows
    QTextCursor cursor_;
    Text original_;
    Rules rules_;
    LOGFONT font_;
    TEXTMETRIC metrics_{.height = 1}; // until the font comes
    bool isDoubled_ = false;
    int room_ = 0;
    int limit_ = 0;

    struct {
        int position = 0, length = 0, caret = 0;
    } composition_;
    std::optional<std::pair<int, int>> covered_; // the selection whose place the composition takes
};

} // namespace plat
