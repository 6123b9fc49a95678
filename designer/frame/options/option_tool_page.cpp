#include "designer/frame/options/option_tool_page.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/path_edit.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

COptionToolPage::COptionToolPage(std::vector<USERTOOL>& tools)
    : tools_(tools),
      list_(NewHintedList(Tr("options.noTools"))),
      name_(new QLineEdit),
      argument_(new QLineEdit),
      command_(new PathEdit(PathEdit::File)),
      folder_(new PathEdit(PathEdit::Folder)),
      console_(new QCheckBox(Tr("options.toolConsole"))) {
    NameField(*list_, "options.toolList");
    auto* column = new QVBoxLayout(this);
    auto* row = new QHBoxLayout;
    column->addLayout(row, 1);
    row->addWidget(list_, 1);
    row->addLayout(MakeButtons());
    column->addLayout(MakeFields());
    ShowList(-1);
    connect(list_, &QListWidget::currentRowChanged, this, &COptionToolPage::ShowSelected);
    OnStore([this, &tools] { tools = tools_; });
}

QLayout* COptionToolPage::MakeButtons() {
    auto* column = new QVBoxLayout;
    const auto add = [&](const char* name, const std::function<void()>& run) {
        auto* button = new QPushButton(Tr(name));
        NameField(*button, name);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, run);
        column->addWidget(button);
        return button;
    };
    add_ = add("options.toolAdd", [this] { Add(); });
    modify_ = add("options.toolModify", [this] { Modify(); });
    delete_ = add("options.toolDelete", [this] { Delete(); });
    column->addStretch();
    up_ = add("options.toolUp", [this] { Move(-1); });
    down_ = add("options.toolDown", [this] { Move(1); });
    return column;
}

QLayout* COptionToolPage::MakeFields() {
    auto* form = new QFormLayout;
    AddField(*form, "options.toolName", name_);
    AddField(*form, "options.toolCommand", command_);
    AddField(*form, "options.toolArgument", argument_);
    AddField(*form, "options.toolFolder", folder_);
    NameField(*console_, "options.toolConsole");
    form->addRow(QString(), console_);
    const std::pair<QLineEdit*, int> limits[] = {
        {name_, 32}, {&command_->Field(), 255}, {argument_, 1000}, {&folder_->Field(), 255}};
    for (const auto& [field, length] : limits) {
        field->setMaxLength(length);
        connect(field, &QLineEdit::textChanged, this, &COptionToolPage::EnableButtons);
    }
    connect(console_, &QCheckBox::toggled, this, &COptionToolPage::EnableButtons);
    return form;
}

USERTOOL COptionToolPage::Typed() const {
    return {name_->text(), command_->Path(), argument_->text(), folder_->Path(), console_->isChecked()};
}

void COptionToolPage::ShowList(int selected) {
    const QSignalBlocker quiet(list_);
    list_->clear();
    for (const USERTOOL& tool : tools_) list_->addItem(tool.name);
    list_->setCurrentRow(selected);
    EnableButtons();
}

void COptionToolPage::ShowSelected() {
    if (const int row = list_->currentRow(); row >= 0) {
        const USERTOOL& tool = tools_[static_cast<size_t>(row)];
        name_->setText(tool.name);
        command_->SetPath(tool.command);
        argument_->setText(tool.argument);
        folder_->SetPath(tool.folder);
        console_->setChecked(tool.console);
    }
    EnableButtons();
}

void COptionToolPage::EnableButtons() {
    const USERTOOL typed = Typed();
    const bool isComplete = !typed.name.isEmpty() && !typed.command.isEmpty();
    const int row = list_->currentRow();
    add_->setEnabled(isComplete && tools_.size() < mostUserTools);
    modify_->setEnabled(isComplete && row >= 0 && typed != tools_[static_cast<size_t>(row)]);
    delete_->setEnabled(row >= 0);
    up_->setEnabled(row > 0);
    down_->setEnabled(row >= 0 && row + 1 < list_->count());
}

void COptionToolPage::Add() {
    tools_.push_back(Typed());
    ShowList(list_->count());
}

void COptionToolPage::Modify() {
    tools_[static_cast<size_t>(list_->currentRow())] = Typed();
    ShowList(list_->currentRow());
}

void COptionToolPage::Delete() {
    tools_.erase(tools_.begin() + list_->currentRow());
    ShowList(list_->currentRow());
    ShowSelected();
}

void COptionToolPage::Move(int step) {
    const int row = list_->currentRow();
    std::swap(tools_[static_cast<size_t>(row)], tools_[static_cast<size_t>(row + step)]);
    ShowList(row + step);
}
