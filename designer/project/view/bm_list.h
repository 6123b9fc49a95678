#pragma once

#include <QKeyEvent>
#include <QTreeWidget>

class CAppRootNode;
class CPjBookmark;
class UserToolItems;

// The files of the selected bookmark, in the object view.
class CBMList : public QTreeWidget {
public:
    CBMList(CAppRootNode& root, const UserToolItems& tools);

    void Fill(const CPjBookmark& bookmark);
    void SelectFile(const QString& name);
    QStringList ListedPaths() const;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    QMimeData* mimeData(const QList<QTreeWidgetItem*>& items) const override;
    Qt::DropActions supportedDropActions() const override { return Qt::CopyAction; }

private:
    void OpenSelected();

    CAppRootNode& root_;
    const UserToolItems& tools_;
};
