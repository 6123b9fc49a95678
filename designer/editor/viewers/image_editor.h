// Shows a picture, which can be zoomed and dragged but not changed.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/editor/editor.h"

#include <QAbstractScrollArea>
#include <QImage>

class QToolBar;

class CImageEditor : public QAbstractScrollArea, public IEditor, public ICommandTarget {
    Q_OBJECT

public:
    explicit CImageEditor(IEditorHost& host);

    QWidget& Widget() override { return *this; }
    bool IsSavable() const override { return false; }
    void SetContent(std::string content) override; // what does not decode leaves a grey area

    bool CanPrint() override { return true; }
    int64_t PrintPage(const PrintedPage& page) override;

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    int Zoomed(int length) const { return step_ >= 0 ? length * (step_ + 1) : length / (1 - step_); }
    int Unzoomed(int length) const { return step_ >= 0 ? length / (step_ + 1) : length * (1 - step_); }
    QSize DisplaySize() const { return {Zoomed(picture_.width()), Zoomed(picture_.height())}; }
    QPoint Scroll() const;
    void ScrollTo(QPoint point);
    void ZoomTo(int step);
    void ShowActualSize();
    void FitScrollBars();
    void ReportStatus();

    IEditorHost& host_;
    QToolBar* bar_;
    QImage picture_;
    int step_ = 0; // 1 is twice the size, -1 half
    QPoint pointer_{-1, -1};
    bool isPanning_ = false;
    int wheelRest_ = 0;
};
