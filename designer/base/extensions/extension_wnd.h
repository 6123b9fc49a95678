// Holds the window of an editor extension, and speaks its messages.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/base/extensions/extensions.h"

#include <QWidget>
#include <string>

class QMenu;
class QPainter;
class QPrinter;
struct Services;

// What the editor may ask of its document.
class IExtensionHost {
public:
    virtual void SetModifiedByEditor(bool isModified) = 0;
    virtual bool HasChanges() const = 0;
    virtual bool CanModify() = 0;
    virtual QString DocumentPath() const = 0;
    virtual std::optional<ProjectInfo> ProjectOfDocument() const = 0;
    virtual bool OpenFile(const QString& path) = 0;
    virtual void RenewPreviewOfUrl(const QString& url) = 0;

protected:
    ~IExtensionHost() = default;
};

// The frame shows the extension's menu and tool bar; their commands arrive here.
class CExtensionWnd : public QWidget, public ICommandTarget {
    Q_OBJECT

public:
    CExtensionWnd(const Services& services, const EditorExtension& extension, IExtensionHost& host,
                  QWidget* parent = nullptr);
    ~CExtensionWnd() override;

    const EditorExtension& Extension() const { return extension_; }

    void SetContent(std::string_view bytes);
    std::string GetContent();
    bool GivesContent() const { return givesContent_; } // a viewer has none to hand over
    QString GetSelectionText();
    void SetSavePoint();
    void EmptyUndoBuffer();

    bool PreparePrinting(QPrinter& printer); // true when the editor has set the printer up itself
    void PrintingPrepared(QPrinter& printer);
    intptr_t PrintRange(QPrinter& printer, QPainter& painter, const QRect& page, intptr_t start);
    intptr_t GetPrintLength();

    // Printing is the document's work: for "file.print" and "file.printPreview" it asks whether the editor
    // offers it.
    bool CanPrint();

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    static intptr_t Receive(void* window, uint32_t message, uintptr_t wParam, intptr_t lParam);
    intptr_t Handle(uint32_t message, uintptr_t wParam, intptr_t lParam);
    intptr_t Send(uint32_t message, uintptr_t wParam = 0, const void* lParam = nullptr);
    std::optional<uint32_t> IdOf(std::string_view command) const;
    std::optional<CommandState> StateOfId(uint32_t id);
    std::string_view DesignerCommand(uint32_t id);
    CommandState StateOfItem(uint32_t id);
    void ExecuteItem(uint32_t id);
    void FillMenu(QMenu& menu, const YDEX_COMMAND* commands, bool hasOwnStates);
    uint32_t TrackMenu(const YDEX_COMMAND* commands, const YDEX_POINT& point, bool hasOwnStates);

    const Services& services_;
    const EditorExtension& extension_;
    IExtensionHost& host_;
    QWidget* editor_ = nullptr;
    bool givesContent_ = false;
};
