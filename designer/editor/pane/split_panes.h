// Two panes, one above the other. The splitter's focus proxy is the one that had the focus last.
#pragma once

class QSplitter;
class QWidget;

// The upper one starts closed, and takes no focus while it is.
void SetUpSplitPanes(QSplitter& splitter, QWidget& upper, QWidget& lower);
