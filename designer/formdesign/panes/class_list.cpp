#include "designer/formdesign/panes/class_list.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"

#include <QEvent>
#include <QHeaderView>
#include <QStandardItemModel>

namespace {

constexpr int rowRole = Qt::UserRole;

QVariant ColorOf(RowKind kind, const QPalette& palette) {
    const bool isDark = palette.color(QPalette::Base).lightness() < 128;
    switch (kind) {
    case RowKind::Package: return QColor(isDark ? 0x7FB2FF : 0x0000FF);
    case RowKind::Usable: return QColor(isDark ? 0x8FC98F : 0x508050);
    case RowKind::Internal: return QColor(0x9090D0);
    case RowKind::Abstract: return QColor(0x909090);
    default: return {};
    }
}

} // namespace

RowKind KindOf(const OzrClassDescriptor& listed) {
    if (!listed.factory) return RowKind::Abstract;
    if (!listed.Flags().attachable && listed.Members().staticMethods.Rows().empty()) return RowKind::Internal;
    return listed.Flags().inForms ? RowKind::Designable : RowKind::Usable;
}

ClassList::ClassList() : model_(new QStandardItemModel(this)) {
    model_->setHorizontalHeaderLabels({Tr("design.classColumn"), Tr("design.descriptionColumn")});
    setModel(model_);
    setUniformRowHeights(true);
    setEditTriggers(NoEditTriggers);
    setIndentation(fontMetrics().height() * 3 / 4);
    header()->setSectionsMovable(false);
    header()->resizeSection(1, 0); // it takes the rest
}

void ClassList::Fill(std::vector<ClassRow> rows) {
    model_->removeRows(0, model_->rowCount());
    rows_ = std::move(rows);
    std::vector<QStandardItem*> line = {model_->invisibleRootItem()}; // from the top to the last row
    for (size_t index = 0; index < rows_.size(); index++) {
        const ClassRow& row = rows_[index];
        auto* name = new QStandardItem(Icon(row.iconName), FromUtf8(row.name));
        auto* description = new QStandardItem(FromUtf8(row.description).simplified());
        name->setData(qulonglong(index), rowRole);
        for (QStandardItem* cell : {name, description}) cell->setToolTip(description->text());
        line.resize(std::clamp<size_t>(size_t(row.level), 1, line.size()));
        line.back()->appendRow({name, description});
        line.push_back(name);
    }
    Colour({});
    expandAll();
    resizeColumnToContents(0);
}

void ClassList::Colour(const QModelIndex& parent) {
    for (int row = 0; row < model_->rowCount(parent); row++) {
        const QModelIndex name = model_->index(row, 0, parent);
        model_->setData(name, ColorOf(rows_[name.data(rowRole).toUInt()].kind, palette()),
                        Qt::ForegroundRole);
        Colour(name);
    }
}

void ClassList::changeEvent(QEvent* event) {
    if (event->type() == QEvent::PaletteChange) Colour({});
    QTreeView::changeEvent(event);
}

// A few letters of each description help nobody; the tips have all of it.
void ClassList::resizeEvent(QResizeEvent* event) {
    constexpr int leastLetters = 60;
    const bool isNarrow = width() < fontMetrics().horizontalAdvance('x') * leastLetters;
    if (isNarrow != isColumnHidden(1)) {
        setColumnHidden(1, isNarrow);
        setHeaderHidden(isNarrow);
        if (!isNarrow) resizeColumnToContents(0);
    }
    QTreeView::resizeEvent(event);
}

void ClassList::ChooseFirstUsable() {
    for (QModelIndex each = model_->index(0, 0); each.isValid(); each = indexBelow(each))
        if (rows_[each.data(rowRole).toUInt()].kind <= RowKind::Usable) return setCurrentIndex(each);
}

const ClassRow* ClassList::Chosen() const {
    const QModelIndexList chosen = selectionModel()->selectedRows();
    return chosen.empty() ? nullptr : &rows_[chosen[0].data(rowRole).toUInt()];
}
