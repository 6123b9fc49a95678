#include "designer/base/settings/fixed_font.h"

#include <QApplication>
#include <QFontMetrics>

// Not the desktop's own: Qt 6.8 gives that to the whole program when GNOME turns dark. In Japanese,
// "monospace" can stand for a proportional face that has the language's letters.
QFont SystemFixedFont() {
    QFont font("monospace", QApplication::font().pointSize());
    font.setStyleHint(QFont::Monospace);
    for (const char* other : {"DejaVu Sans Mono", "Liberation Mono"}) {
        const QFontMetrics metrics(font);
        if (metrics.horizontalAdvance('i') == metrics.horizontalAdvance('W')) break;
        font.setFamily(other);
    }
    return font;
}
