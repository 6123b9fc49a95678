#pragma once

#include <QDialog>
#include <functional>
#include <vector>

class OptionPage;
class QTabWidget;
struct Services;

class COptionDlg : public QDialog {
public:
    COptionDlg(const Services& services, bool isIdle, std::function<void()> resetLayout);

    void accept() override;

private:
    void AddPage(const char* title, OptionPage* page);
    void TurnTo(int index);

    const Services& services_;
    QTabWidget* tabs_;
    std::vector<OptionPage*> pages_;
    int shown_ = 0;
};
