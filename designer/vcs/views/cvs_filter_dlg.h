// Chooses the types of files that an upload, or an export by the archiver, takes along.
#pragma once

#include "designer/vcs/views/cvs_dialog.h"

#include <map>
#include <set>

class CProject;
class QTreeWidget;

class CCVSFilterDlg : public CvsDialog {
public:
    enum Mode { Upload, Export };
    CCVSFilterDlg(Mode mode, CProject& project, QWidget* parent);

    UploadFilter Rows() const;
    QStringList ArchiverArguments() const; // of an export

private:
    void FillFileTypes();
    void AddFileType(const QString& extension);
    bool OnOK() override;

    Mode mode_;
    QString projectName_, projectFolder_;
    std::map<QString, std::set<QString>> spellings_; // of each lower-case extension
    std::set<QString> ownTypes_;                     // the project has files of them
    QTreeWidget* types_;
    PathEdit* outFolder_ = nullptr;
    QCheckBox* cutsComments_ = nullptr;
};
