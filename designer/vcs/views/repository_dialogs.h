// The dialogs that say where a repository is and how it is reached.
#pragma once

#include "designer/base/settings/designer_settings.h"
#include "designer/vcs/client/cvs_client.h"
#include "designer/vcs/views/cvs_dialog.h"

class NumberField;

class CCVSInitDlg : public CvsDialog {
public:
    explicit CCVSInitDlg(QWidget* parent);
    QString Folder() const { return folder_->Path(); }

private:
    bool OnOK() override { return CheckFolder(*folder_); }

    PathEdit* folder_;
};

class CCVSSetupDlg : public CvsDialog {
public:
    CCVSSetupDlg(CvsSettings& settings, QWidget* parent); // OK changes them

private:
    bool OnOK() override;

    CvsSettings& settings_;
    QCheckBox* compress_;
    NumberField* rate_;
    PathEdit* shell_;
};

class CCVSLoginDlg : public CvsDialog {
public:
    CCVSLoginDlg(const CvsClient& client, const QString& root, QWidget* parent);

private:
    bool OnOK() override;

    const CvsClient& client_;
    QString root_;
    QLineEdit* password_;
};

// Whether work on the repository of the working folder that holds this file may go on. It may ask for the
// password.
bool EnsureCvsLogin(const CvsClient& client, const QString& path);

// OK logs in, if need be, and stores the repository's place in the settings.
class CCVSImportDlg : public CvsDialog {
public:
    enum Mode { Download, Upload, Export };
    CCVSImportDlg(Mode mode, const CvsClient& client, const QString& downloadFolder = {});

    QString Root() const;

    // Not for uploading.
    QString Module() const { return module_->text(); }
    QString Folder() const { return folder_->Path(); }
    CvsLine Line() const;

private:
    void AddDownloadPart(const QString& folder);
    void EnableRepositoryFields();
    CvsSettings Entered() const;
    bool CheckDownloadPart();
    bool CheckServer();
    bool OnOK() override;

    Mode mode_;
    const CvsClient& client_;
    QRadioButton* isServer_;
    PathEdit *localRoot_, *folder_ = nullptr;
    QLineEdit *serverPath_, *host_, *user_, *module_ = nullptr;
    QCheckBox* usesShell_;
    RevisionFields revision_;
};
