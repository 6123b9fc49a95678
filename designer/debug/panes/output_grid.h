// A table in the output pane. Its rows can be selected and copied, never changed.
#pragma once

#include "designer/base/commands/command_target.h"

#include <QTreeView>
#include <vector>

class Commands;

class COutputGrid : public QTreeView, public ICommandTarget {
public:
    COutputGrid(Commands& commands, std::vector<std::string_view> menu);

    void SetHint(const QString& hint) { hint_ = hint; } // shows while there are no rows
    int RowCount() const { return model() ? model()->rowCount() : 0; }
    QString RowText(int row) const; // with tabs between the cells

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    Commands& commands_;
    std::vector<std::string_view> menu_;
    QString hint_;
};

// Texts that both begin with a digit are numbers; others compare without letter case.
int CompareCells(const QString& left, const QString& right);
