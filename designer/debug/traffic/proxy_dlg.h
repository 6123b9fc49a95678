// The network settings of test runs.
#pragma once

#include "designer/base/settings/designer_settings.h"

#include <QDialog>

class CAppRootNode;
class CHistoryCombo;
class QCheckBox;
class QFormLayout;
class QLineEdit;
class QTreeWidget;

// "Project:NAME" stands for that project's preview URL; other texts for themselves. Empty after a message.
QString ExpandProjectUrl(const CAppRootNode& root, const QString& text);
bool NamesProject(const QString& text, const QString& name);

class CAddRedirectDlg : public QDialog {
public:
    // The sources that may not come again; and what it shows at first.
    CAddRedirectDlg(const CAppRootNode& root, QStringList takenSources, const REDIRECTMAP& entry = {});

    REDIRECTMAP Entry() const;
    void accept() override;

private:
    const CAppRootNode& root_;
    QStringList takenSources_;
    CHistoryCombo *source_, *destination_;
    QLineEdit *host_, *port_;
};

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
    QWidget* MakeRedirectGroup();
    QWidget* MakeSignInGroup();

    int SelectedRow() const; // -1: none
    void ShowRedirects(int selected);
    void AddRedirect();
    void EditRedirect();
    void MoveRedirect(int by);

    CAppRootNode& root_;
    DesignerSettings& settings_;
    std::vector<std::function<void()>> stores_; // what OK does
    std::vector<REDIRECTMAP> redirects_;
    QLineEdit *host_ = nullptr, *port_ = nullptr;
    QTreeWidget* list_ = nullptr;
    std::function<void()> enableButtons_;
};
