// The window of one document: its pages, with their tabs along the bottom.
#pragma once

#include "designer/base/documents/document.h"

#include <QWidget>
#include <functional>
#include <memory>
#include <vector>

class QStackedWidget;
class QTabBar;

enum class PageKind { Design, Script, File, SourceControl }; // in the order of their tabs

struct FramePage {
    PageKind kind;
    QWidget* widget;                // the frame takes it
    std::function<bool()> prepare;  // before the user switches to it; false keeps the present page
    std::function<void()> activate; // after it has come to the front
};

class CChildFrameBase : public QWidget, public ICommandTarget {
    Q_OBJECT

public:
    explicit CChildFrameBase(std::unique_ptr<Document> document);
    ~CChildFrameBase() override;

    Document& GetDocument() const { return *document_; }

    void AddPage(FramePage page);       // the first one added shows
    QWidget* Page(PageKind kind) const; // null when there is none
    PageKind CurrentPage() const { return current_; }

    bool SwitchTo(PageKind kind); // as the user does: the page may refuse
    // Without asking it. With the focus, the document comes to the front.
    void SelectPage(PageKind kind, bool takesFocus = true);
    void TakeKeys(); // for the page that shows

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

Q_SIGNALS:
    void PageChanged();

private:
    int IndexOf(PageKind kind) const;
    std::optional<PageKind> PageOfCommand(std::string_view command) const;
    void ShowTab(PageKind kind);

    std::unique_ptr<Document> document_;
    std::vector<FramePage> pages_;
    PageKind current_ = PageKind::File;
    QStackedWidget* stack_;
    QTabBar* tabs_;
};
