// The commands on the selected node of a working copy.
#pragma once

#include "designer/vcs/client/cvs_client.h"

#include <string_view>

class CPjNodeBase;
class ProjectRoom;

class WorkingCopyCommands {
public:
    WorkingCopyCommands(const CvsClient& client, ProjectRoom& projects);

private:
    void Bind(std::string_view name, bool (*applies)(CPjNodeBase&), std::function<void(CPjNodeBase&)> run);
    CPjNodeBase* VersionedSelection() const; // null outside working copies

    void Commit(CPjNodeBase& node) const;
    void Update(CPjNodeBase& node) const;
    void Add(CPjNodeBase& node, bool isBinary) const;
    bool AddCvsParentFolders(const QString& projectFolder,
                             const QString& path) const; // true: none was missing
    void Remove(CPjNodeBase& node) const;
    void Tag(CPjNodeBase& node, bool deletes) const;
    CapturedRun RunAndFollow(const CvsLine& line, CPjNodeBase& node) const;

    const CvsClient& client_;
    ProjectRoom& projects_;
    QWidget* window_;
};
