// The dialogs of the commands on a working copy.
#pragma once

#include "designer/vcs/views/cvs_dialog.h"

#include <array>

class QPlainTextEdit;

class CCVSCommitDlg : public CvsDialog {
public:
    explicit CCVSCommitDlg(QWidget* parent);
    QString Comment() const;

private:
    void KeepLimit();

    QPlainTextEdit* comment_;
};

class CCVSUpdateDlg : public CvsDialog {
public:
    explicit CCVSUpdateDlg(QWidget* parent);
    CvsLine Line(const QStringList& files) const { return UpdateLine(Mode(), revision_.Choice(), files); }

    UpdateMode Mode() const;

private:
    bool OnOK() override;

    std::array<QRadioButton*, 4> modes_{}; // by UpdateMode
    RevisionFields revision_;
};

class CCVSTagDlg : public CvsDialog {
public:
    enum Mode { Set, Delete };
    CCVSTagDlg(Mode mode, QWidget* parent);
    CvsLine Line() const;

private:
    bool OnOK() override;

    QLineEdit* tag_;
    QCheckBox *overwrites_ = nullptr, *checksFirst_ = nullptr; // not for deleting
};
