// The text of an edit field without its window: content, selection, undo, layout and unfinished input-method
// text. Places count a line end as two characters, as window messages do.
//
// Qt's document takes many times the memory of its text. So there is one only while somebody edits the text
// or looks at it, and for some time afterwards.
#pragma once

#include "platform/ui/drawing/fonts.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/services/ime_line.h"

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

    EditText() = default;
    ~EditText();
    EditText(const EditText&) = delete;
    EditText& operator=(const EditText&) = delete;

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
    bool CanUndo() const;
    void Undo(); // and back again

    void Move(QTextCursor::MoveOperation where, bool select, int count = 1);
    void MoveTo(QPoint point, bool select);

    // Shown at the caret or in place of the selection, not part of the text.
    void Compose(const Composition& composition);
    CaretLine LineOfCaret();

    // From the upper left corner of the text.
    QRect CaretBox();
    QRect SelectionBox(); // of a text of one line
    QSize Size();
    int LineHeight() const { return face_ ? face_->Metrics().height : 1; }

    struct Colors {
        COLORREF text = 0;
        bool showsSelection = false;
    };
    void Draw(QPainter& painter, const QRect& clip, const Colors& colors);

    // Lets the document go, unless something would be lost with it.
    void Rest();

private:
    struct Marks { // the selection's ends, in the document
        int anchor = 0, caret = 0;
    };
    struct Sheet {
        QTextDocument document;
        std::unique_ptr<QTextDocument> dots; // what a password field shows
        QTextCursor cursor{&document};

        struct {
            int position = 0, length = 0, caret = 0;
        } composition;
        std::optional<Marks> covered; // the selection whose place the composition takes

        QTextDocument& Shown() { return dots ? *dots : document; }
        void Mark(Marks marks);
        void CoverSelection();
        void UncoverSelection();
    };

    Sheet& Open();
    void Fill(QTextDocument& document) const;
    void Hide(QTextDocument& document, int position,
              QChar character) const; // a single line shows a blank for it
    QString RawText() const;          // with what is hidden
    void Dress(QTextDocument& document) const;
    void DressAnew();
    void AfterEdit(Sheet& sheet) const;
    void FitWidth(Sheet& sheet) const;
    bool IsComposing() const { return sheet_ && sheet_->composition.length; }
    Marks Marked() const;
    void Mark(Marks marks);
    int ToDocument(int place) const;
    int FromDocument(int position) const;
    QString Admitted(TextView text) const;

    std::unique_ptr<Sheet> sheet_;
    Text text_;   // as it was set
    Marks marks_; // while there is no sheet
    Rules rules_;
    std::shared_ptr<FontFace> face_;
    int room_ = 0;
    int limit_ = 0;
};

} // namespace plat
