// The editor that an extension library brings.
#pragma once

#include "designer/base/extensions/extension_wnd.h"
#include "designer/base/extensions/extensions.h"
#include "designer/editor/editor.h"

#include <QPainter>

class ExtensionEditor : public IEditor {
public:
    ExtensionEditor(const Services& services, const EditorExtension& extension, IExtensionHost& host,
                    bool isText)
        : host_(host), window_(services, extension, host), isText_(isText && extension.isText) {}

    QWidget& Widget() override { return window_; }
    bool EditsText() const override { return isText_; }
    // It may be a mere viewer, which has nothing to hand over.
    bool IsSavable() const override { return host_.HasChanges() || window_.GivesContent(); }
    void SetContent(std::string content) override { window_.SetContent(content); }
    std::string GetContent() override { return window_.GetContent(); }
    QString GetSelectionText() override { return window_.GetSelectionText(); }
    void SetSavePoint() override { window_.SetSavePoint(); }
    void EmptyUndoBuffer() override { window_.EmptyUndoBuffer(); }

    bool CanPrint() override { return window_.CanPrint(); }
    bool PreparePrinting(QPrinter& printer) override { return !window_.PreparePrinting(printer); }
    void PrintingPrepared(QPrinter& printer) override { window_.PrintingPrepared(printer); }
    int64_t PrintLength() override { return window_.GetPrintLength(); }
    int64_t PrintPage(const PrintedPage& page) override {
        return window_.PrintRange(page.printer, page.painter, page.area, page.start);
    }

private:
    IExtensionHost& host_;
    CExtensionWnd window_;
    const bool isText_;
};
