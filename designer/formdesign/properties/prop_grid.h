// A grid of names and values. It edits a value's text, and tells of it; it knows no objects.
#pragma once

#include "designer/formdesign/properties/color_swatches.h"

#include <QKeyEvent>
#include <QTreeView>
#include <optional>

struct GridRow {
    enum class Editor { None, Text, List, FixedList, Color };

    QString name;
    QString value = {};
    QString tip = {};
    Editor editor = Editor::None;
    QStringList choices = {};
    std::optional<bool> isBound = {}; // none: it has no box
    bool isSet = false;
    bool isHeading = false;
};

class PropGrid : public QTreeView {
    Q_OBJECT

public:
    enum Column { Binding, Name, Value };

    // Without a title for the first column there is none.
    explicit PropGrid(const QStringList& titles);

    void Fill(std::vector<GridRow> rows, ColorList colors = {}); // the current row stays, by its name
    const std::vector<GridRow>& Rows() const;
    const GridRow* CurrentRow() const;
    void CommitEdit(const QWidget* unlessIn = nullptr);
    void StoreEdit(); // and leaves the cell open
    // The current row's cell, with what was refused. It is tried again when it has changed, or at Enter.
    void Reopen(const QString& text);

Q_SIGNALS:
    void EditBegun();
    // Another text than before; the cell has closed. Enter or Tab says that the user has confirmed it.
    void Edited(const GridRow& row, const QString& text, bool isConfirmed);
    void BindingToggled(const GridRow& row);
    void JumpWanted();

protected:
    bool edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) override;
    void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;
    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void changeEvent(QEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

private:
    class Model;
    class Delegate;

    void ToggleBinding();
    void FitNames();

    Model* model_;
    Delegate* delegate_;
};
