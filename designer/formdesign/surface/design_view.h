// The design page of a form or dialog: the real form under glass (docs/internals/form_designer.md). It moves
// no window of the form and writes no text: every change is an edit of the design's script.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/formdesign/surface/layout_changes.h"
#include "designer/script/run/edited_script.h"

#include <QAbstractScrollArea>
#include <QKeyEvent>
#include <QPointer>

class CInlineEditValue;
class CObjPaletteTab;
class CPjDesign;
class OzrTabFrame;
class SurfaceGlass;
struct Services;

class CDesignView : public QAbstractScrollArea, public ICommandTarget, private IScriptListener {
    Q_OBJECT

public:
    CDesignView(CPjDesign& design, CObjPaletteTab& palette);
    void Detach(); // the document closes; the design may go before this view

    CPjDesign& Design() const { return design_; }
    EditedScript& Script() const;
    const Services& GetServices() const { return services_; }
    CObjPaletteTab& Palette() const { return palette_; }
    const SurfaceMap& Map() const { return map_; }
    SnapGrid Grid() const;
    QPoint ScrollPlace() const;

    bool IsInFront() const; // the page that the active document shows
    // Runs the script again when it, or what it imports, has changed. False: there is no form to work on.
    bool BringUpToDate();
    void UpdateSelectionStatus();
    void ShowMenu(const QPoint& screenPoint);
    void TurnToTabAt(const NamePath& object, QPoint point); // when that is a frame, and has a tab there
    QImage CapturePicture();                                // of the whole main object; null without one

    void ExplainPaste(); // when its key does nothing
    QString WhyNotPasted(const std::vector<COzrClipInfo>& records) const;

    bool IsEditingInPlace() const;
    void FinishEditingInPlace(const QWidget* unlessIn = nullptr);

    // In design_view_commands.cpp.
    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

Q_SIGNALS:
    void Changed(); // objects, values or selection
    void Entered(); // it has got the focus

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    struct Command;
    struct ShownPage {
        NamePath frame;
        int index;
        std::string declaredValue;
    };

    void OnObjectsGoing() override;
    void OnObjectsReplaced() override;
    void OnObjectsChanged() override { Refresh(); }
    void OnSelectionChanged() override;
    void OnExtentChanged(int width, int height) override { extent_ = {width, height}; }

    void Refresh();
    void ScrollIntoView(const QRect& rect);
    void FitWindows();
    void PlaceRoot();
    void RestorePages();

    void SelectNeighbour(bool forward);
    void Nudge(QPoint direction, bool resizes);
    void TurnPage(int step);
    void TurnTo(OzrTabFrame& frame, int index);

    static const Command* FindCommand(std::string_view name);
    bool CanCopy() const;
    bool CanDelete() const;
    bool CanPaste() const;
    bool CanLayOut(const LayoutCommand& command) const;
    bool CanEditInPlace() const;
    bool CanInsertChild() const;
    void Cut();
    void SelectAll();
    void CopyPath();
    void EditInPlace();
    void InsertChild();
    void ToggleGrid();
    void AskForGrid();
    void Print(bool asPreview);

    CPjDesign& design_;
    CObjPaletteTab& palette_;
    const Services& services_;
    const plat::HWND host_; // as large as the viewport; the root window moves inside it
    SurfaceGlass* glass_;
    QPointer<CInlineEditValue> editor_;
    bool isAttached_ = true;

    SurfaceMap map_;
    QSize extent_{0, 0};
    std::vector<ShownPage> shownPages_;                          // across a whole run
    mutable std::optional<std::vector<COzrClipInfo>> clipboard_; // asking its owner takes time
};
