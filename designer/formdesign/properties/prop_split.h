// The property window: properties and events of the selected objects, and their comment below.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/formdesign/properties/color_swatches.h"
#include "designer/formdesign/properties/ozr_prop_holder.h"
#include "designer/script/text/definition.h"
#include "engine/core/value/ozr_data.h"

#include <QKeyEvent>
#include <QSplitter>

class CPjDesign;
class CSciEdit;
class PropGrid;
class QStackedWidget;
class QTabBar;
struct GridRow;
struct Services;

class CPropSplit : public QSplitter, public ICommandTarget {
public:
    explicit CPropSplit(const Services& services);
    ~CPropSplit() override;

    void Fill(CPjDesign& design, std::vector<OzrPropCount> rows, ColorList colors);
    void Clear();

    // An open cell or a changed comment goes to the objects for which it was opened.
    void EndPropertyEdit(const QWidget* unlessIn = nullptr);
    void StoreEdits(); // and leaves them open

    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

protected:
    bool eventFilter(QObject* comment, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    enum Tab { ByName, ByCategory, Events };

    QWidget* MakeGrids();
    void ConnectGrids();
    QTabBar* MakeTabs();
    QWidget* MakeComment();
    PropGrid& Shown() const;
    void OnTabChanged(int tab);
    void ApplyFont();

    void UpdatePropertyWindow();
    void UpdateEventWindow();
    QString StoredComment() const;
    void UpdateComment();

    void OnEdited(const GridRow& row, const QString& text, bool isConfirmed);
    OzrDataType TypeOf(const QString& name) const; // of a property of the edited objects
    bool IsText(const QString& name) const;
    bool CheckKind(const GridRow& row, const QString& value) const;
    bool CheckDeclared(const QString& name, const QString& text) const;
    bool SetProperty(const std::vector<NamePath>& objects, const GridRow& row, const QString& text,
                     bool isBound);
    void CommitComment();
    void JumpToProperty();
    void MakeOrJumpToEvent();
    void ShowMenu(const QPoint& screenPoint);

    const Services& services_;
    CPjDesign* design_ = nullptr;
    std::vector<NamePath> objects_, editedObjects_;
    std::vector<OzrPropCount> rows_;
    ColorList colors_;
    bool isCategorized_;

    QTabBar* tabs_;
    QStackedWidget* stack_;
    PropGrid *properties_, *events_;
    CSciEdit* comment_;
};
