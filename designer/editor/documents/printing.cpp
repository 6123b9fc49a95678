#include "designer/editor/documents/printing.h"

#include "designer/base/files/paths.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"

#include <QApplication>
#include <QDateTime>
#include <QFileInfo>
#include <QPaintEngine>
#include <QPainter>
#include <QPrintDialog>
#include <QPrintPreviewDialog>
#include <QPrinter>
#include <algorithm>
#include <cups/cups.h>

namespace {

constexpr double marginMillimetres = 15;

// Answers the room that is left between them.
QRect DrawHeaderAndFooter(QPainter& painter, const QRect& page, const QString& name, int number) {
    painter.setFont(QFont(QApplication::font(), painter.device()));
    painter.setPen(Qt::black);
    const QFontMetrics metrics = painter.fontMetrics();
    const int height = metrics.lineSpacing();
    const QString now = QLocale().toString(QDateTime::currentDateTime(), QLocale::ShortFormat);
    const int nameWidth = page.width() - metrics.horizontalAdvance(now) - height;
    painter.drawText(page, Qt::AlignLeft | Qt::AlignTop, metrics.elidedText(name, Qt::ElideLeft, nameWidth));
    painter.drawText(page, Qt::AlignRight | Qt::AlignTop, now);
    painter.drawText(page, Qt::AlignHCenter | Qt::AlignBottom, QString::number(number));
    for (const int y : {page.top() + 3 * height / 2, page.bottom() - 3 * height / 2})
        painter.drawLine(page.left(), y, page.right(), y);
    return page.adjusted(0, 2 * height, 0, -2 * height);
}

// Qt's engine tells nobody when a disk is full.
bool IsWholePdf(const QString& path) {
    constexpr qint64 endLength = 8;
    QFile file(path);
    return file.open(QIODevice::ReadOnly) && file.seek(std::max<qint64>(0, file.size() - endLength)) &&
           file.readAll().contains("%%EOF");
}

// Nor when the print server refuses a job, or no longer knows the printer.
bool IsRefused() {
    return cupsLastError() >= IPP_STATUS_ERROR_BAD_REQUEST;
}

// Qt would ask a server that is away again and again, and the window would stand still for minutes.
void LeaveOutLostServer() {
    constexpr int patience = 3000; // milliseconds
    cupsSetServer(nullptr);        // the one of the settings
    http_t* const server =
        httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), true, patience, nullptr);
    if (!server) cupsSetServer("/none");
    httpClose(server);
}

bool Prepare(IEditor& editor, QPrinter& printer, const QString& name) {
    printer.setDocName(GetFileNameOfPath(name));
    printer.setPageMargins(QMarginsF() + marginMillimetres, QPageLayout::Millimeter);
    return editor.PreparePrinting(printer);
}

} // namespace

void PrintPages(IEditor& editor, QPrinter& printer, const QString& name, bool hasHeader) {
    QPainter painter;
    if (!painter.begin(&printer)) return void(ShowBox(Tr("editor.printFailed")));
    painter.setRenderHint(QPainter::LosslessImageRendering); // JPEG would blur the text of a form
    const QRect paper(0, 0, printer.width(), printer.height());
    const int64_t length = editor.PrintLength();
    const QPageRanges wanted = printer.pageRanges();
    bool isSheetUsed = false;
    int64_t start = 0;
    for (int number = 1; wanted.isEmpty() || number <= wanted.lastPage(); ++number) {
        const bool isDrawn = wanted.isEmpty() || wanted.contains(number);
        if (isDrawn && std::exchange(isSheetUsed, true)) printer.newPage();
        painter.save();
        if (!isDrawn) painter.setClipRect(QRect());
        const QRect area = hasHeader ? DrawHeaderAndFooter(painter, paper, name, number) : paper;
        const int64_t next = editor.PrintPage({printer, painter, area, start, isDrawn});
        painter.restore();
        if (next >= length || next <= start) break;
        start = next;
    }
    const bool isPdf = painter.paintEngine()->type() == QPaintEngine::Pdf; // not so for a preview
    painter.end();
    const QString path = printer.outputFileName();
    if (isPdf && path.isEmpty() && IsRefused()) return void(ShowBox(Tr("editor.printFailed")));
    if (!isPdf || !QFileInfo(path).isFile() || IsWholePdf(path)) return;
    QFile::remove(path);
    ShowBox(Tr("editor.printCut", path));
}

void PrintWithDialog(IEditor& editor, const QString& name, QWidget& parent) {
    LeaveOutLostServer();
    QPrinter printer;
    const bool hasHeader = Prepare(editor, printer, name);
    QPrintDialog dialog(&printer, &parent);
    if (!RunDialog(dialog)) return;
    editor.PrintingPrepared(printer);
    PrintPages(editor, printer, name, hasHeader);
}

void ShowPrintPreview(IEditor& editor, const QString& name, QWidget& parent) {
    LeaveOutLostServer();
    QPrinter printer;
    const bool hasHeader = Prepare(editor, printer, name);
    QPrintPreviewDialog dialog(&printer, &parent);
    QObject::connect(&dialog, &QPrintPreviewDialog::paintRequested, &dialog, [&](QPrinter* chosen) {
        editor.PrintingPrepared(*chosen);
        PrintPages(editor, *chosen, name, hasHeader);
    });
    dialog.resize(parent.size() * 0.9);
    RunDialog(dialog);
}
