// The network settings of test runs.
#pragma once

#include "designer/base/settings/designer_settings.h"

#include <QDialog>
#include <functional>
#include <string_view>

class CAppRootNode;
class QCheckBox;
class QFormLayout;
class QLineEdit;
class RedirectList;

class CProxyDlg : public QDialog {
public:
    CProxyDlg(CAppRootNode& root, bool isDeviceConnected); // it would lose its link with the port

    void accept() override;

private:
    QWidget* AddNumber(QFormLayout& form, std::string_view name, int& setting, int least, int most);
    QLineEdit* AddText(QFormLayout& form, std::string_view name, QString& setting, int longest);
    QCheckBox* AddCheck(QFormLayout& form, std::string_view name, bool& setting);
    QWidget* MakeServerGroup(bool keepsDebugPort);
    QWidget* MakeProxyGroup();
    QWidget* MakeSignInGroup();

    DesignerSettings& settings_;
    std::vector<std::function<void()>> stores_; // what OK does
    RedirectList* redirects_;
    QLineEdit *host_ = nullptr, *port_ = nullptr;
};
