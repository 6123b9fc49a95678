// The pane that lists the project's classes. The one that is chosen there is drawn onto the form next.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/script/classes/ozr_class_manager_p.h"

#include <QAction>
#include <QKeyEvent>
#include <QWidget>

class CAppRootNode;
class ClassList;
class QStackedWidget;
class QToolBar;

class CObjPaletteTab : public QWidget, public ICommandTarget {
public:
    explicit CObjPaletteTab(CAppRootNode& root);

    void FillClasses(ClassModel model); // none: no project is current
    const ClassModel& Model() const { return model_; }

    const OzrClassDescriptor* GetArmedClass() const;
    void ResetToSelectionMode();

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    ClassList& Shown() const;
    void AddList(QToolBar& bar, QActionGroup& buttons, std::string_view name, std::string_view icon);
    void FillShown(); // the others wait until somebody looks at them
    void ShowHelp() const;
    void ShowMenu(const QPoint& screenPoint);
    void TellWhatToDraw();

    CAppRootNode& root_;
    ClassModel model_;
    QAction* selects_;
    QStackedWidget* stack_;
    std::vector<ClassList*> lists_;
    QString told_; // in the status bar
};
