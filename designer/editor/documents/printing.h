// Prints what an editor shows, with its name and the date above and the page's number below.
#pragma once

#include "designer/editor/editor.h"

// The pages that the printer's range asks for.
void PrintPages(IEditor& editor, QPrinter& printer, const QString& name, bool hasHeader);

void PrintWithDialog(IEditor& editor, const QString& name, QWidget& parent);
void ShowPrintPreview(IEditor& editor, const QString& name, QWidget& parent);
