// The editor of files that are no text.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/editor/editor.h"
#include "designer/editor/search/search_state.h"
#include "designer/editor/viewers/hex_view.h"

#include <QKeyEvent>

struct EditorContext;

class CBinaryEdit : public HexView, public IEditor, public ICommandTarget {
    Q_OBJECT

public:
    static constexpr const char* clipboardFormat = "*BinaryEdit*CopyData1";

    CBinaryEdit(EditorContext& context, IEditorHost& host);

    QWidget& Widget() override { return *this; }
    void ApplySettings() override;
    void SetContent(std::string content) override;
    std::string GetContent() override { return std::string(bytes_.Data()); }
    void SetReadOnly(bool isReadOnly) override { isReadOnly_ = isReadOnly; }
    bool IsReadOnly() const override { return isReadOnly_; }
    void SetSavePoint() override;

    bool CanPrint() override { return true; }
    int64_t PrintLength() override { return bytes_.Size(); }
    int64_t PrintPage(const PrintedPage& page) override;

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    bool MayChange() { return !isReadOnly_ && host_.CanModify(); }
    void Change(int64_t position, int64_t length, std::string_view bytes, int64_t caret);
    void DeleteSelection();
    void DeleteAt(int64_t position); // the selection if there is one
    void Type(const QString& text);
    void TypeDigit(int digit);
    void WriteByte(char byte, int64_t caret);
    void Copy() const;
    void Paste();
    void UndoOrRedo(bool undoes);
    void ShowFindDialog();
    void Find(bool upwards);
    void Jump();
    void ReportCaret();

    EditorContext& context_;
    IEditorHost& host_;
    bool isReadOnly_ = false;
    QString findText_;
    SearchOptions findOptions_{.wraps = false};
};
