// A line of the results of Find in Files: "path(line): text".
#pragma once

#include <QStringList>

// Where the chosen hit is now, in the file's present text: lines can have come and gone since the search.
int LineOfHit(const QString& text, const QStringList& hits, qsizetype chosen);
