// Classes with their descriptions, as a tree that is always unfolded at first.
#pragma once

#include "designer/script/classes/ozr_class_manager_p.h"

#include <QTreeView>

class QStandardItemModel;

// What the colour of a row says.
enum class RowKind { Package, Designable, Usable, Internal, Abstract };
RowKind KindOf(const OzrClassDescriptor& listed);

struct ClassRow : CLSDATA { // a package has no descriptor
    RowKind kind;
};

class ClassList : public QTreeView {
public:
    ClassList();

    void Fill(std::vector<ClassRow> rows);
    bool IsEmpty() const { return rows_.empty(); }
    void ChooseFirstUsable();
    const ClassRow* Chosen() const;

protected:
    void changeEvent(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void Colour(const QModelIndex& parent);

    QStandardItemModel* model_;
    std::vector<ClassRow> rows_;
};
