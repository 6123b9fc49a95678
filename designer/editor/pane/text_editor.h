// The editor of text: two panes on one text, the upper one closed until the user pulls it open.
#pragma once

#include "designer/editor/editor.h"

#include <QSplitter>
#include <memory>

class CScintilla;
struct EditorContext;
struct SharedText;

class CTextEditor : public IEditor {
public:
    CTextEditor(EditorContext& context, IEditorHost& host, const QString& extension);
    ~CTextEditor() override;

    QWidget& Widget() override { return splitter_; }
    void ApplySettings() override;
    void OnActivateView(bool isActive) override;

    bool EditsText() const override { return true; }
    void SetContent(std::string content) override;
    void FollowContent(std::string content) override;
    std::string GetContent() override;
    QString GetSelectionText() override;

    void SetReadOnly(bool isReadOnly) override;
    bool IsReadOnly() const override;
    void FinishInput() override;
    void SetSavePoint() override;
    void EmptyUndoBuffer() override;
    void SetUndoCollection(bool isOn) override;
    bool CanUndo() const override;
    bool CanRedo() const override;
    void Undo() override;
    void Redo() override;

    void AddText(std::string_view text) override;
    void ApplyEdits(const TextEdits& edits) override;
    void MarkLine(const LineMark& mark) override;
    std::vector<MarkedRange> GetMarkerRanges(Marker marker) override;
    void ClearMarks(Marker marker) override;
    void SetBreakpointHost(IBreakpoint* host) override;
    void SetSourceFile(IScriptFile* file) override;
    void SaveViewState() override;
    void RestoreViewState() override;

    bool CanPrint() override { return true; }
    int64_t PrintLength() override;
    int64_t PrintPage(const PrintedPage& page) override;

private:
    CScintilla& ActivePane() const; // the one that had the focus last

    std::unique_ptr<SharedText> shared_; // before the panes, which use it
    QSplitter splitter_;
    CScintilla* main_;
    CScintilla* upper_;
};
