// The one interface of the five kinds of editor, and what they tell the document that they show.
#pragma once

#include "designer/editor/pane/breakpoint.h"
#include "designer/editor/pane/line_mark.h"
#include "designer/script/text/text_edit.h"

#include <QPoint>
#include <QRect>
#include <QString>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class IScriptFile;
class QPainter;
class QPrinter;
class QWidget;

struct CaretStatus {
    int line = 0, column = 0, position = 0;
    unsigned character = 0;
    bool overwrites = false;
};

struct PictureStatus {
    QSize size;
    QPoint pixel; // under the pointer
    int zoomPercent = 100;
};

class IEditorHost {
public:
    virtual void SetModifiedByEditor(bool isModified) = 0;
    virtual void ShowStatus(const CaretStatus& status) = 0;
    virtual void ShowStatus(const PictureStatus& status) = 0;
    virtual bool IsGuarded() const = 0; // CanModify would ask the user
    virtual bool CanModify() = 0;
    virtual bool IsBehindFile() const = 0; // which others have written, and FollowFile would read again
    virtual void FollowFile() = 0;
    virtual QString DocumentPath() const = 0;

protected:
    ~IEditorHost() = default;
};

struct PrintedPage {
    QPrinter& printer;
    QPainter& painter;
    QRect area;
    int64_t start;
    bool isDrawn; // else only its end is wanted
};

// An editor overrides what it can do; the rest does nothing.
class IEditor {
public:
    virtual ~IEditor() = default;

    virtual QWidget& Widget() = 0;
    virtual void ApplySettings() {}
    virtual void OnActivateView(bool /*isActive*/) {}

    // The content of an editor of text is UTF-8, which the document converts; the others hold the file's
    // bytes.
    virtual bool EditsText() const { return false; }
    virtual bool IsSavable() const { return true; }
    virtual void SetContent(std::string /*content*/) {}
    // What others have written into the file. Caret, marks and folds stay at their lines, and one undo takes
    // it back.
    virtual void FollowContent(std::string content) { SetContent(std::move(content)); }
    virtual std::string GetContent() { return {}; }
    virtual QString GetSelectionText() { return {}; }

    virtual void SetReadOnly(bool /*isReadOnly*/) {}
    virtual bool IsReadOnly() const { return false; }
    virtual void FinishInput() {} // unfinished Japanese text becomes part of the content
    virtual void SetSavePoint() {}
    virtual void EmptyUndoBuffer() {}
    virtual void SetUndoCollection(bool /*isOn*/) {}
    virtual bool CanUndo() const { return false; }
    virtual bool CanRedo() const { return false; }
    virtual void Undo() {}
    virtual void Redo() {}

    virtual void AddText(std::string_view /*text*/) {}
    virtual void ApplyEdits(const TextEdits&) {} // as one undo step
    virtual void MarkLine(const LineMark&) {}
    virtual std::vector<MarkedRange> GetMarkerRanges(Marker) { return {}; }
    virtual void ClearMarks(Marker) {}
    virtual void SetBreakpointHost(IBreakpoint*) {}
    virtual void SetSourceFile(IScriptFile*) {}
    virtual void SaveViewState() {}
    virtual void RestoreViewState() {}

    virtual bool CanPrint() { return false; }
    virtual bool PreparePrinting(QPrinter&) { return true; } // whether pages get a header and a footer
    virtual void PrintingPrepared(QPrinter&) {}
    virtual int64_t PrintLength() { return 0; }
    virtual int64_t PrintPage(const PrintedPage&) { return 0; } // where the next page starts
};
