#pragma once

#include "designer/base/settings/designer_settings.h"

#include <QDialog>
#include <string_view>

class CAppRootNode;
class CHistoryCombo;
class QFormLayout;
class QGroupBox;
class QLineEdit;

// "Project:NAME" stands for that project's preview URL; other texts for themselves. Empty after a message.
QString ExpandProjectUrl(const CAppRootNode& root, const QString& text);
bool NamesProject(const QString& text, const QString& name);

// What all network settings are made of. A check that fails has told why, and gives the field the focus.
constexpr int highestPort = 65535, longestPort = 6; // a digit more: cut off, a wrong one is still too large
bool CheckProxy(QLineEdit& host, QLineEdit& port);
QLineEdit* MakeEdit(const QString& text, int longest);
std::pair<QGroupBox*, QFormLayout*> MakeGroup(std::string_view title);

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
