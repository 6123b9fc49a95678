#include "designer/debug/traffic/redirect_list.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/debug/traffic/add_redirect_dlg.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QPushButton>
#include <QTreeWidget>
#include <algorithm>

RedirectList::RedirectList(const CAppRootNode& root, std::vector<REDIRECTMAP> redirects)
    : QGroupBox(Tr("network.redirects")),
      root_(root),
      redirects_(std::move(redirects)),
      list_(MakeList()),
      edit_(MakeButton("network.edit", &RedirectList::Edit)),
      remove_(MakeButton("network.remove", &RedirectList::Remove)),
      up_(MakeButton("network.up", &RedirectList::MoveUp)),
      down_(MakeButton("network.down", &RedirectList::MoveDown)) {
    auto* buttons = new QVBoxLayout;
    buttons->addWidget(MakeButton("network.add", &RedirectList::Add));
    for (QPushButton* button : {edit_, remove_, up_, down_}) buttons->addWidget(button);
    buttons->addStretch();
    auto* layout = new QHBoxLayout(this);
    layout->addWidget(list_);
    layout->addLayout(buttons);
    connect(list_, &QTreeWidget::currentItemChanged, this, &RedirectList::EnableButtons);
    connect(list_, &QTreeWidget::itemDoubleClicked, this, &RedirectList::Edit);
    Show(0);
}

QTreeWidget* RedirectList::MakeList() {
    auto* list = new QTreeWidget;
    NameField(*list, "network.redirects");
    list->setHeaderLabels(Tr("network.columns").split('\n'));
    list->setRootIsDecorated(false);
    list->header()->setDefaultSectionSize(230);
    list->header()->resizeSection(2, 120);
    list->setMinimumWidth(600);
    return list;
}

QPushButton* RedirectList::MakeButton(std::string_view name, void (RedirectList::*action)()) {
    auto* button = new QPushButton(Tr(name));
    NameField(*button, name);
    button->setAutoDefault(false);
    connect(button, &QPushButton::clicked, this, action);
    return button;
}

void RedirectList::EnableButtons() {
    const int row = SelectedRow();
    edit_->setEnabled(row >= 0);
    remove_->setEnabled(row >= 0);
    up_->setEnabled(row > 0);
    down_->setEnabled(row >= 0 && row + 1 < std::ssize(redirects_));
}

int RedirectList::SelectedRow() const {
    return list_->currentIndex().row();
}

void RedirectList::Show(int selected) {
    list_->clear();
    for (const auto& [source, destination, proxy] : redirects_)
        list_->addTopLevelItem(new QTreeWidgetItem({source, destination, proxy}));
    list_->setCurrentItem(list_->topLevelItem(std::min(selected, list_->topLevelItemCount() - 1)));
    EnableButtons();
}

void RedirectList::Add() {
    QStringList sources;
    for (const REDIRECTMAP& entry : redirects_) sources << entry.source;
    CAddRedirectDlg dialog(root_, sources);
    if (!RunDialog(dialog)) return;
    const int row = std::max(SelectedRow(), 0);
    redirects_.insert(redirects_.begin() + row, dialog.Entry());
    Show(row);
}

void RedirectList::Edit() {
    const int row = SelectedRow();
    CAddRedirectDlg dialog(root_, {}, redirects_[row]);
    if (RunDialog(dialog)) redirects_[row] = dialog.Entry();
    Show(row);
}

void RedirectList::Remove() {
    const int row = SelectedRow();
    redirects_.erase(redirects_.begin() + row);
    Show(row);
}

void RedirectList::Move(int by) {
    const int row = SelectedRow();
    std::swap(redirects_[row], redirects_[row + by]);
    Show(row + by);
}
