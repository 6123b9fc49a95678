// Shows UTF-8 that must not change, in two panes like the text editor's.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/editor/editor.h"

#include <QPlainTextEdit>
#include <QSplitter>

struct EditorContext;

class CUnicodeWnd : public QPlainTextEdit, public ICommandTarget {
    Q_OBJECT

public:
    CUnicodeWnd(EditorContext& context, IEditorHost& host, QWidget* parent);

    void ApplySettings();

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    void focusInEvent(QFocusEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    void TakeFindText();
    void ShowFindDialog();
    void Find(bool upwards);
    void GoToAskedLine();
    void ReportCaret();

    EditorContext& context_;
    IEditorHost& host_;
};

class CUnicodeViewer : public IEditor {
public:
    CUnicodeViewer(EditorContext& context, IEditorHost& host);

    QWidget& Widget() override { return splitter_; }
    void ApplySettings() override;
    void SetContent(std::string content) override;
    std::string GetContent() override { return content_; }
    bool IsReadOnly() const override { return true; }

private:
    std::string content_; // as it came
    QSplitter splitter_;
    CUnicodeWnd *upper_, *lower_;
};
