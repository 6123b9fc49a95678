// The editing component as all our text panes want it: UTF-8, lengths, our keys, and the common commands.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/editor/pane/line_mark.h"
#include "platform/ui/controls/qscintilla.h"
#include "platform/ui/services/ime_line.h"
#include "platform/ui/window/rhythm.h"

#include <QKeyEvent>
#include <algorithm>
#include <string_view>

using Sci = QsciScintillaBase;

struct SciRange {
    int start = 0, end = 0;

    int Length() const { return end - start; }
    bool IsEmpty() const { return start == end; }
    bool operator==(const SciRange&) const = default;
};

class SciView : public QsciScintillaBase, public ICommandTarget {
    Q_OBJECT

public:
    explicit SciView(QWidget* parent);

    int Send(unsigned message, long first = 0, long second = 0) const {
        return static_cast<int>(SendScintilla(message, static_cast<unsigned long>(first), second));
    }
    int SendText(unsigned message, long first, const char* text) const {
        return static_cast<int>(SendScintilla(message, static_cast<uintptr_t>(first), text));
    }

    std::string_view Text() const; // until the next change
    std::string_view Text(SciRange range) const;
    int GetLength() const { return Send(SCI_GETLENGTH); }
    char CharAt(int position) const { return static_cast<char>(Send(SCI_GETCHARAT, position)); }
    int StyleAt(int position) const { return Send(SCI_GETSTYLEAT, position); }
    void Replace(SciRange range, std::string_view text);

    int Caret() const { return std::min(Send(SCI_GETCURRENTPOS), GetLength()); }
    SciRange Selection() const { return {Send(SCI_GETSELECTIONSTART), Send(SCI_GETSELECTIONEND)}; }
    void Select(int anchor, int caret) { Send(SCI_SETSEL, anchor, caret), Send(SCI_CHOOSECARETX); }
    // Carets in a column, without a selected character, do not follow what others do to the text.
    void DropColumnOfCarets();

    // Lines count from 0.
    int GetLineCount() const { return Send(SCI_GETLINECOUNT); }
    int GetCurrentLine() const { return LineFromPosition(Caret()); }
    int LineFromPosition(int position) const { return Send(SCI_LINEFROMPOSITION, position); }
    int LineStart(int line) const { return Send(SCI_POSITIONFROMLINE, line); }
    SciRange LineRange(int line) const { return {LineStart(line), Send(SCI_GETLINEENDPOSITION, line)}; }
    void GotoLine(int line);
    void Reveal(SciRange range); // unfolds it
    void StyleUpTo(int position);

    // The position's arrow brings a ground of its own for the whole line, and takes it away.
    int MarkerAdd(int line, Marker marker);
    void MarkerDeleteAll(Marker marker);

    bool IsReadOnly() const { return Send(SCI_GETREADONLY) != 0; }
    void SetReadOnly(bool isReadOnly) { Send(SCI_SETREADONLY, isReadOnly); }

    // Gives all styles the font and the default style's colours.
    void ResetStyles(const QFont& font, const QColor& fore, const QColor& back);
    void SetColor(unsigned message, int first, const QColor& color);
    void DefineMarker(int number, int symbol, const QColor& fore, const QColor& back);

    virtual void FinishComposing(); // unfinished Japanese text becomes part of the document

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

    // Unfinished Japanese text stands in the document meanwhile.
    bool IsComposing() const { return !unfinished_.isEmpty(); }
    const QString& UnfinishedText() const { return unfinished_; }

private:
    struct Vanished {
        QString text;
        plat::InputTime time;
    };

    plat::CaretLine LineOfCaret() const;
    void DeleteForInputMethod(int place, int length); // the place counts from the caret

    QString unfinished_;
    int unfinishedAt_ = 0;
    Vanished vanished_; // the last unfinished text, when it has just gone
    int wheelRest_ = 0;
};

// All changes while it lives are undone together.
class UndoStep {
public:
    explicit UndoStep(SciView& view) : view_(view) { view_.Send(Sci::SCI_BEGINUNDOACTION); }
    ~UndoStep() { view_.Send(Sci::SCI_ENDUNDOACTION); }
    UndoStep(const UndoStep&) = delete;
    UndoStep& operator=(const UndoStep&) = delete;

private:
    SciView& view_;
};

// Lets the program change a text that the user cannot.
class Writable {
public:
    explicit Writable(SciView& view) : view_(view), wasReadOnly_(view.IsReadOnly()) {
        view_.SetReadOnly(false);
    }
    ~Writable() { view_.SetReadOnly(wasReadOnly_); }
    Writable(const Writable&) = delete;
    Writable& operator=(const Writable&) = delete;

private:
    SciView& view_;
    bool wasReadOnly_;
};

// On the screen: at the pointer or, for the keyboard, near the widget's corner.
QPoint ContextMenuPoint(const QWidget& widget, const QContextMenuEvent& event);
