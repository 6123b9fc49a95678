#pragma once

#include "designer/base/settings/designer_settings.h"

#include <QGroupBox>
#include <string_view>

class CAppRootNode;
class QPushButton;
class QTreeWidget;

// The redirections, and the buttons that change them.
class RedirectList : public QGroupBox {
public:
    RedirectList(const CAppRootNode& root, std::vector<REDIRECTMAP> redirects);

    const std::vector<REDIRECTMAP>& Redirects() const { return redirects_; }

private:
    QTreeWidget* MakeList();
    QPushButton* MakeButton(std::string_view name, void (RedirectList::*action)());
    void EnableButtons();

    int SelectedRow() const; // -1: none
    void Show(int selected);
    void Add();
    void Edit();
    void Remove();
    void Move(int by);
    void MoveUp() { Move(-1); }
    void MoveDown() { Move(1); }

    const CAppRootNode& root_;
    std::vector<REDIRECTMAP> redirects_;
    QTreeWidget* list_;
    QPushButton *edit_, *remove_, *up_, *down_;
};
