#pragma once

#include "designer/base/settings/designer_settings.h"
#include "designer/frame/options/option_page.h"

class PathEdit;
class QLayout;
class QLineEdit;
class QListWidget;
class QPushButton;

class COptionToolPage : public OptionPage {
public:
    explicit COptionToolPage(std::vector<USERTOOL>& tools);

private:
    QLayout* MakeButtons();
    QLayout* MakeFields();
    USERTOOL Typed() const;
    void ShowList(int selected);
    void ShowSelected();
    void EnableButtons();

    void Add();
    void Modify();
    void Delete();
    void Move(int step);

    std::vector<USERTOOL> tools_;
    QListWidget* list_;
    QLineEdit *name_, *argument_;
    PathEdit *command_, *folder_;
    QCheckBox* console_;
    QPushButton *add_, *modify_, *delete_, *up_, *down_;
};
