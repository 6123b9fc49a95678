#include "designer/debug/panes/watch_item.h"

#include "designer/debug/link/debug_reply.h"

void WATCHITEM::Describe(const ReplyNode& element) {
    className = element["class"];
    baseClass = element["baseClass"];
    scriptId = element["id"];
    position = element.Number("position");
}

void WATCHITEM::SetBold(bool isBold) {
    QFont bold; // all else stays the tree's
    bold.setBold(true);
    setData(0, Qt::FontRole, isBold ? bold : QVariant());
}
