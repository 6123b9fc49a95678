// One pane of the text editor. It takes the events and hands each job to the class or file beside it.
#pragma once

#include "designer/editor/aids/typing_aids.h"
#include "designer/editor/pane/sci_view.h"
#include "designer/editor/pane/shared_text.h"
#include "designer/editor/search/pane_search.h"

#include <QKeyEvent>
#include <QTimer>

class CScintilla : public SciView {
    Q_OBJECT

public:
    // The second pane of a text is made with the first.
    CScintilla(SharedText& shared, const CScintilla* first, QWidget* parent);

    SharedText& Shared() const { return shared_; }
    TypingAids& Aids() { return aids_; }
    PaneSearch& Search() { return search_; }

    void ApplySettings(bool onPaper = false);
    void FollowClassModel(); // its names have colours of their own

    // Only what differs is replaced. Breakpoints and bookmarks keep the numbers of their lines.
    void SetContent(std::string_view text);
    QString GetSelectionOrWord() const;

    void SaveViewState();
    void RestoreViewState();

    // Asks the user where a test run guards the text.
    bool MayChange() { return !IsReadOnly() && (!shared_.host.IsGuarded() || shared_.host.CanModify()); }

    void FinishComposing() override;

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    QByteArray fromMimeData(const QMimeData* source, bool& rectangular) const override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    struct ViewState {
        int firstVisibleLine, anchor, caret, caretLine;
    };
    enum class Guard { Off, Unasked, Refused, AwaitsFile };

    void Compose(QInputMethodEvent& event);
    void Guarded(const std::function<void()>& input);
    void OnModifyAttempt();
    void OnCharAdded(int typed);
    void OnStyleNeeded(int position);
    void OnUpdate(int updated);
    void ReportModified();
    void ReportCaret();

    SharedText& shared_;
    TypingAids aids_;
    PaneSearch search_;
    std::optional<ViewState> saved_;
    Guard guard_ = Guard::Off;
    QString unasked_;   // finished Japanese text that a guarded text shall have
    QTimer askingSoon_; // for it
    int fittedLineCount_ = 0;
};
