#pragma once

#include <QKeyEvent>
#include <QTreeWidget>

class CPjOZAFile;
struct COZANode;

// The members of the selected archive, in the object view.
class COZATree : public QTreeWidget {
public:
    COZATree();

    void Fill(CPjOZAFile* archive); // null empties it

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    QMimeData* mimeData(const QList<QTreeWidgetItem*>& items) const override;
    Qt::DropActions supportedDropActions() const override { return Qt::CopyAction; }

private:
    void FillContentsTree(const COZANode& folder, QTreeWidgetItem& parent);
    void OpenEntry();

    CPjOZAFile* archive_ = nullptr;
};
