#include "designer/debug/panes/class_list.h"

#include "designer/base/texts/texts.h"
#include "designer/debug/panes/watch_context.h"
#include "designer/debug/panes/watch_item.h"

#include <QApplication>
#include <QBoxLayout>
#include <QScreen>

CClassList::CClassList(const ReplyNode& classInfo, WatchContext& context, QWidget& owner)
    : QDialog(&owner, Qt::Tool) {
    setObjectName("classList");
    setWindowTitle(Tr("watch.classTitle"));
    setAttribute(Qt::WA_DeleteOnClose);
    auto* tree = new QTreeWidget;
    tree->setFont(owner.font());
    tree->setHeaderHidden(true);
    tree->setItemsExpandable(false);
    tree->setRootIsDecorated(false);
    (new QVBoxLayout(this))->addWidget(tree);
    layout()->setContentsMargins({});

    QTreeWidgetItem* above = tree->invisibleRootItem();
    for (const ReplyNode& each : classInfo.children) {
        auto* item = new WATCHITEM(WATCHITEM::Object, each["name"]);
        item->Describe(each);
        item->setIcon(0, context.IconOfClass(each["name"]));
        item->SetBold(tree->topLevelItemCount() == 0);
        if (item->scriptId.isEmpty()) // built in: there is no source to go to
            item->setForeground(0, palette().placeholderText());
        std::exchange(above, item)->addChild(item);
    }
    tree->expandAll();
    connect(tree, &QTreeWidget::itemActivated, this, [&context](QTreeWidgetItem* item) {
        context.run.ShowSource(WATCHITEM::Of(item)->scriptId, WATCHITEM::Of(item)->position);
    });

    QRect place(classInfo.Number("data1"), classInfo.Number("data2"), 200, 100);
    const QScreen* there = QApplication::screenAt(place.topLeft());
    const QRect room = (there ? there : owner.screen())->availableGeometry();
    place.moveTo(std::min(std::max(place.x(), room.x()), room.right() - place.width()),
                 std::min(std::max(place.y(), room.y()), room.bottom() - place.height()));
    setGeometry(place);
    show();
    activateWindow();
}
