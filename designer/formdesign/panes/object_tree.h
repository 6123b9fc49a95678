// The objects of the current script file. It knows them by their name paths.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/script/run/script_host.h"
#include "designer/script/text/definition.h"

#include <QKeyEvent>
#include <QTreeView>

class CAppRootNode;
class CPjOzrFile;
class EditedScript;
class OzrObject;
class QStandardItem;
class QStandardItemModel;

class CObjectTree : public QTreeView, public ICommandTarget, private IScriptListener {
    Q_OBJECT

public:
    explicit CObjectTree(CAppRootNode& root);
    ~CObjectTree() override;

    void SetFile(CPjOzrFile* file); // null for none

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

Q_SIGNALS:
    void PasteRefused(); // though its key was pressed

protected:
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex&, const QEvent*) const override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void startDrag(Qt::DropActions) override;
    void paintEvent(QPaintEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    struct Row {
        NamePath path;
        std::string className;
        bool isEditable;

        bool operator==(const Row&) const = default;
    };

    void OnObjectsReplaced() override { Refill(); }
    void OnObjectsChanged() override { Refill(); }
    void OnSelectionChanged() override { ShowSelection(); }

    void Refill();
    void Collect(OzrObject& parent, std::vector<Row>& rows) const;
    void MakeItems();
    void ShowSelection();
    void NoteExpansion(const QModelIndex& index, bool isExpanded);

    const Row* RowAt(const QModelIndex& index) const;
    OzrObject* ObjectAt(const QModelIndex& index) const;
    bool IsFileActive() const;
    ICommandTarget* DesignPage() const; // of the file, while it is in front

    void ChooseCurrent();
    void OpenCurrent();
    void AddClass();
    void ShowMenu(const QPoint& screenPoint);

    CAppRootNode& root_;
    CPjOzrFile* file_ = nullptr;
    EditedScript* script_ = nullptr;
    QStandardItemModel* model_;
    std::vector<Row> rows_; // each before those below it
    bool isTextBlank_ = false;
    std::map<NamePath, QStandardItem*> items_;
};
