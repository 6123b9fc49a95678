#include "designer/editor/pane/split_panes.h"

#include "designer/base/texts/texts.h"

#include <QSplitter>

void SetUpSplitPanes(QSplitter& splitter, QWidget& upper, QWidget& lower) {
    splitter.setOrientation(Qt::Vertical);
    splitter.addWidget(&upper);
    splitter.addWidget(&lower);
    splitter.setCollapsible(1, false);
    splitter.setSizes({0, 1});
    splitter.handle(1)->setToolTip(Tr("editor.split"));
    splitter.setFocusProxy(&lower);
    upper.setFocusPolicy(Qt::NoFocus);
    QObject::connect(&splitter, &QSplitter::splitterMoved, &splitter, [&splitter, &upper, &lower] {
        const bool isOpen = splitter.sizes().front() > 0;
        upper.setFocusPolicy(isOpen ? lower.focusPolicy() : Qt::NoFocus);
        if (isOpen) return;
        if (upper.hasFocus()) lower.setFocus();
        splitter.setFocusProxy(&lower);
    });
}
