#include "designer/base/settings/fixed_font.h"

#include <QFontDatabase>
#include <QFontMetrics>

// In Japanese, "monospace" can stand for a proportional face that has the language's letters.
QFont SystemFixedFont() {
    QFont font = QFontDatabase::systemFont(QFontDatabase::FixedFont);
    font.setStyleHint(QFont::Monospace);
    for (const char* other : {"DejaVu Sans Mono", "Liberation Mono"}) {
        const QFontMetrics metrics(font);
        if (metrics.horizontalAdvance('i') == metrics.horizontalAdvance('W')) break;
        font.setFamily(other);
    }
    return font;
}
