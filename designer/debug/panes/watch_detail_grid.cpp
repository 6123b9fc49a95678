#include "designer/debug/panes/watch_detail_grid.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"

#include <QApplication>
#include <QClipboard>
#include <QDragMoveEvent>
#include <QHeaderView>
#include <QLineEdit>
#include <QMimeData>
#include <QStyledItemDelegate>

namespace {

constexpr int tooManyRows = 18, mostRows = 1024;

// A row that can still be opened will have one more at least.
int CountRowsBelow(const QTreeWidgetItem& parent) {
    int count = 0;
    for (int i = 0; i < parent.childCount(); i++)
        count += 1 + WATCHITEM::Of(parent.child(i))->AwaitsChildren() + CountRowsBelow(*parent.child(i));
    return count;
}

} // namespace

class CWatchDetailGrid::SymbolEditor : public QStyledItemDelegate {
public:
    explicit SymbolEditor(CWatchDetailGrid& grid) : QStyledItemDelegate(&grid), grid_(grid) {}

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const override {
        return index.column() == 0 ? QStyledItemDelegate::createEditor(parent, option, index) : nullptr;
    }

    // When the editor has closed: the row may go.
    void setModelData(QWidget* editor, QAbstractItemModel*, const QModelIndex& index) const override {
        const QString name = static_cast<QLineEdit*>(editor)->text().trimmed();
        QTimer::singleShot(0, &grid_, [&grid = grid_, name, row = QPersistentModelIndex(index)] {
            if (row.isValid()) grid.OnEndLabelEdit(*WATCHITEM::Of(grid.itemFromIndex(row)), name);
        });
    }

    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override {
        QStyledItemDelegate::initStyleOption(option, index);
        if (index.column() != 0 || index.parent().isValid() || !option->text.isEmpty()) return;
        option->text = Tr("watch.entry");
        option->palette.setBrush(QPalette::Text, option->palette.placeholderText());
    }

private:
    CWatchDetailGrid& grid_;
};

CWatchDetailGrid::CWatchDetailGrid(WatchContext& context)
    : WatchView(context, "watch.symbols",
                {"watch.symbolDefinition", "watch.class", "-", "edit.cut", "edit.copy", "edit.paste",
                 "edit.delete", "-", "edit.clear"}) {
    setHeaderLabels({Tr("watch.symbol"), Tr("watch.value")});
    header()->setSectionsMovable(false);
    header()->resizeSection(0, 160);
    setAllColumnsShowFocus(true);
    setAcceptDrops(true);
    setItemDelegate(new SymbolEditor(*this));
    setEditTriggers(DoubleClicked | EditKeyPressed | AnyKeyPressed);
    connect(this, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* item) {
        if (WATCHITEM::Of(item)->AwaitsChildren()) Evaluate(*WATCHITEM::Of(item));
    });
    connect(this, &QTreeWidget::itemDoubleClicked, this, [this](QTreeWidgetItem* item, int column) {
        if (item->parent() || column > 0) JumpTo(*WATCHITEM::Of(item));
    });
    SetSymbols({});
}

// Without any there is an empty row to type the first one into.
void CWatchDetailGrid::SetSymbols(const QStringList& names) {
    EndEditing();
    clear();
    for (const QString& name : names)
        if (!name.isEmpty()) AppendSymbol(name);
    if (topLevelItemCount() == 0) AppendSymbol({});
}

QStringList CWatchDetailGrid::Symbols() const {
    QStringList names;
    for (int i = 0; i < topLevelItemCount(); i++) names << SymbolAt(i).text(0);
    names.removeAll("");
    return names;
}

WATCHITEM& CWatchDetailGrid::AppendSymbol(const QString& name) {
    auto* symbol = new WATCHITEM(WATCHITEM::Symbol, Fitted(name));
    symbol->setIcon(0, Icon("pane-watch"));
    symbol->setFlags(symbol->flags() | Qt::ItemIsEditable);
    addTopLevelItem(symbol);
    symbol->setFirstColumnSpanned(name.isEmpty()); // room for the hint
    if (!name.isEmpty()) ShowNoObject(*symbol, Tr("watch.unknown"));
    return *symbol;
}

QString CWatchDetailGrid::Fitted(QString name) const {
    name.truncate(DebugCommand::longestText);
    while (context_.Link().EncodeText(name).size() > DebugCommand::longestText) name.chop(1);
    if (!name.isEmpty() && name.back().isHighSurrogate()) name.chop(1);
    return name;
}

bool CWatchDetailGrid::AddSymbol(const QString& name) {
    EndEditing();
    if (CountRowsBelow(*invisibleRootItem()) > mostRows)
        return CErrorMessage::ShowMessage(tooManyRows), false;
    if (SymbolAt(0).text(0).isEmpty()) clear();
    WATCHITEM& symbol = AppendSymbol(name);
    setCurrentItem(&symbol);
    Evaluate(symbol);
    return true;
}

void CWatchDetailGrid::DeleteSymbol() {
    const int index = indexOfTopLevelItem(currentItem());
    const std::unique_ptr<QTreeWidgetItem> deleted(takeTopLevelItem(index));
    if (topLevelItemCount() == 0) AppendSymbol({});
    setCurrentItem(topLevelItem(std::min(index, topLevelItemCount() - 1)));
}

// A name that is being typed goes into its row, before rows come or go.
void CWatchDetailGrid::EndEditing() {
    auto* editor = qobject_cast<QLineEdit*>(indexWidget(currentIndex()));
    if (!editor) return;
    const QString typed = editor->text().trimmed();
    WATCHITEM& symbol = *Selected();
    closeEditor(editor, QAbstractItemDelegate::NoHint);
    OnEndLabelEdit(symbol, typed);
}

void CWatchDetailGrid::OnEndLabelEdit(WATCHITEM& symbol, const QString& name) {
    if (name == symbol.text(0) || context_.run.AwaitsReplies()) return;
    if (name.isEmpty()) {
        setCurrentItem(&symbol);
        return DeleteSymbol();
    }
    symbol.setText(0, Fitted(name));
    symbol.setFirstColumnSpanned(false);
    ShowNoObject(symbol, Tr("watch.unknown"));
    RequestValues();
}

// Commands

QString CWatchDetailGrid::GetSelectedPath() const {
    const WATCHITEM* row = Selected();
    return !row ? QString() : row->kind == WATCHITEM::Property ? row->value : GetRowPath(*row);
}

std::optional<CommandState> CWatchDetailGrid::StateOf(std::string_view command) {
    const WATCHITEM* row = Selected();
    if (command == "edit.cut" || command == "edit.delete")
        return CommandState{row && !row->Parent() && !row->text(0).isEmpty()};
    if (command == "edit.paste" || command == "edit.clear") return CommandState{};
    if (command == "watch.class") return CommandState{row && !row->scriptId.isEmpty()};
    return WatchView::StateOf(command);
}

void CWatchDetailGrid::Execute(std::string_view command) {
    if (command == "edit.cut" || command == "edit.delete") {
        if (command == "edit.cut") WatchView::Execute("edit.copy");
        DeleteSymbol();
    } else if (command == "edit.paste") {
        if (const QMimeData* offered = QApplication::clipboard()->mimeData(); Takes(offered))
            AddSymbol(offered->text().trimmed());
    } else if (command == "edit.clear") {
        SetSymbols({});
    } else {
        WatchView::Execute(command);
    }
}

bool CWatchDetailGrid::Takes(const QMimeData* offered) const {
    return offered && !offered->text().trimmed().isEmpty() && !context_.run.AwaitsReplies();
}

// Always a copy: an editor would cut what is moved out of it.
void CWatchDetailGrid::dragMoveEvent(QDragMoveEvent* event) {
    event->setDropAction(Qt::CopyAction);
    event->setAccepted(Takes(event->mimeData()));
}

void CWatchDetailGrid::dropEvent(QDropEvent* event) {
    event->setDropAction(Qt::CopyAction);
    event->setAccepted(Takes(event->mimeData()) && AddSymbol(event->mimeData()->text().trimmed()));
}
