// The watched symbols with their properties and children. A new stop changes the rows in place, so that what
// is open stays open and nothing flickers.
#pragma once

#include "designer/debug/panes/watch_view.h"

#include <QDragEnterEvent>

class CWatchDetailGrid : public WatchView {
public:
    explicit CWatchDetailGrid(WatchContext& context);

    bool AddSymbol(const QString& name); // false after a message
    void SetSymbols(const QStringList& names);
    QStringList Symbols() const;

    void RequestValues();
    void FillPropertyRows(const ReplyNode& evaluation);
    void ForgetValues();

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

private:
    class SymbolEditor;

    // watch_detail_grid.cpp: the symbols
    WATCHITEM& SymbolAt(int index) const { return *WATCHITEM::Of(topLevelItem(index)); }
    WATCHITEM& AppendSymbol(const QString& name);
    void DeleteSymbol();
    void EndEditing();
    void OnEndLabelEdit(WATCHITEM& symbol, const QString& name);
    QString Fitted(QString name) const;
    bool Takes(const QMimeData* offered) const;
    QString GetSelectedPath() const override;

    void dragEnterEvent(QDragEnterEvent* event) override { dragMoveEvent(event); }
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

    // watch_detail_values.cpp: their values
    static QString GetRowPath(const WATCHITEM& row);
    QString WithVariableResolved(const QString& path) const;
    void Evaluate(WATCHITEM& row);
    void MergeChildren(WATCHITEM& row, const ReplyNode& evaluation);
    void FillChild(WATCHITEM& child, const ReplyNode& element);
    static void ShowObject(WATCHITEM& row, const ReplyNode& element);
    static void ShowNoObject(WATCHITEM& row, const QString& text);

    // The runtime gives each question's number back, so its answer finds a row that has moved meanwhile.
    QHash<int, QPersistentModelIndex> asked_;
    int lastQuestion_ = 0;
};
