#include "designer/formdesign/properties/prop_grid.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/formdesign/design_objects.h"

#include <QAction>
#include <QComboBox>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QPainter>
#include <QPointer>
#include <QRegularExpression>
#include <QStyledItemDelegate>
#include <QWidgetAction>

namespace {

constexpr QChar breakMark = u'↵';
constexpr int shortValue = 10; // letters; a longer one may not fit its cell, and gets a tip

const QRegularExpression& LineBreak() {
    static const QRegularExpression pattern("\r\n|\r|\n");
    return pattern;
}

// A cell has one line, and a literal block many.
QString OnOneLine(QString text) {
    return text.replace(LineBreak(), breakMark);
}

QString WithBreaksOf(const QString& old, QString line) {
    const QRegularExpressionMatch first = LineBreak().match(old);
    return first.hasMatch() ? line.replace(breakMark, first.captured()) : line;
}

// Picking from the dropped list decides; the arrow keys in the closed one only look.
class ChoiceList : public QComboBox {
public:
    using QComboBox::QComboBox;

    void showPopup() override {
        wasDropped = true;
        QComboBox::showPopup();
    }
    void keyPressEvent(QKeyEvent* event) override {
        wasDropped = view()->isVisible();
        QComboBox::keyPressEvent(event);
    }

    bool wasDropped = false;
};

QLineEdit* LineOf(QWidget* editor) {
    const auto* list = qobject_cast<QComboBox*>(editor);
    return list ? list->lineEdit() : static_cast<QLineEdit*>(editor);
}

// With an edge, or white would not show.
QPixmap SwatchOf(const QColor& color, const QWidget& grid) {
    const int side = grid.fontMetrics().ascent();
    QPixmap swatch(QSize(side, side) * grid.devicePixelRatio());
    swatch.fill(Qt::gray);
    QPainter(&swatch).fillRect(swatch.rect() - (QMargins() + 1), color);
    swatch.setDevicePixelRatio(grid.devicePixelRatio());
    return swatch;
}

// Empty when the user picks none.
QString PickColor(QLineEdit& cell, const ColorList& colors) {
    QMenu popup(cell.window()); // the cell can go meanwhile, with the control whose value it shows
    QObject::connect(&cell, &QObject::destroyed, &popup, &QMenu::close);
    auto* swatches = new ColorSwatches;
    swatches->SetColors(colors);
    swatches->Mark(NumberOfName(colors, cell.text()).value_or(-1));
    auto* holder = new QWidgetAction(&popup);
    holder->setDefaultWidget(swatches);
    popup.addAction(holder);
    QString picked;
    QObject::connect(swatches, &ColorSwatches::Picked, &popup, [&](const QString& name) {
        picked = name;
        popup.close();
    });
    swatches->setFocus();
    RunMenu(popup, cell.mapToGlobal(cell.rect().bottomLeft()));
    return picked;
}

} // namespace

class PropGrid::Model : public QAbstractTableModel {
public:
    Model(const QStringList& titles, QWidget& grid)
        : QAbstractTableModel(&grid), titles_(titles), grid_(grid) {}

    // True when they are other rows than before.
    bool Set(std::vector<GridRow> given) {
        const bool isOther = !std::ranges::equal(given, rows, {}, &GridRow::name, &GridRow::name);
        if (isOther) beginResetModel();
        rows = std::move(given);
        if (isOther)
            endResetModel();
        else if (!rows.empty())
            Q_EMIT dataChanged(index(0, 0), index(rowCount({}) - 1, Value));
        return isOther;
    }

    const GridRow& At(const QModelIndex& cell) const { return rows[size_t(cell.row())]; }
    int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : int(rows.size()); }
    int columnCount(const QModelIndex&) const override { return Value + 1; }

    QVariant headerData(int column, Qt::Orientation, int role) const override {
        if (role == Qt::ToolTipRole && column == Binding) return Tr("design.bindingTip");
        return role == Qt::DisplayRole ? titles_[column] : QVariant();
    }

    Qt::ItemFlags flags(const QModelIndex& cell) const override {
        const bool isEdited =
            cell.isValid() && cell.column() == Value && At(cell).editor != GridRow::Editor::None;
        return QAbstractTableModel::flags(cell).setFlag(Qt::ItemIsEditable, isEdited);
    }

    QVariant data(const QModelIndex& cell, int role) const override {
        const GridRow& row = At(cell);
        if (row.isHeading && role == Qt::BackgroundRole) return grid_.palette().window();
        if (cell.column() == Value) return DataOfValue(row, role);
        if (cell.column() == Binding)
            return role == Qt::CheckStateRole && row.isBound ? *row.isBound ? Qt::Checked : Qt::Unchecked
                                                             : QVariant();
        if (role == Qt::DisplayRole) return row.name;
        if (role == Qt::ToolTipRole) return row.tip;
        if (role != Qt::FontRole || !row.isHeading) return {};
        QFont bold = grid_.font();
        bold.setBold(true);
        return bold;
    }

    std::vector<GridRow> rows;
    ColorList colors;

private:
    QVariant DataOfValue(const GridRow& row, int role) const {
        const bool isDark = grid_.palette().color(QPalette::Base).lightness() < 128;
        if (role == Qt::DisplayRole) return OnOneLine(row.value);
        if (role == Qt::ToolTipRole)
            return row.value.size() > shortValue ? row.value.toHtmlEscaped().prepend("<pre>") : QString();
        if (role == Qt::BackgroundRole && row.isSet) return QColor(isDark ? 0x55501E : 0xFFFFD0);
        if (role != Qt::DecorationRole || row.editor != GridRow::Editor::Color) return {};
        const std::optional<int> number = NumberOfName(colors, row.value);
        return number > 0 ? SwatchOf(colors[size_t(*number)].color, grid_) : QVariant();
    }

    const QStringList titles_;
    const QWidget& grid_;
};

// Keeps what was typed until the cell has closed: the edit that follows fills the grid again.
class PropGrid::Delegate : public QStyledItemDelegate {
public:
    explicit Delegate(PropGrid& grid) : QStyledItemDelegate(&grid), grid_(grid) {}

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&,
                          const QModelIndex& cell) const override {
        row = grid_.model_->At(cell);
        typed.reset();
        refused.reset();
        const bool isList = row.editor == GridRow::Editor::List || row.editor == GridRow::Editor::FixedList;
        editor = isList ? NewList(parent) : NewLine(parent);
        editor->setObjectName("design.cell");
        if (QLineEdit* line = LineOf(editor)) {
            line->setMaxLength(INT_MAX);
            line->setText(OnOneLine(row.value));
            line->selectAll();
        }
        Q_EMIT grid_.EditBegun();
        return editor;
    }

    void setEditorData(QWidget*, const QModelIndex&) const override {}

    void setModelData(QWidget* open, QAbstractItemModel*, const QModelIndex&) const override {
        const QString text =
            (LineOf(open) ? LineOf(open)->text() : static_cast<QComboBox*>(open)->currentText()).trimmed();
        if (text != OnOneLine(row.value) && text != refused) typed = WithBreaksOf(row.value, text);
    }

    void updateEditorGeometry(QWidget* open, const QStyleOptionViewItem& option,
                              const QModelIndex&) const override {
        open->setGeometry(option.rect);
    }

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& cell) const override {
        return {QStyledItemDelegate::sizeHint(option, cell).width(), option.fontMetrics.height() + 6};
    }

    mutable QPointer<QWidget> editor;
    mutable GridRow row;
    mutable std::optional<QString> typed, refused;
    bool isConfirmed = false; // by the last key

protected:
    // Qt would commit later, and the keys behind Enter would still reach the cell.
    bool eventFilter(QObject* open, QEvent* event) override {
        const auto* left = event->type() == QEvent::FocusOut ? static_cast<QFocusEvent*>(event) : nullptr;
        if (left && (left->reason() == Qt::ActiveWindowFocusReason || left->reason() == Qt::PopupFocusReason))
            return false; // one comes back, and types on
        const auto* key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
        if (!key) return QStyledItemDelegate::eventFilter(open, event);
        const bool leavesLine =
            (key->key() == Qt::Key_Up || key->key() == Qt::Key_Down) && qobject_cast<QLineEdit*>(open);
        isConfirmed = IsEnterKey(*key) || key->key() == Qt::Key_Tab || key->key() == Qt::Key_Backtab;
        if (IsEnterKey(*key)) refused.reset();
        if (!IsEnterKey(*key) && !leavesLine) return QStyledItemDelegate::eventFilter(open, event);
        grid_.CommitEdit();
        if (leavesLine) grid_.keyPressEvent(static_cast<QKeyEvent*>(event));
        return true;
    }

private:
    QWidget* NewList(QWidget* parent) const {
        auto* list = new ChoiceList(parent);
        list->addItems(row.choices);
        if (row.editor == GridRow::Editor::List) {
            list->setEditable(true);
            list->setCompleter(nullptr);
            list->setInsertPolicy(QComboBox::NoInsert);
        } else if (!row.choices.contains(row.value)) {
            list->addItem(row.value);
        }
        list->setCurrentIndex(list->findText(row.value));
        connect(list, &QComboBox::activated, &grid_, [this, list] {
            if (list->wasDropped) grid_.CommitEdit();
        });
        return list;
    }

    QWidget* NewLine(QWidget* parent) const {
        auto* line = new QLineEdit(parent);
        if (row.editor != GridRow::Editor::Color) return line;
        QAction* button = line->addAction(Icon("pane-colors"), QLineEdit::TrailingPosition);
        button->setToolTip(Tr("design.pickColor"));
        button->setShortcut(Qt::CTRL | Qt::Key_Period);
        button->setShortcutContext(Qt::WidgetShortcut);
        connect(button, &QAction::triggered, &grid_, [this, line = QPointer(line)] {
            const QString color = PickColor(*line, grid_.model_->colors);
            if (color.isEmpty() || !line) return;
            line->setText(color);
            grid_.CommitEdit();
        });
        return line;
    }

    PropGrid& grid_;
};

PropGrid::PropGrid(const QStringList& titles)
    : model_(new Model(titles, *this)), delegate_(new Delegate(*this)) {
    setModel(model_);
    setItemDelegate(delegate_);
    setFrameShape(QFrame::NoFrame);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setEditTriggers(EditKeyPressed | AnyKeyPressed);
    header()->setSectionsMovable(false);
    header()->setMinimumSectionSize(0);
    header()->resizeSection(Binding, 24);
    FitNames();
    header()->resizeSection(Value, 0); // it takes the rest
    setColumnHidden(Binding, titles[Binding].isEmpty());
}

void PropGrid::FitNames() {
    header()->resizeSection(Name, fontMetrics().horizontalAdvance("HorizontalScale") +
                                      fontMetrics().height() * 5 / 4);
}

// The pane gives it a font of its own.
void PropGrid::changeEvent(QEvent* event) {
    QTreeView::changeEvent(event);
    if (event->type() == QEvent::FontChange) FitNames();
}

void PropGrid::Fill(std::vector<GridRow> rows, ColorList colors) {
    const QString current = CurrentRow() ? CurrentRow()->name : QString();
    model_->colors = std::move(colors);
    if (!model_->Set(std::move(rows)) || current.isEmpty()) return;
    const auto same = std::ranges::find(Rows(), current, &GridRow::name);
    if (same != Rows().end()) setCurrentIndex(model_->index(int(same - Rows().begin()), Value));
}

const std::vector<GridRow>& PropGrid::Rows() const {
    return model_->rows;
}

const GridRow* PropGrid::CurrentRow() const {
    return currentIndex().isValid() ? &model_->At(currentIndex()) : nullptr;
}

void PropGrid::CommitEdit(const QWidget* unlessIn) {
    QWidget* editor = delegate_->editor;
    if (state() != EditingState || !editor || IsWithin(unlessIn, *editor)) return;
    // The grid keeps the keyboard until the word that opened the cell is done.
    FinishComposing(hasFocus() ? *this : *editor);
    commitData(editor);
    closeEditor(editor, QAbstractItemDelegate::NoHint);
}

void PropGrid::closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint) {
    const GridRow row = delegate_->row;
    const std::optional<QString> typed = std::exchange(delegate_->typed, std::nullopt);
    QTreeView::closeEditor(editor, QAbstractItemDelegate::NoHint);
    const bool isConfirmed = std::exchange(delegate_->isConfirmed, false);
    if (typed) Q_EMIT Edited(row, *typed, isConfirmed);
}

void PropGrid::Reopen(const QString& text) {
    if (!edit(currentIndex(), AllEditTriggers, nullptr)) return;
    if (QLineEdit* line = LineOf(delegate_->editor)) line->setText(OnOneLine(text));
    delegate_->refused = OnOneLine(text).trimmed();
}

// The edit fills the grid again, so the cell closes for a moment.
void PropGrid::StoreEdit() {
    QLineEdit* line = state() == EditingState ? LineOf(delegate_->editor) : nullptr;
    if (!line) return CommitEdit();
    FinishComposing(*line);
    const QString text = line->text();
    const int caret = line->cursorPosition();
    const int anchor =
        line->hasSelectedText() ? line->selectionStart() + line->selectionEnd() - caret : caret;
    CommitEdit();
    Reopen(text);
    line = state() == EditingState ? LineOf(delegate_->editor) : nullptr;
    if (line) line->setSelection(anchor, caret - anchor);
}

// Whichever cell of a row is the current one, its value is what is edited.
bool PropGrid::edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) {
    const bool opens = trigger == AllEditTriggers || editTriggers() & trigger;
    return opens && QTreeView::edit(index.siblingAtColumn(Value), trigger, event);
}

// The view asks for an input method only while the current cell can be edited.
void PropGrid::currentChanged(const QModelIndex& current, const QModelIndex& previous) {
    if (current.isValid() && current.column() != Value)
        return setCurrentIndex(current.siblingAtColumn(Value));
    QTreeView::currentChanged(current, previous);
}

// Candidates show below the cell, not on it: Qt forgets the header.
QVariant PropGrid::inputMethodQuery(Qt::InputMethodQuery query) const {
    if (query != Qt::ImCursorRectangle) return QTreeView::inputMethodQuery(query);
    return visualRect(currentIndex()).translated(viewport()->pos());
}

void PropGrid::ToggleBinding() {
    if (CurrentRow() && CurrentRow()->isBound) Q_EMIT BindingToggled(GridRow(*CurrentRow()));
}

void PropGrid::mousePressEvent(QMouseEvent* event) {
    QTreeView::mousePressEvent(event);
    const QModelIndex cell = indexAt(event->pos());
    if (event->button() != Qt::LeftButton || !cell.isValid()) return;
    if (cell.column() == Binding) ToggleBinding();
    if (cell.column() == Value) edit(cell, AllEditTriggers, nullptr);
}

void PropGrid::mouseDoubleClickEvent(QMouseEvent* event) {
    const QModelIndex cell = indexAt(event->pos());
    if (event->button() != Qt::LeftButton || !cell.isValid()) return;
    if (cell.column() == Binding) return ToggleBinding();
    if (cell.column() == Name || model_->At(cell).editor == GridRow::Editor::None) Q_EMIT JumpWanted();
}

void PropGrid::keyPressEvent(QKeyEvent* event) {
    if (!CurrentRow() || state() == EditingState) return QTreeView::keyPressEvent(event);
    if (event->key() == Qt::Key_Space) return ToggleBinding();
    if (!IsEnterKey(*event)) return QTreeView::keyPressEvent(event);
    if (!edit(currentIndex(), AllEditTriggers, nullptr)) Q_EMIT JumpWanted();
}
