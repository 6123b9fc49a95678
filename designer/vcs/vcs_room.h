// Version control's part of the main window: its commands, its wizard and the files' history pages.
#pragma once

#include "designer/project/model/workspace_hooks.h"
#include "designer/vcs/views/working_copy_commands.h"

#include <QObject>

class Document;

class VcsRoom : public QObject, public IVersionControl {
public:
    VcsRoom(const Services& services, ProjectRoom& projects);

    ProjectWizard Wizard();

    bool UpdateProjectFile(CProject& project) override;
    void CommitProjectFile(CProject& project) override;

private:
    bool MayRun(const CvsLine& line, const QString& folder) const;
    CProject* SelectedProject() const;
    void CreateRepository();
    void Upload();
    void Download(bool exports);
    std::optional<QString> CreateProjectFromCvs(const QString& baseFolder);
    void ExportProject();
    void EditSettings();
    void AddHistoryPage(Document* document);

    const Services& services_;
    ProjectRoom& projects_;
    CvsClient client_;
    WorkingCopyCommands workingCopy_;
};
