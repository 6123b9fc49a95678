#include "designer/debug/panes/output_grid.h"

#include "designer/base/commands/commands.h"
#include "designer/base/widgets/dialog_parts.h"
#include "platform/base/text/number_text.h"

#include <QApplication>
#include <QClipboard>
#include <QContextMenuEvent>
#include <QHeaderView>
#include <algorithm>

COutputGrid::COutputGrid(Commands& commands, std::vector<std::string_view> menu)
    : commands_(commands), menu_(std::move(menu)) {
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionMode(ExtendedSelection);
    setEditTriggers(NoEditTriggers);
    setFrameShape(NoFrame);
    header()->setSectionsMovable(false);
}

QString COutputGrid::RowText(int row) const {
    QStringList cells;
    for (int column = 0; column < model()->columnCount(); column++)
        cells << model()->index(row, column).data().toString();
    return cells.join('\t');
}

std::optional<CommandState> COutputGrid::StateOf(std::string_view command) {
    constexpr std::string_view changes[] = {"edit.cut",   "edit.clear", "edit.delete",
                                            "edit.paste", "edit.undo",  "edit.redo"};
    if (command == "edit.copy" || command == "grid.copyRows")
        return CommandState{selectionModel() && selectionModel()->hasSelection()};
    if (command == "edit.selectAll") return CommandState{RowCount() > 0};
    if (std::ranges::count(changes, command)) return CommandState{false};
    return std::nullopt;
}

void COutputGrid::Execute(std::string_view command) {
    if (command == "edit.selectAll") return selectAll();
    QModelIndexList rows = selectionModel()->selectedRows();
    std::sort(rows.begin(), rows.end());
    QString text;
    for (const QModelIndex& row : rows) text += RowText(row.row()) + '\n';
    QApplication::clipboard()->setText(text);
}

void COutputGrid::contextMenuEvent(QContextMenuEvent* event) {
    setFocus();
    commands_.ShowContextMenu(menu_, event->globalPos());
}

void COutputGrid::paintEvent(QPaintEvent* event) {
    QTreeView::paintEvent(event);
    if (RowCount() == 0) PaintHint(*viewport(), hint_);
}

int CompareCells(const QString& left, const QString& right) {
    const auto isNumber = [](const QString& text) {
        return !text.isEmpty() && text[0] >= '0' && text[0] <= '9';
    };
    if (!isNumber(left) || !isNumber(right)) return left.compare(right, Qt::CaseInsensitive);
    const int first = plat::ParseInt(left.toStdString()), second = plat::ParseInt(right.toStdString());
    return (first > second) - (first < second);
}
