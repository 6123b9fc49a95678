// A plain pane of text in twenty colours: for output, bodies of requests and comments.
#pragma once

#include "designer/editor/pane/sci_view.h"

#include <vector>

class Commands;

class CSciEdit : public SciView {
    Q_OBJECT

public:
    explicit CSciEdit(Commands& commands, QWidget* parent = nullptr);

    // These change a read-only pane too. Style 0 is the plain one.
    void AppendText(const QString& text, int style = 0);
    void DropOldLines(int longest, const QString& remark); // it stands in their place
    void PutText(const QString& text);                     // at the caret
    void SetText(const QString& text);                     // in place of all, with nothing to undo
    void ClearAll() { SetText({}); }

    QString GetText() const;
    QString GetLine(int line) const; // with its line end; empty outside the text

    void SetFont(const QFont& font);
    void SetContextMenu(std::vector<std::string_view> commands) { menu_ = std::move(commands); }

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    void ApplyStyles();

    Commands& commands_;
    QFont font_;
    std::vector<std::string_view> menu_ = {"edit.cut", "edit.copy",  "edit.paste", "edit.delete",
                                           "-",        "edit.clear", "-",          "edit.selectAll"};
};
