#include "designer/project/dialogs/project_tool_page.h"

#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"

#include <QBoxLayout>
#include <QListWidget>

namespace {

QLayout* Titled(const char* text, QListWidget* list) {
    NameField(*list, text);
    auto* label = new QLabel(Tr(text));
    label->setBuddy(list);
    return NewColumn({label, list});
}

} // namespace

CProjectToolPage::CProjectToolPage(CProject& project)
    : SettingsPage(project),
      chosen_(NewHintedList(Tr("project.noChosenTools"))),
      known_(NewHintedList(Tr("project.noKnownTools"))) {
    for (const USERTOOL& tool : project.Root().Settings().userTools)
        known_->addItem(tool.name + " (" + GetFileNameOfPath(tool.command) + ')');
    for (const PreTestTool& tool : project.Settings().preTestTools)
        Choose(tool.PlaceIn(project.Root().Settings().userTools));
    known_->setCurrentRow(0);

    auto* row = new QHBoxLayout(this);
    row->addLayout(Titled("project.chosenTools", chosen_));
    row->addLayout(NewColumn(
        {nullptr, NewIconButton("back", "project.chooseTool", [this] { Choose(known_->currentRow()); }),
         NewIconButton("remove", "project.removeTool", [this] { Remove(); }),
         NewIconButton("up", "project.toolUp", [this] { Move(-1); }),
         NewIconButton("down", "project.toolDown", [this] { Move(1); }), nullptr}));
    row->addLayout(Titled("project.knownTools", known_));
    setFocusProxy(chosen_);
}

void CProjectToolPage::Store() {
    std::vector<PreTestTool>& tools = project_.Settings().preTestTools;
    tools.clear();
    for (int row = 0; row < chosen_->count(); row++) {
        PreTestTool& tool = tools.emplace_back(PreTestTool{chosen_->item(row)->data(Qt::UserRole).toInt()});
        tool.TakeNameFrom(project_.Root().Settings().userTools);
    }
}

void CProjectToolPage::Choose(int tool) {
    if (const QListWidgetItem* known = known_->item(tool))
        (new QListWidgetItem(known->text(), chosen_))->setData(Qt::UserRole, tool);
}

void CProjectToolPage::Remove() {
    const int row = chosen_->currentRow();
    const std::unique_ptr<QListWidgetItem> removed(chosen_->takeItem(row));
    chosen_->setCurrentRow(row);
}

void CProjectToolPage::Move(int step) {
    const int row = chosen_->currentRow();
    if (row < 0 || !chosen_->item(row + step)) return;
    chosen_->insertItem(row + step, chosen_->takeItem(row));
    chosen_->setCurrentRow(row + step);
}
