// A design on one page: its name, and its picture as wide as the page, or as high.
#pragma once

#include <QImage>

class QWidget;

struct PrintedDesign {
    QString name, path;
    QImage picture;
};

void PrintDesign(const PrintedDesign& design, bool asPreview, QWidget& window);
